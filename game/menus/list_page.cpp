#include "game/menus/list_page.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"

template struct engine::Registered<Durazi::ListPageRow>;
template struct engine::Registered<Durazi::ListPage>;

namespace Durazi {

void ListPageRow::Fields(engine::FieldList& f) {
    FIELDS(f, picture, actionIcon, title, detail, actionLabel, action, openColor, closedColor);
}
void ListPageRow::Show(const Content& content) {
    picture->sprite = content.picture;
    picture->GetNode().SetActive(content.picture != nullptr);
    title->text = content.title;
    detail->text = content.detail;
    actionIcon->sprite = content.actionIcon;
    actionIcon->GetNode().SetActive(content.actionIcon != nullptr);
    actionLabel->text = content.action;
    action->color = content.isOpen ? openColor : closedColor;
    GetNode().Get<engine::Button>()->interactable = content.isOpen;
}

void ListPage::Fields(engine::FieldList& f) {
    FIELDS(f, rowTemplate, rows);
}

void ListPage::SetRows(std::vector<Row> newRows, int firstFocus) {
    for (auto& row : shown_) row->GetNode().Destroy();
    shown_.clear();
    rows_ = std::move(newRows);
    std::vector<engine::Ref<Halix::KeyboardNavigation::KeyResponder>> responders;
    for (size_t i = 0; i < rows_.size(); ++i) {
        ListPageRow& row = engine::Instantiate(*rowTemplate, rows->GetNode());
        row.GetNode().Get<engine::Button>()->clicked.Add(row, [this, i] { Press(i).Forget(); });
        responders.push_back(*row.GetNode().Get<Halix::KeyboardNavigation::KeyResponder>());
        shown_.push_back(row);
    }
    rows->SetInitialActiveIndex(firstFocus);
    rows->ReinitializeResponders(std::move(responders));
    Refresh();
}
void ListPage::Refresh() {
    for (size_t i = 0; i < rows_.size(); ++i) shown_[i]->Show(rows_[i].content());
}

engine::Task<> ListPage::Press(size_t index) {
    if (isBusy_ || !rows_[index].content().isOpen) co_return;
    struct Busy {
        explicit Busy(bool& state) : state(state) { state = true; }
        ~Busy() { state = false; }
        bool& state;
    };
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClick();
    {
        const Busy busy(isBusy_);
        co_await rows_[index].press();
    }
    Refresh();
}

}  // namespace Durazi
