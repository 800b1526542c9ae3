#include "game/menus/settings/settings_language_view.h"

#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/localization.h"

template struct engine::Registered<Durazi::SettingsLanguageOptionButton>;
template struct engine::Registered<Durazi::SettingsLanguageView>;
template struct engine::Registered<Durazi::OnBoardingSettingsLanguageView>;
template struct engine::Registered<Durazi::SettingsLanguageToggleButton>;

namespace Durazi {

static const std::string& CurrentLocale() {
    return Localization::Instance().selectedLocale.Get();
}
static void SetCurrentLocale(const std::string& locale) {
    LocalizationHelper::SetLocaleOnSettings(locale);
    LocalizationHelper::SavePlayerPrefLocale(locale);
}

void SettingsLanguageOptionButton::Fields(engine::FieldList& f) {
    FIELDS(f, button, textLabel, highlightBackground);
}
void SettingsLanguageOptionButton::OnCreate() {
    button->clicked.Add(*this, [this] { Selected.Raise(); });
}
void SettingsLanguageOptionButton::SetHighlighted(bool value) {
    highlightBackground->SetActive(value);
}

// ---- the page

void SettingsLanguageView::Fields(engine::FieldList& f) {
    SettingsChoiceView::Fields(f);
    FIELDS(f, optionTemplate, languages);
}
void SettingsLanguageView::OnCreate() {
    SettingsChoiceView::OnCreate();
    for (auto& language : Localization::Languages()) {
        auto& button = engine::Instantiate(*optionTemplate, *languages);
        button.textLabel->text = language.name;
        buttonsByLocale.push_back({language.locale, button});
    }
    for (auto& entry : buttonsByLocale)
        entry.button->Selected.Add(*this, [this, &entry] { HandleButtonSelection(entry); });
    RefreshHighlight();
}
void SettingsLanguageView::SetButtonsInteractable(bool value) {
    for (auto& entry : buttonsByLocale) entry.button->button->interactable = value;
}
void SettingsLanguageView::RefreshHighlight() {
    const std::string& current = GetCurrentOrDefaultSupportedLocale();
    for (auto& entry : buttonsByLocale) entry.button->SetHighlighted(entry.locale == current);
}

int SettingsLanguageView::FindLocaleIndex(const std::string& locale) const {
    const auto found = std::ranges::find(buttonsByLocale, locale, &ButtonAndLocale::locale);
    return found == buttonsByLocale.end() ? -1 : int(found - buttonsByLocale.begin());
}
const std::string& SettingsLanguageView::GetCurrentOrDefaultSupportedLocale() const {
    return buttonsByLocale.at(size_t(std::max(FindLocaleIndex(CurrentLocale()), 0))).locale;
}
const SettingsLanguageView::ButtonAndLocale& SettingsLanguageView::GetNextLocale(int delta) const {
    const int index = std::max(FindLocaleIndex(CurrentLocale()), 0) + delta;
    return buttonsByLocale.at(size_t(std::clamp(index, 0, int(buttonsByLocale.size()) - 1)));
}

void SettingsLanguageView::HandleButtonSelection(const ButtonAndLocale& entry) {
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    SetCurrentLocale(entry.locale);
    RefreshHighlight();
}
void SettingsLanguageView::HandleDirection(Halix::KeyboardNavigation::Direction direction) {
    if (direction.axis == Halix::KeyboardNavigation::Axis::Vertical)
        HandleButtonSelection(GetNextLocale(direction.step));
}
void SettingsLanguageView::SaveSelection() {  // the language itself has changed with each press
    const std::string& locale = GetCurrentOrDefaultSupportedLocale();
    if (IsOnboarding())
        AnalyticsManagerOnboarding::TrackOnboardingFinishLanguageSettings(locale);
    else
        AnalyticsManagerSettings::TrackFinishLanguageSettings(locale);
}

// ---- one button for all languages

void SettingsLanguageToggleButton::Fields(engine::FieldList& f) {
    FIELDS(f, availableLocales);
}
void SettingsLanguageToggleButton::OnCreate() {
    GetNode().Get<engine::Button>()->clicked.Add(*this, [this] { HandleClick(); });
    GetNode().Get<engine::CanvasGroup>()->alpha = 0;  // whoever wants it shows it
}
void SettingsLanguageToggleButton::OnEnable() {
    const auto found = std::ranges::find(availableLocales, CurrentLocale());
    const bool isListed = found != availableLocales.end();
    currentIndex_ = isListed ? int(found - availableLocales.begin()) : 0;
    if (!isListed) SetCurrentLocale(availableLocales.at(0));
}
void SettingsLanguageToggleButton::HandleClick() {
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    currentIndex_ = (currentIndex_ + 1) % int(availableLocales.size());
    SetCurrentLocale(availableLocales[size_t(currentIndex_)]);
}

}  // namespace Durazi
