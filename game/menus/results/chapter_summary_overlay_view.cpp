#include "game/menus/results/chapter_summary_overlay_view.h"

#include "engine/animation/arrive.h"
#include "engine/animation/tween.h"
#include "engine/ui/shape.h"
#include "game/menus/songs/chapter_lines.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

template struct engine::Registered<Durazi::ResultFlagTween>;
template struct engine::Registered<Durazi::ChapterSummaryOverlayView>;

namespace Durazi {

// ---- the flag

void ResultFlagTween::Fields(engine::FieldList& f) {
    FIELDS(f, resultFlagCanvasGroup, resultTitle, resultFlag, passText, failText, flagStartPoint, flagMidPoint,
           flagEndPoint, fillInOutDuration, gapTimeBetweenInOut);
}
void ResultFlagTween::OnCreate() {
    resultFlagCanvasGroup->alpha = 0;
}
void ResultFlagTween::UpdateResultInfo(bool passed) {
    resultTitle->text = TableNameMethods::GetLocalizedString(passed ? passText : failText);
    resultFlag->color = engine::vec4(1, 1, 1, passed ? 1 : 25 / 255.f);
    resultFlag->showsColors = passed;
}

engine::Task<> ResultFlagTween::Move(float from, float to, engine::Ref<engine::Node> start,
                                     engine::Ref<engine::Node> end) {
    co_await engine::Animate(
        *this, fillInOutDuration,
        [=, this](float part) {
            resultFlag->fillAmount = resultFlagCanvasGroup->alpha = glm::mix(from, to, part);
            resultFlag->GetNode().position.x = glm::mix(start->position.x, end->position.x, part);
        },
        engine::Easing::InOutQuad);
}
engine::Task<> ResultFlagTween::PlayAnimation() {
    resultFlag->fillMethod = engine::FillMethod::Horizontal;
    resultFlag->fillOrigin = 0;
    co_await Move(0, 1, flagStartPoint, flagMidPoint);
    resultFlag->fillOrigin = 1;
    co_await engine::Seconds(gapTimeBetweenInOut);
    co_await Move(1, 0, flagMidPoint, flagEndPoint);
}

// ---- the page

void ChapterSummaryOverlayView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, resultFlag, flagTweenDelay, bookTitle, chapterNumber, goalsItemTemplate, goalsContainer);
}

void ChapterSummaryOverlayView::ShowGoals() {
    const GameplayConfig& config = endGameInfo_->gameplayConfig;
    std::vector<engine::Ref<engine::Node>> blocks;
    for (auto& goal : config.chapterInfo->goalConfigs) {
        auto& block = engine::Instantiate(*goalsItemTemplate, *goalsContainer);
        block.InitGoalState(*goal, *endGameInfo_, config.GetBeatmapInfo(0));
        blocks.push_back(block.GetNode());
    }
    for (auto* arrival : entryAnimator->StepsOf<engine::ArriveStep>("goals")) arrival->targets = blocks;
    entryAnimator->Initialize();
}

engine::Task<> ChapterSummaryOverlayView::Present(bool animate) {
    const GameplayConfig& config = endGameInfo_->gameplayConfig;
    bookTitle->text = TableNameMethods::GetLocalizedString(config.bookInfo->titleLocalizedKey);
    chapterNumber->text = config.chapterInfo->name;
    resultFlag->UpdateResultInfo(endGameInfo_->HasPassedAllGoals());
    ShowGoals();
    return PlayEntrySequence(animate);
}
engine::Task<> ChapterSummaryOverlayView::PlayEntrySequence(bool animate) {
    if (std::exchange(isPlayingAnimation_, true)) co_return;
    WaveFlag().Forget();
    co_await entryAnimator->Play({.animate = animate});  // what it tells comes last
    isPlayingAnimation_ = false;
}
// Faster than it came. While it still comes, it is gone at once.
engine::Task<> ChapterSummaryOverlayView::Dismiss(bool animate) {
    if (isPlayingAnimation_) co_return;
    co_await entryAnimator->Play({.animate = animate, .reversed = true, .durationMultiplier = .5f});
}
engine::Task<> ChapterSummaryOverlayView::WaveFlag() {
    co_await engine::Seconds(flagTweenDelay);
    co_await resultFlag->PlayAnimation();
}

bool ChapterSummaryOverlayView::OnControlButton(TopLevelControlPanel::ButtonKind kind) {
    if (kind != TopLevelControlPanel::ButtonKind::Confirm) return false;
    PopSelf().Forget();
    return true;
}
void ChapterSummaryOverlayView::OnUpdate() {
    if (IsActive() && Halix::KeyboardNavigation::WentDown(engine::Key::M))
        PlayEntrySequence(true).Forget();  // once more
}

}  // namespace Durazi
