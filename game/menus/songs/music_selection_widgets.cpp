#include "game/menus/songs/music_selection_widgets.h"

#include "engine/animation/feedback.h"
#include "engine/animation/tween.h"
#include "engine/base/log.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "game/core/number_marks.h"
#include "game/menus/results/holders.h"
#include "game/playerdata/records/best_records.h"
#include "game/ui/widgets/carousel.h"

template struct engine::Registered<Durazi::SortSelector>;
template struct engine::Registered<Durazi::DifficultySelector>;
template struct engine::Registered<Durazi::SongSelectionGradeDisplay>;
template struct engine::Registered<Durazi::BeatmapAllTimeBestRecordDisplay>;

namespace Durazi {

// ---- the order of the songs

void SortSelector::Fields(engine::FieldList& f) {
    FIELDS(f, sortNameSelector, sortButton, orderButton, orderButtonIcon, ascOrderIcon, descOrderIcon,
           sortButtonRefreshAnimator, orderButtonRefreshAnimator);
}
void SortSelector::OnCreate() {
    sortButton->clicked.Add(*this, [this] {
        engine::LogInfo("Filter Button Clicked");
        SortButtonClicked.Raise();
    });
    orderButton->clicked.Add(*this, [this] {
        engine::LogInfo("Order Button Clicked");
        OrderButtonClicked.Raise();
    });
}
void SortSelector::SetSortType(SortType sortType) {
    sortNameSelector->SetValue(sortType);
    sortButtonRefreshAnimator->Play().Forget();
}
void SortSelector::SetOrderType(OrderType orderType) {
    orderButtonIcon->sprite = orderType == OrderType::Descending ? descOrderIcon : ascOrderIcon;
    orderButtonRefreshAnimator->Play().Forget();
}

// ---- the difficulty

void DifficultySelector::Fields(engine::FieldList& f) {
    FIELDS(f, difficultyNameSelector, difficultyText, renderingCanvas, button, stars, refreshAnimator,
           unavailableTextAlpha, textCrossFadeDuration);
}
void DifficultySelector::OnCreate() {
    button->clicked.Add(*this, [this] { DifficultyButtonClicked.Raise(); });
}
void DifficultySelector::SetVisible(bool value) {
    renderingCanvas->SetEnabled(value);
}
void DifficultySelector::SetTextDisplay(BeatmapDifficulty difficulty) {
    refreshAnimator->Play().Forget();
    difficultyNameSelector->SetValue(difficulty);
}
void DifficultySelector::SetLevelDisplay(const BeatmapInfo* beatmapInfo) {
    const bool isAvailable = beatmapInfo && beatmapInfo->isAvailable;
    if (isAvailable)
        stars->SetDifficultyLevel(beatmapInfo->beatmapDifficulty, beatmapInfo->beatmapDifficultyLevel);
    else
        stars->SetDisableColor();
    difficultyText->CrossFadeAlpha(isAvailable ? 1 : unavailableTextAlpha, textCrossFadeDuration);
}

// ---- the player's bests

static engine::Tween Uncover(engine::Node& mask, float duration, engine::Easing easing, engine::Curve curve = {}) {
    engine::KillTweens(mask);
    mask.anchorMax.x = 0;
    return engine::Animate(mask, duration, [&mask, curve](float part) { mask.anchorMax.x = curve(part); }, easing);
}

void SongSelectionGradeDisplay::Fields(engine::FieldList& f) {
    FIELDS(f, holdersList, displayCanvas, maskTransform, animationCurve, animationDuration);
}
void SongSelectionGradeDisplay::EnableRendering(bool value) {
    displayCanvas->SetEnabled(value);
}
engine::Task<> SongSelectionGradeDisplay::PlayRevealAnimation() {
    return Uncover(*maskTransform, animationDuration, engine::Easing::Linear, animationCurve).GetTask();
}

void BeatmapAllTimeBestRecordDisplay::Fields(engine::FieldList& f) {
    FIELDS(f, maskTransform, accuracyLabel, gradeHolder);
}
void BeatmapAllTimeBestRecordDisplay::SetAllTimeBestRecord(const AllTimeBestRecord* record, bool showSwipeAnimation) {
    accuracyLabel->GetNode().SetActive(record != nullptr);
    if (!record) return gradeHolder->SetDefaultState();
    accuracyLabel->text = FormatNumber(record->accuracy >= 100 ? "{0:N0}%" : "{0:N2}%", record->accuracy);
    gradeHolder->SetGradeHolder(record->grade, true);
    if (showSwipeAnimation) Uncover(*maskTransform, .3f, engine::Easing::OutQuad);
}

}  // namespace Durazi
