#include "game/shell/top_level_control_panel.h"

#include "engine/animation/arrive.h"
#include "engine/ui/button.h"
#include "game/ui/navigation/key_responder.h"

template struct engine::Registered<Durazi::DismissableControl>;
template struct engine::Registered<Durazi::EmptyTopLevelControlPanel>;

template <>
const engine::EnumTable& engine::EnumTableOf<Durazi::ControlConfig>() {
    static const EnumTable table = {{0, "None"},
                                    {1, "Back"},
                                    {2, "Settings"},
                                    {4, "GameplaySettings"},
                                    {8, "Reset"},
                                    {0x10, "TopGameModeButton"},
                                    {0x20, "MiniProfile"},
                                    {0x40, "StarCount"},
                                    {0x80, "CoinCount"},
                                    {0x100, "Experience"},
                                    {0x200, "NumPlayer"},
                                    {0x400, "Exit"},
                                    {0x10000, "Confirm"},
                                    {0x20000, "Retry"},
                                    {0x40000, "SummaryMusicInfo"},
                                    {0x1000000, "DebugSettings"}};
    return table;
}

namespace Durazi {

void DismissableControl::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(entryAnimator));
}
engine::Task<> DismissableControl::Present(float delay, bool animate) {
    if (animate && delay > 0) co_await engine::Seconds(delay);
    if (entryAnimator) co_await entryAnimator->Play({.animate = animate});
}
engine::Task<> DismissableControl::Dismiss(bool animate) {
    if (entryAnimator) co_await Leave(*entryAnimator, animate);
}

void TopLevelControlPanel::DismissableButton::Fields(engine::FieldList& f) {
    FIELDS(f, control, button, Optional(keyResponder));
}
void TopLevelControlPanel::Fields(engine::FieldList& f) {
    FIELDS(f, supportedControls);
}
engine::vec2 TopLevelControlPanel::CoinIconScreenPos() const {
    const engine::vec3 place = CoinIconWorldPos();  // without a camera the pages lie on the screen, and so does the bar
    return engine::vec2(ViewCamera ? ViewCamera->WorldToScreen(place) : place);
}

engine::Task<> TopLevelControlPanel::ConfigureControls(ControlConfig newControlConfig, float duration, bool animate) {
    using enum ControlConfig;
    static constexpr ControlConfig inOrder[] = {
        Back,        Settings,      GameplaySettings, Reset,      TopGameModeButton,
        MiniProfile, StarCount,     CoinCount,        Experience, NumPlayer,
        Exit,        DebugSettings, Confirm,          Retry,      SummaryMusicInfo};
    ControlConfig wanted = None;
    for (ControlConfig control : supportedControls) wanted = wanted | (newControlConfig & control);

    std::vector<engine::Task<>> farewells;
    std::vector<engine::Ref<DismissableControl>> leaving, arriving;
    for (ControlConfig identifier : inOrder) {
        const bool isShown = Has(currControlConfig_, identifier), isWanted = Has(wanted, identifier);
        const bool changesPlace = identifier == Settings && Has(currControlConfig_, Back) != Has(wanted, Back);
        if (isShown == isWanted && !(isShown && changesPlace)) continue;
        DismissableControl* control = GetDismissableControl(identifier);
        if (!control) continue;
        if (isShown) leaving.push_back(*control);
        if (isWanted) arriving.push_back(*control);
    }
    // They share one row, so those that leave make room first.
    const double begin = engine::Frames().Time();
    for (auto& control : leaving) farewells.push_back(control->Dismiss(animate));
    co_await engine::WhenAll(std::move(farewells));
    for (auto& control : leaving) control->GetNode().SetActive(false);

    const double delay = begin + duration - standardDuration - engine::Frames().Time();
    for (auto& control : arriving) {
        control->GetNode().SetActive(true);
        control->Present(animate ? float(delay) : 0, animate).Forget();
    }
    currControlConfig_ = wanted;
}

Halix::KeyboardNavigation::KeyResponder* TopLevelControlPanel::GetActiveKeyResponder(ControlConfig control) const {
    return Has(currControlConfig_, control) ? GetKeyResponder(control) : nullptr;
}

}  // namespace Durazi
