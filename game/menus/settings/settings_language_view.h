// The language of the game, as players choose it in the settings or at their first start. A choice holds at once.
#pragma once
#include "game/menus/settings/choice_view.h"

namespace Durazi {

class SettingsLanguageOptionButton final : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Text> textLabel;            // its name
    engine::Ref<engine::Node> highlightBackground;  // there while this is the language of the game
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Event<> Selected;
    void SetHighlighted(bool value);
};

class SettingsLanguageView : public SettingsChoiceView {
public:
    engine::Asset<SettingsLanguageOptionButton> optionTemplate;
    engine::Ref<engine::Node> languages;  // where the buttons come
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    struct ButtonAndLocale {
        std::string locale;
        engine::Ref<SettingsLanguageOptionButton> button;
    };
    std::vector<ButtonAndLocale> buttonsByLocale;  // the first one stands in for a language that isn't among them

    ViewIdentifier Identifier() const override { return ViewIdentifier::SettingsLanguageSelection; }

private:
    void SetButtonsInteractable(bool) override;
    void HandleDirection(Halix::KeyboardNavigation::Direction) override;
    void HandleBackKey() override { HandleConfirmButton(); }
    void SaveSelection() override;

    void HandleButtonSelection(const ButtonAndLocale& entry);
    void RefreshHighlight();

    int FindLocaleIndex(const std::string& locale) const;  // -1: not listed
    const std::string& GetCurrentOrDefaultSupportedLocale() const;
    const ButtonAndLocale& GetNextLocale(int delta) const;  // at either end the same one
};

// At the first start. It stays until the next page comes.
class OnBoardingSettingsLanguageView final : public SettingsLanguageView {
public:
    ViewIdentifier Identifier() const override { return ViewIdentifier::OnBoardingSettingsLanguageSelection; }

private:
    bool IsOnboarding() const override { return true; }
    bool ShouldPopSelfOnConfirm() const override { return false; }
};

// Each press takes the next language.
class SettingsLanguageToggleButton final : public engine::Component {
public:
    std::vector<std::string> availableLocales;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnEnable() override;

private:
    void HandleClick();
    int currentIndex_ = -1;
};

}  // namespace Durazi
