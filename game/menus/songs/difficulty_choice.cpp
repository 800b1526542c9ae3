#include "game/menus/songs/difficulty_choice.h"

#include "engine/animation/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/playerdata/player_data_manager.h"
#include "game/ui/widgets/carousel.h"

template struct engine::Registered<Durazi::MusicCustomizationDifficultyButton>;
template struct engine::Registered<Durazi::MusicCustomizationDifficultyBlockKeyResponder>;
template struct engine::Registered<Durazi::MusicCustomizationDifficultyBlock>;

namespace Durazi {

using namespace Halix::KeyboardNavigation;

// ---- one button

void MusicCustomizationDifficultyButton::Fields(engine::FieldList& f) {
    FIELDS(f, background, playerTagObject, playerTagLabel, button, stars, canvasGroup, lockIcon, focusBorder);
}
void MusicCustomizationDifficultyButton::OnCreate() {
    button->clicked.Add(*this, [this] { difficultyButtonClicked.Raise(); });
}
void MusicCustomizationDifficultyButton::Initialize(const std::string& playerTag) {
    playerTagLabel->text = playerTag;
    hasPlayerTag_ = !playerTag.empty();
}
bool MusicCustomizationDifficultyButton::Interactable() const {
    return button->interactable;
}
void MusicCustomizationDifficultyButton::UpdateUI(BeatmapDifficulty difficulty, const BeatmapInfo* chart,
                                                  bool isUnlocked) {
    button->interactable = chart && isUnlocked;
    lockIcon->SetActive(!button->interactable);
    if (chart)
        stars->SetDifficultyLevel(difficulty, chart->beatmapDifficultyLevel);
    else
        stars->SetDisableColor();
}
void MusicCustomizationDifficultyButton::SetSelected(bool selected) {
    background->color.a = selected ? .2f : 0;
    canvasGroup->alpha = selected ? 1 : .5f;
    playerTagObject->SetActive(selected && hasPlayerTag_);
}
void MusicCustomizationDifficultyButton::ShowHighlightBorder(bool isShown) {
    KillTweens(*focusBorder);
    TweenTo(*focusBorder, focusBorder->alpha, isShown ? 1 : 0, .25f);
}

// ---- keys

void MusicCustomizationDifficultyBlockKeyResponder::Initialize(SelectedDifficulty& inputSelectedDifficulty,
                                                               Buttons inputDifficultyButtons) {
    selectedDifficulty_ = &inputSelectedDifficulty;
    difficultyButtons_ = std::move(inputDifficultyButtons);
}

int MusicCustomizationDifficultyBlockKeyResponder::NextPressable(int from, int step) const {
    const int count = int(difficultyButtons_.size());
    for (int way : {step, -step})
        for (int i = from; i >= 0 && i < count; i += way)
            if (difficultyButtons_[size_t(i)]->Interactable()) return i;
    return int(selectedDifficulty_->Get());
}

bool MusicCustomizationDifficultyBlockKeyResponder::Activate(IKeyboardNavigationContext* context, bool isFocused) {
    activeIndex_ = int(selectedDifficulty_->Get());
    return KeyResponder::Activate(context, isFocused);
}
engine::Node& MusicCustomizationDifficultyBlockKeyResponder::GainFocus(std::optional<NavigationKey> key) {
    const int last = int(difficultyButtons_.size()) - 1;
    if (!key)
        activeIndex_ = int(selectedDifficulty_->Get());
    else if (key == NavigationKey::Down)
        activeIndex_ = NextPressable(0, 1);
    else if (key == NavigationKey::Up)
        activeIndex_ = NextPressable(last, -1);
    return KeyResponder::GainFocus(key);
}
void MusicCustomizationDifficultyBlockKeyResponder::OnFocusChanged() {
    for (int i = 0; auto& button : difficultyButtons_)
        button->ShowHighlightBorder(i++ == activeIndex_ && Focused() && EnableHighlighting());
}

NavigationResult MusicCustomizationDifficultyBlockKeyResponder::HandleNavigation(NavigationKey key) {
    const auto [axis, step] = DirectionOf(key);
    if (axis == Axis::Horizontal) return key;
    for (int i = activeIndex_ + step; i >= 0 && i < int(difficultyButtons_.size()); i += step) {
        if (!difficultyButtons_[size_t(i)]->Interactable()) continue;
        activeIndex_ = i;
        OnFocusChanged();
        return GetNode();
    }
    return key;
}
void MusicCustomizationDifficultyBlockKeyResponder::KeepPressable() {
    activeIndex_ = NextPressable(std::max(activeIndex_, 0), -1);
    OnFocusChanged();
}
void MusicCustomizationDifficultyBlockKeyResponder::HandleEnter() {
    if (activeIndex_ < 0) return;
    difficultyButtons_[size_t(activeIndex_)]->difficultyButtonClicked.Raise();
}

// ---- the panel

void MusicCustomizationDifficultyBlock::Fields(engine::FieldList& f) {
    FIELDS(f, difficultyButtons, keyResponder, playerTag);
}

void MusicCustomizationDifficultyBlock::Initialize(engine::Asset<MusicInfo> inputMusicInfo,
                                                   SelectedGameMode& inputSelectedGameMode,
                                                   SelectedDifficulty& inputSelectedDifficulty) {
    keyResponder->Initialize(inputSelectedDifficulty, difficultyButtons);
    for (int i = 0; auto& button : difficultyButtons) {
        button->Initialize(playerTag);
        const auto own = BeatmapDifficulty(i++);
        button->difficultyButtonClicked.Add(*this, [this, own, &selected = inputSelectedDifficulty] {
            if (selected.Get() != own) {
                VibrationManager::OnStartButtonClick();
                SfxManager::Instance()->PlayGeneralClickWeak();
                selected.Set(own);
            }
            keyResponder->DifficultySelected.Raise(own);
        });
    }
    ForEach(*this, inputSelectedGameMode.Values(), [this, song = inputMusicInfo](GameModeType mode) {
        const auto& unlocks = PlayerDataManager::Instance()->BackendController().BeatmapUnlockData();
        for (int i = 0; auto& button : difficultyButtons) {
            const auto difficulty = BeatmapDifficulty(i++);
            const std::string id = song->BeatmapInfoIdWithFilter(mode, difficulty);
            button->UpdateUI(difficulty, id.empty() ? nullptr : song->BeatmapInfoById(id),
                             unlocks.IsChartUnlocked(*song, mode, difficulty));
        }
        keyResponder->KeepPressable();
    }).Forget();
    ForEach(*this, inputSelectedDifficulty.Values(), [this](BeatmapDifficulty difficulty) {
        for (int i = 0; auto& button : difficultyButtons) button->SetSelected(BeatmapDifficulty(i++) == difficulty);
    }).Forget();
}

}  // namespace Durazi
