#include "game/menus/skins/settings_character_view.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/text.h"
#include "game/core/localization.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/playerdata/analytics_events.h"
#include "game/playerdata/player_data_manager.h"

template struct engine::Registered<Durazi::SettingsCharacterOptionButton>;
template struct engine::Registered<Durazi::SettingsCharacterView>;
template struct engine::Registered<Durazi::OnBoardingSettingsCharacterView>;

namespace Durazi {

// ---- one character

void SettingsCharacterOptionButton::Fields(engine::FieldList& f) {
    FIELDS(f, button, image, highlightBackground, titleContainer, titleText);
}
void SettingsCharacterOptionButton::OnCreate() {
    button->clicked.Add(*this, [this] { PerformClick(); });
}
void SettingsCharacterOptionButton::Initialize(AvatarGroupType groupType, const AvatarGroupConfigItem& item) {
    avatarType_ = AvatarGroupTypeUtils::AvatarTypes(groupType).front();
    image->sprite = item.settingsImage;
    titleText->text = TableNameMethods::GetLocalizedString(item.localizedName);
    SetHighlighted(false);
}
void SettingsCharacterOptionButton::SetHighlighted(bool value) {
    highlightBackground->SetActive(value);
    titleContainer->SetActive(value);
}

// ---- the page

void SettingsCharacterView::Fields(engine::FieldList& f) {
    SettingsChoiceView::Fields(f);
    FIELDS(f, optionButtonTemplate, avatarConfig, scrollRect);
}
void SettingsCharacterView::Initialize() {
    currentAvatarType_ = PlayerDataManager::Instance()->avatarType.Get();
    for (const AvatarGroupType type : avatarConfig->avatarGroupTypesInSettings) {
        const AvatarGroupConfigItem& item = avatarConfig->groupItemByType[type];
        if (!item.enabled) continue;
        const engine::Ref button = engine::Instantiate(*optionButtonTemplate, *scrollRect->content);
        button->Initialize(type, item);
        button->Selected.Add(*this, [this](AvatarType avatarType) { HandleButtonSelection(avatarType); });
        buttons_.push_back(button);
    }
    RefreshHighlight();
}

void SettingsCharacterView::SetButtonsInteractable(bool value) {
    for (auto& option : buttons_) option->button->interactable = value;
}

void SettingsCharacterView::RefreshHighlight() {
    for (auto& option : buttons_) {
        const bool isCurrent = option->AvatarType() == currentAvatarType_;
        option->SetHighlighted(isCurrent);
        if (isCurrent) ScrollTo(option->GetNode());
    }
}
void SettingsCharacterView::ScrollTo(const engine::Node& button) {
    engine::Node& content = *scrollRect->content;
    engine::LayOut(content);
    const float window = scrollRect->GetNode().Area().Size().x, hidden = content.Area().Size().x - window;
    if (hidden <= 0) return;
    const float middle = content.WorldToLocal(button.LocalToWorld(engine::vec3(button.Area().Center(), 0))).x;
    const float offset = middle - content.Area().min.x - window / 2;
    scrollRect->GlideTo({glm::clamp(offset, 0.f, hidden), 0}, autoScrollDuration).Forget();
}

void SettingsCharacterView::HandleButtonSelection(AvatarType avatarType) {
    if (!IsActive()) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    currentAvatarType_ = avatarType;
    RefreshHighlight();
}
void SettingsCharacterView::SaveSelection() {
    PlayerDataManager::Instance()->SetAvatarType(currentAvatarType_);
    if (IsOnboarding())
        AnalyticsManagerOnboarding::TrackOnboardingFinishCharacterSettings(currentAvatarType_);
    else
        AnalyticsManagerSettings::TrackFinishCharacterSettings(currentAvatarType_);
}

// ---- keys

View::Responder* SettingsCharacterView::KeyResponder() {
    RefreshHighlight();
    return SettingsChoiceView::KeyResponder();
}
void SettingsCharacterView::HandleDirection(Halix::KeyboardNavigation::Direction direction) {
    if (direction.axis != Halix::KeyboardNavigation::Axis::Horizontal) return;
    const auto current =
        std::ranges::find(buttons_, currentAvatarType_, [](auto& option) { return option->AvatarType(); });
    const int next = (current == buttons_.end() ? -1 : int(current - buttons_.begin())) + direction.step;
    if (next >= 0 && next < int(buttons_.size())) buttons_[size_t(next)]->PerformClick();
}

}  // namespace Durazi
