#include "game/shell/page_door.h"

#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/platform/game_analytics.h"
#include "game/shell/view_manager.h"

template struct engine::Registered<Durazi::PlainPage>;
template struct engine::Registered<Durazi::PageDoor>;

namespace Durazi {

void PlainPage::Loaded() {
    if (!keyResponder) throw std::runtime_error("without a 'keyResponder' no key leads out of it");
}
void PlainPage::ViewDidBecomeTopView(bool) {
    engine::LogInfo("[Become top view] {0}", GetNode().name);
    Halix::Platform::GameAnalytics::Instance().SendScreenEvent(GetNode().name);
}

void PageDoor::Fields(engine::FieldList& f) {
    FIELDS(f, page);
}
void PageDoor::OnStart() {
    auto* button = GetNode().Get<engine::Button>();
    if (!button) throw std::logic_error("PageDoor: '" + GetNode().name + "' has no Button");
    button->clicked.Add(*this, [this] { Open(); });
}
void PageDoor::Open() {
    const View* around = nullptr;
    for (const engine::Node* node = &GetNode(); node && !around; node = node->Parent()) around = node->Get<View>();
    if (!around || !around->IsActive()) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralSwitch();
    around->Manager()->PushViewTemplate(page).Forget();
}

}  // namespace Durazi
