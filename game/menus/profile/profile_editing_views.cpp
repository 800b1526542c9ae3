#include "game/menus/profile/profile_editing_views.h"

#include "engine/base/random.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text_field.h"
#include "game/content/asset_cache.h"
#include "game/core/localization.h"
#include "game/core/plain_text.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/shell/view_key_responders.h"
#include "game/ui/widgets/game_buttons.h"

template struct engine::Registered<Durazi::ProfileNameEditingView>;
template struct engine::Registered<Durazi::OnboardingProfileNameEditingView>;
template struct engine::Registered<Durazi::ProfileAvatarSelectableItemView>;
template struct engine::Registered<Durazi::ProfileProfilePicEditingView>;
template struct engine::Registered<Durazi::OnboardingProfileProfilePicEditingView>;

namespace Durazi {

// ---- the name

void ProfileNameEditingView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, confirmButton, randomButton, textField, inputFieldKeyResponder, warning, nameDatabase, badWords);
}
void ProfileNameEditingView::OnCreate() {
    SimpleCanvasView::OnCreate();
    confirmButton->button->clicked.Add(*this, [this] { HandleConfirmButtonClicked(); });
    randomButton->clicked.Add(*this, [this] { HandleRandomButtonClicked(); });
    textField->changed.Add(*this, [this] { HandleTextFieldValueChanged(); });
    textField->GetNode().Get<engine::Button>()->clicked.Add(*this, [this] {  // Enter presses it
        if (IsActive()) inputFieldKeyResponder->StartEditing();
    });
    inputFieldKeyResponder->OnDoneEditing.Add(*this, [this](auto&) {
        hasAnswered_ = true;
        UpdateAll();
    });
}

void ProfileNameEditingView::Initialize(std::string name) {
    currentName_ = textField->text = std::move(name);
    ValidateCurrentName();
    UpdateAll();
}

static bool IsAllowed(char letter) {
    constexpr std::string_view others = "_ \t\n\v\f\r<,>.?/';:{}[]+=-~`!@#$%^&*()";
    const auto isBetween = [letter](char first, char last) { return letter >= first && letter <= last; };
    return isBetween('a', 'z') || isBetween('A', 'Z') || isBetween('0', '9') || others.find(letter) != others.npos;
}
// Whole words only: "radius" offends nobody.
static bool HasWord(const std::string& text, const std::string& word, bool (*isPartOfWord)(char)) {
    const auto isEnd = [&](size_t place) { return place >= text.size() || !isPartOfWord(text[place]); };
    for (size_t at = text.find(word); at != std::string::npos; at = text.find(word, at + 1))
        if ((at == 0 || isEnd(at - 1)) && isEnd(at + word.size())) return true;
    return false;
}

const char* ProfileNameEditingView::WarningFor(const std::string& name) const {
    constexpr size_t shortest = 3, longest = 24;
    if (!std::ranges::all_of(name, IsAllowed)) return "profile_name_editing_warning_character";
    if (name.size() < shortest || name.size() > longest) return "profile_name_editing_warning_length";
    const std::string lower = StringUtils::ToLower(name);
    const auto isLetter = [](char letter) { return letter >= 'a' && letter <= 'z'; };
    for (const std::string& word : *badWords)
        if (HasWord(lower, word, isLetter)) return "profile_name_editing_warning_bad_word";
    if (HasWord(lower, "diu", [](char letter) { return letter != ' '; }))
        return "profile_name_editing_warning_bad_word_diu";
    return nullptr;
}
void ProfileNameEditingView::ValidateCurrentName() {
    const char* warningKey = WarningFor(currentName_);
    isCurrentNameValid_ = !warningKey;
    warningMessage_ = warningKey ? TableNameMethods::GetLocalizedString(warningKey) : "";
}
void ProfileNameEditingView::UpdateAll() {
    const bool canConfirm = !lastNameChangedTime_ && isCurrentNameValid_;
    confirmButton->SetEnabled(canConfirm);
    warning->text = warningMessage_;
    if (lastNameChangedTime_ || !std::exchange(hasAnswered_, false)) return;
    if (canConfirm) LeadFocusTo(*confirmButton);
    if (currentName_.empty()) LeadFocusTo(*randomButton);
}

static std::string Trimmed(const std::string& text) {
    constexpr const char* spaces = " \t\n\v\f\r";
    const size_t begin = text.find_first_not_of(spaces);
    return begin == std::string::npos ? "" : text.substr(begin, text.find_last_not_of(spaces) - begin + 1);
}
void ProfileNameEditingView::HandleTextFieldValueChanged() {
    if (!IsActive()) return;
    lastNameChangedTime_ = engine::Frames().FixedTime();
    isCurrentNameValid_ = false;
    warningMessage_.clear();
    currentName_ = Trimmed(textField->text);
    UpdateAll();
}
// Nobody is told off while they type.
void ProfileNameEditingView::OnUpdate() {
    constexpr double nameValidCheckWaitingTime = .3;
    if (!lastNameChangedTime_ || engine::Frames().FixedTime() <= *lastNameChangedTime_ + nameValidCheckWaitingTime)
        return;
    lastNameChangedTime_.reset();
    ValidateCurrentName();
    UpdateAll();
}

std::string ProfileNameEditingView::GenerateRandomName() const {
    std::string number = std::to_string(engine::Chance().Between(0, 100'000));
    if (number.size() < 4) number.insert(0, 4 - number.size(), '0');
    return (*nameDatabase)[engine::Chance().Between(0, nameDatabase->Length())] + "#" + number;
}
void ProfileNameEditingView::HandleRandomButtonClicked() {
    if (!IsActive()) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    currentName_ = textField->text = GenerateRandomName();
    hasAnswered_ = true;
}
void ProfileNameEditingView::HandleConfirmButtonClicked() {
    if (!IsActive() || lastNameChangedTime_ || !isCurrentNameValid_) return;
    VibrationManager::OnConfirmation();
    SfxManager::Instance()->PlayGeneralConfirmation();
    if (ShouldPopSelfOnConfirm()) PopSelf().Forget();
    NameConfirmed.Raise(currentName_);
}

// ---- a picture

void ProfileAvatarSelectableItemView::Fields(engine::FieldList& f) {
    KeyResponder::Fields(f);
    FIELDS(f, checkmark, selectedGround, highlightBorder, button, image);
}
void ProfileAvatarSelectableItemView::OnCreate() {
    button->clicked.Add(*this, [this] { Clicked.Raise(*this); });
}
void ProfileAvatarSelectableItemView::Initialize(const ProfilePicItem& item) {
    item_ = item;
    const auto& cache = AddressableAssetManager::Instance();
    if (!item.spriteAddress.name.empty())
        image->sprite = cache ? cache->GetCachedMainSceneSprite(item.spriteAddress) : nullptr;
}
void ProfileAvatarSelectableItemView::SetSelected(bool value) {
    selected_ = value;
    checkmark->SetActive(value);
    selectedGround->SetActive(value);
    OnFocusChanged();
}
// With keys the border is where they are, else around the chosen one.
void ProfileAvatarSelectableItemView::OnFocusChanged() {
    highlightBorder->SetActive(EnableHighlighting() ? Activated() && Focused() : selected_);
}

// ---- all pictures

void ProfileProfilePicEditingView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, confirmButton, gridKeyResponder, profilePicItemDatabase, itemViewTemplate);
}
void ProfileProfilePicEditingView::OnCreate() {
    SimpleCanvasView::OnCreate();
    confirmButton->clicked.Add(*this, [this] { HandleConfirmButtonClicked(); });
}

void ProfileProfilePicEditingView::Initialize(std::string initialId) {
    const std::string currentId = profilePicItemDatabase->GetItem(initialId)->itemId;
    auto items = profilePicItemDatabase->profilePicIdItems;
    std::ranges::stable_sort(items, {}, &ProfilePicItem::sortOrderInSelectionView);
    int initialIndex = 0;
    for (int i = 0; i < int(items.size()); ++i) {
        const engine::Ref entry = Instantiate(*itemViewTemplate, gridKeyResponder->GetNode());
        const bool isCurrent = items[size_t(i)].itemId == currentId;
        entry->Initialize(items[size_t(i)]);
        entry->SetSelected(isCurrent);
        entry->Clicked.Add(*this, [this](ProfileAvatarSelectableItemView& clicked) { ItemViewOnClicked(clicked); });
        if (!isCurrent) continue;
        selectedItemView_ = entry;
        initialIndex = i;
    }
    gridKeyResponder->ReinitializeWithChildResponders();
    gridKeyResponder->SetInitialActiveIndex(initialIndex);
}

void ProfileProfilePicEditingView::ItemViewOnClicked(ProfileAvatarSelectableItemView& item) {
    LeadFocusTo(*confirmButton);
    if (selectedItemView_.Get() == &item) return;
    VibrationManager::OnButtonClick();
    SfxManager::Instance()->PlayGeneralClickWeak();
    selectedItemView_->SetSelected(false);
    selectedItemView_ = item;
    item.SetSelected(true);
}
void ProfileProfilePicEditingView::HandleConfirmButtonClicked() {
    if (!IsActive()) return;
    VibrationManager::OnConfirmation();
    SfxManager::Instance()->PlayGeneralConfirmation();
    if (ShouldPopSelfOnConfirm()) PopSelf().Forget();
    ProfilePicConfirmed.Raise(selectedItemView_->Item());
}

}  // namespace Durazi
