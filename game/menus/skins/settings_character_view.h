// Player 1 chooses a character, in the settings or at the first start: a row of large pictures.
#pragma once
#include "game/content/config/skins.h"
#include "game/menus/settings/choice_view.h"

namespace engine {
class Image;
class ScrollArea;
class Text;
}  // namespace engine

namespace Durazi {

class SettingsCharacterOptionButton final : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> image;
    engine::Ref<engine::Node> highlightBackground, titleContainer;  // there while it is chosen
    engine::Ref<engine::Text> titleText;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    void Initialize(AvatarGroupType groupType, const AvatarGroupConfigItem& item);
    void SetHighlighted(bool value);
    void PerformClick() { Selected.Raise(avatarType_); }
    engine::Event<Durazi::AvatarType> Selected;

    Durazi::AvatarType AvatarType() const { return avatarType_; }

private:
    Durazi::AvatarType avatarType_ = Durazi::AvatarType::Generic;
};

class SettingsCharacterView : public SettingsChoiceView {
public:
    engine::Asset<SettingsCharacterOptionButton> optionButtonTemplate;
    engine::Asset<AvatarConfig> avatarConfig;
    engine::Ref<engine::ScrollArea> scrollRect;
    void Fields(engine::FieldList&) override;

    void Initialize();

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsLanguageSelection; }  // it has none
    Responder* KeyResponder() override;

private:
    static constexpr float autoScrollDuration = .2f;  // seconds

    void SetButtonsInteractable(bool) override;
    void HandleDirection(Halix::KeyboardNavigation::Direction) override;
    void HandleBackKey() override { OnBackButton(); }
    void SaveSelection() override;

    void RefreshHighlight();
    void ScrollTo(const engine::Node& button);
    void HandleButtonSelection(AvatarType avatarType);

    AvatarType currentAvatarType_ = AvatarType::Generic;
    std::vector<engine::Ref<SettingsCharacterOptionButton>> buttons_;
};

// At the first start. It stays until the next page comes.
class OnBoardingSettingsCharacterView final : public SettingsCharacterView {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingSettingsCharacterSelection; }
    ControlConfig Controls() const override { return ControlConfig::Back; }

private:
    bool IsOnboarding() const override { return true; }
    bool ShouldPopSelfOnConfirm() const override { return false; }
};

}  // namespace Durazi
