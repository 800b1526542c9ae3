#include "game/menus/skins/player_identity_selector.h"

#include "engine/animation/tween.h"
#include "engine/ui/button.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"

template struct engine::Registered<Durazi::SkinsSettingsPlayerIdentityButton>;
template struct engine::Registered<Durazi::SkinsSettingsPlayerIdentitySelector>;

namespace Durazi {

// ---- one player

void SkinsSettingsPlayerIdentityButton::Fields(engine::FieldList& f) {
    FIELDS(f, playerIdentity, button, border, selectedBackground, highlightedBackground, iconImage, textLabel);
}
void SkinsSettingsPlayerIdentityButton::OnCreate() {
    button->clicked.Add(*this, [this] { OnClick.Raise(); });
}
void SkinsSettingsPlayerIdentityButton::OnEnable() {
    ShowSelected(0);
    ShowHighlighted(0);
}
void SkinsSettingsPlayerIdentityButton::SetSelected(bool value, bool animate) {
    if (std::exchange(selected_, value) != value) ShowSelected(animate ? crossFadeDuration : 0);
}
void SkinsSettingsPlayerIdentityButton::SetHighlighted(bool value) {
    if (std::exchange(highlighted_, value) != value) ShowHighlighted(crossFadeDuration);
}
void SkinsSettingsPlayerIdentityButton::ShowSelected(float seconds) {
    border->CrossFadeAlpha(selected_ ? 0 : 1, seconds);
    selectedBackground->CrossFadeAlpha(selected_ ? 1 : 0, seconds);
}
void SkinsSettingsPlayerIdentityButton::ShowHighlighted(float seconds) {
    TweenTo(*highlightedBackground, highlightedBackground->alpha, highlighted_ ? 1 : 0, seconds);
    for (auto& content : {iconImage, textLabel})
        content->CrossFadeColor(highlighted_ ? engine::vec4(0, 0, 0, 1) : engine::vec4(1), seconds);
}

// ---- both

void SkinsSettingsPlayerIdentitySelector::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, buttons);
}
void SkinsSettingsPlayerIdentitySelector::Bind(engine::Property<PlayerIdentity>& aPlayerIdentityProperty) {
    playerIdentityProperty_ = &aPlayerIdentityProperty;
    activeIndex_ = ComputeIndex(aPlayerIdentityProperty.Get());
    for (int i = 0; i < int(buttons.size()); ++i) {
        auto& button = *buttons[size_t(i)];
        button.SetSelected(i == activeIndex_, false);
        button.OnClick.Add(*this, [this, i] { HandleButtonClick(i); });
    }
    ForEach(*this, aPlayerIdentityProperty.Values(), [this](PlayerIdentity identity) {
        HandlePlayerIdentityChange(identity);
    }).Forget();
}

int SkinsSettingsPlayerIdentitySelector::ComputeIndex(PlayerIdentity identity) const {
    const auto found = std::ranges::find_if(buttons, [&](auto& button) { return button->playerIdentity == identity; });
    return found == buttons.end() ? 0 : int(found - buttons.begin());
}
void SkinsSettingsPlayerIdentitySelector::HandlePlayerIdentityChange(PlayerIdentity identity) {
    if (const int index = ComputeIndex(identity); index != activeIndex_) SetActiveIndex(index);
}
void SkinsSettingsPlayerIdentitySelector::SetActiveIndex(int index) {
    buttons[size_t(activeIndex_)]->SetSelected(false, true);
    activeIndex_ = index;
    buttons[size_t(activeIndex_)]->SetSelected(true, true);
    OnFocusChanged();
}
void SkinsSettingsPlayerIdentitySelector::HandleButtonClick(int index) {
    if (index == activeIndex_) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralSwitch();
    SetActiveIndex(index);
    playerIdentityProperty_->Set(buttons[size_t(index)]->playerIdentity);
}

NavigationResult SkinsSettingsPlayerIdentitySelector::HandleNavigation(NavigationKey key) {
    const auto [axis, step] = Halix::KeyboardNavigation::DirectionOf(key);
    const int next = activeIndex_ + step;
    if (axis == Halix::KeyboardNavigation::Axis::Vertical || next < 0 || next >= int(buttons.size())) return key;
    HandleButtonClick(next);
    return GetNode();
}
void SkinsSettingsPlayerIdentitySelector::Deactivate(IKeyboardNavigationContext* context) {
    KeyResponder::Deactivate(context);
    OnFocusChanged();
}
void SkinsSettingsPlayerIdentitySelector::OnFocusChanged() {
    const bool isShown = Activated() && Focused() && EnableHighlighting();
    for (int i = 0; i < int(buttons.size()); ++i) buttons[size_t(i)]->SetHighlighted(isShown && i == activeIndex_);
}

}  // namespace Durazi
