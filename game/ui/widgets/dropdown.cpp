/*
 * Shows the chosen text on a button and, on a click, opens a list of options on the root canvas.
 * Dropdown makes the list and hands it a callback for the choice; the list makes a button for each
 * option and takes over keys and selection. The list lives by its selection: Close merely
 * deselects it, its OnDeselect destroys the node, and OnDisable gives the keys back.
 */
#include "game/ui/widgets/dropdown.h"

#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "game/ui/navigation/group_key_responder.h"
#include "game/ui/widgets/face.h"

template struct engine::Registered<Durazi::Dropdown>;
template struct engine::Registered<Durazi::DropdownList>;

namespace Durazi {

using Halix::KeyboardNavigation::GroupKeyResponder, Halix::KeyboardNavigation::KeyboardNavigationController;

// ---- the button

void Dropdown::Fields(engine::FieldList& f) {
    FIELDS(f, button, label, listTemplate, options, value);
}
void Dropdown::OnCreate() {
    button->clicked.Add(*this, [this] { Open(); });
    SetValue(value);
}
void Dropdown::OnDisable() {
    // The list hangs on the root canvas and not under this node, so it would otherwise stay open.
    if (list_) list_->Close();
}

void Dropdown::SetOptions(std::vector<std::string> texts) {
    options = std::move(texts);
    // The index stays while the texts change, so the label may now show another text.
    SetValue(value);
}
void Dropdown::SetValue(int index) {
    value = index;
    // An index outside the options is kept in `value` and shown as an empty label.
    label->text = index >= 0 && size_t(index) < options.size() ? options[size_t(index)] : "";
}

void Dropdown::Open() {
    engine::Canvas* canvas = nullptr;
    for (engine::Node* node = &GetNode(); node && !canvas; node = node->Parent()) canvas = node->Get<engine::Canvas>();
    if (!canvas || list_ || options.empty()) return;
    list_ = Instantiate(*listTemplate, canvas->RootCanvas().GetNode());
    list_->Show(GetNode(), options, value, [this](int index) {
        // Comes before the event, so that listeners already read the new value.
        SetValue(index);
        ValueChangedByUser.Raise(index);
    });
}

// ---- the list

void DropdownList::Fields(engine::FieldList& f) {
    FIELDS(f, optionTemplate);
}

void DropdownList::Show(const engine::Node& below, const std::vector<std::string>& options, int value,
                        std::function<void(int)> choose) {
    for (size_t i = 0; i < options.size(); ++i) {
        const Face& option = Instantiate(*optionTemplate, GetNode());
        option.textLabel->text = options[i];
        // Captures the callback and the index by copy, as the click comes long after Show has
        // returned.
        option.GetNode().Get<engine::Button>()->clicked.Add(*this, [this, choose, i] {
            Close();
            choose(int(i));
        });
    }
    auto& group = *GetNode().Get<GroupKeyResponder>();
    // Must follow the loop, or the group would find no options among its children.
    group.ReinitializeWithChildResponders();
    group.SetInitialActiveIndex(value);
    // Needs the options in place, because it asks for the list's preferred height.
    PlaceBeside(below);

    keys_ = GetNode().Get<KeyboardNavigationController>();
    keys_->OnKey.Add(*this, [this](KeyboardNavigationController::Key key) {
        if (key == KeyboardNavigationController::Key::Escape) Close();
    });
    // Remembers who had the keys, for OnDisable to restore.
    keysBefore_ = std::exchange(KeyboardNavigationController::only, keys_);
    engine::SelectNode(&GetNode());
}

// Below it or, where the screen ends, above it.
void DropdownList::PlaceBeside(const engine::Node& node) {
    const engine::Node& canvas = *GetNode().Parent();
    const auto corners = node.WorldCorners();
    const engine::vec3 low = canvas.WorldToLocal(corners[0]), high = canvas.WorldToLocal(corners[1]);
    engine::Node& list = GetNode();
    list.size.x = canvas.WorldToLocal(corners[3]).x - low.x;
    // With the button's lower edge at -100, a list 300 high ends at -400 and fits above a canvas
    // edge at -540. From -300 it would end at -600, so it stands on the button's upper edge and
    // grows upwards.
    const bool fits = low.y - engine::WishOf(list, engine::Y).preferred > canvas.Area().min.y;
    list.pivot = {0, fits ? 1 : 0};
    list.position = fits ? low : high;
}

void DropdownList::Close() {
    if (engine::SelectedNode() == &GetNode()) engine::SelectNode(nullptr);
}

void DropdownList::OnDisable() {
    // Gives the keys back only while the list still holds them, so a later holder isn't pushed
    // out.
    if (KeyboardNavigationController::only == keys_) KeyboardNavigationController::only = keysBefore_;
}

}  // namespace Durazi
