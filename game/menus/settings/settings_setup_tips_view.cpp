#include "game/menus/settings/settings_setup_tips_view.h"

#include "engine/ui/button.h"
#include "engine/ui/scroll_area.h"
#include "game/ui/navigation/view_navigation.h"

template struct engine::Registered<Durazi::SettingsSetupTipsView>;

namespace Durazi {

void SettingsSetupTipsView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, scrollRect, hintArrow);
}
void SettingsSetupTipsView::OnCreate() {
    SimpleCanvasView::OnCreate();
    hintArrow->clicked.Add(*this, [this] { ScrollRight(); });
}
void SettingsSetupTipsView::OnUpdate() {
    hintArrow->GetNode().SetActive(scrollRect->Position().x < .95f);
}
void SettingsSetupTipsView::ScrollBy(float step) {
    const float position = glm::clamp(scrollRect->Position().x + step, 0.f, 1.f);
    scrollRect->GlideTo(scrollRect->OffsetAt({position, 1}), scrollDuration).Forget();
}

class SettingsSetupTipsView::CustomKeyResponder final
    : public KeyboardNavigation::AbstractCustomKeyResponder<SettingsSetupTipsView> {
public:
    NavigationResult HandleNavigation(NavigationKey key) override {
        const auto direction = Halix::KeyboardNavigation::DirectionOf(key);
        if (direction.axis == Halix::KeyboardNavigation::Axis::Horizontal)
            host->ScrollBy(scrollStep * float(direction.step));
        return GetNode();
    }
    void HandleEnter() override { host->OnBackButton(); }
    void HandleBack() override { host->OnBackButton(); }
};
View::Responder* SettingsSetupTipsView::KeyResponder() {
    if (!customKeyResponder_) customKeyResponder_ = CustomKeyResponder::Create<CustomKeyResponder>(*this);
    return &*customKeyResponder_;
}

}  // namespace Durazi
