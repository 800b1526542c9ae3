// Two buttons that say whose look the skins page changes.
#pragma once
#include "game/menus/skins/skins_settings_view.h"

namespace Durazi {

using PlayerIdentity = SkinsSettingsView::ViewModel::PlayerIdentity;

class SkinsSettingsPlayerIdentityButton final : public engine::Component {
public:
    static constexpr float crossFadeDuration = .25f;  // seconds

    PlayerIdentity playerIdentity{};
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Graphic> border, selectedBackground, iconImage, textLabel;
    engine::Ref<engine::CanvasGroup> highlightedBackground;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override;

    engine::Event<> OnClick;
    void SetSelected(bool value, bool animate);
    void SetHighlighted(bool value);  // it has the focus

private:
    void ShowSelected(float seconds);
    void ShowHighlighted(float seconds);
    bool selected_ = false, highlighted_ = false;
};

// The arrow keys choose at once.
class SkinsSettingsPlayerIdentitySelector final : public KeyResponder {
public:
    std::vector<engine::Ref<SkinsSettingsPlayerIdentityButton>> buttons;  // from left to right
    void Fields(engine::FieldList&) override;

    // The choice belongs to the page, so all selectors on it follow each other.
    void Bind(engine::Property<PlayerIdentity>& aPlayerIdentityProperty);

    NavigationResult HandleNavigation(NavigationKey key) override;
    void HandleEnter() override {}
    void HandleBack() override {}
    void Deactivate(IKeyboardNavigationContext* context) override;

private:
    void OnFocusChanged() override;
    int ComputeIndex(PlayerIdentity identity) const;  // 0: no button is for this one
    void SetActiveIndex(int index);
    void HandleButtonClick(int index);
    void HandlePlayerIdentityChange(PlayerIdentity identity);

    engine::Property<PlayerIdentity>* playerIdentityProperty_ = nullptr;
    int activeIndex_ = 0;
};

}  // namespace Durazi
