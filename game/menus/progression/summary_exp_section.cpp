#include "game/menus/progression/summary_exp_section.h"

#include "engine/animation/feedback.h"
#include "engine/animation/tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/sfx_manager.h"
#include "game/menus/progression/number_counter.h"

template struct engine::Registered<Durazi::SummaryExpSection>;

namespace Durazi {

// Where the fill ends when so much of a level is reached.
static float FillPosition(int reached, int gap, bool isNextLevel = false) {
    constexpr float padding = SummaryExpSection::filledLineAnchorRatioPadding;
    const float part = gap > 0 ? float(reached) / float(gap) : 0;
    return float(isNextLevel) + padding + (1 - 2 * padding) * part;
}

void SummaryExpSection::Fields(engine::FieldList& f) {
    FIELDS(f, expPageEntryPageAnimation, levelUpAnimation, exerciseExpCounter, skillExpCounter, totalExpCounter,
           currentExpCounter, nextLevelExpValue, currentLevelValue, nextLevelValue, filledLineTransform,
           focusRegionRectTransform, curLevelBadge, nextLevelBadge, expMultiplierSection, expMultiplierText);
    f.Operation("PlayExpLevelUpSFX", &SummaryExpSection::PlayExpLevelUpSFX);
    f.Operation("ShowReachedLevel", &SummaryExpSection::ShowReachedLevel);
}

void SummaryExpSection::Initialize(const GameExpChangeInfo& expChangeInfo) {
    expChangeInfo_ = expChangeInfo;
    const auto& change = expChangeInfo_;
    for (auto& counter : {exerciseExpCounter, skillExpCounter, totalExpCounter}) {
        counter->SetInitialValue(0);
        counter->OnAnimationPlay.Add(*this, [this] { PlayExpCountingSFX(); });
    }
    const int gap = change.CurrentLevelAndNextLevelExpGap();
    currentExpCounter->SetInitialValue(float(change.CurrentExpFromCurrentLevel()));
    nextLevelExpValue->text = engine::Format("/{0}", gap);
    ShowLevels(change.currentLevel);
    filledLineTransform->anchorMax.x =
        FillPosition(change.CurrentExpFromCurrentLevel(), gap, change.IsLastLevelAlready());
    if (change.IsLastLevelAlready()) {
        focusRegionRectTransform->pivot = {1, 0.5f};
        nextLevelValue->text = currentLevelValue->text;
    }
    expMultiplierSection->SetActive(change.expMultiplier > 1);
    expMultiplierText->text = engine::Format("x{0}", change.expMultiplier);
}

void SummaryExpSection::ShowLevels(int level) {
    const auto& rewards = GameConfigsManager::Instance()->rewardConfig;
    currentLevelValue->text = std::to_string(level);
    nextLevelValue->text = std::to_string(level + 1);
    if (!rewards) return;
    curLevelBadge->sprite = rewards->expPath.ResolveBadge(level);
    nextLevelBadge->sprite = rewards->expPath.ResolveMiniBadge(level + 1);
}
void SummaryExpSection::ShowReachedLevel() {
    ShowLevels(expChangeInfo_.currentLevel + 1);
}

engine::Task<> SummaryExpSection::PlayInitializationAnimation() {
    return expPageEntryPageAnimation->Play({.animate = false, .reversed = true});
}

engine::Task<> SummaryExpSection::PlayExpEntryAnimationIfNeeded() {
    if (hasPlayedEntryAnimation_) co_return;
    exerciseExpCounter->PlayAnimation(float(expChangeInfo_.addedExerciseExp));
    skillExpCounter->PlayAnimation(float(expChangeInfo_.addedSkillExp));
    totalExpCounter->PlayAnimation(float(expChangeInfo_.AddedTotalExp()));
    PlayCurrentExpAnimation().Forget();
    std::vector<engine::Task<>> animations{PlayFilledLineAnimation(0.3f, 1), expPageEntryPageAnimation->Play()};
    if (expChangeInfo_.IsLevelingUp()) animations.push_back(levelUpAnimation->Play());
    co_await engine::WhenAll(std::move(animations));
    hasPlayedEntryAnimation_ = true;
}

engine::Task<> SummaryExpSection::PlayCurrentExpAnimation() {
    const auto& change = expChangeInfo_;
    if (!change.IsLevelingUp()) {
        co_await currentExpCounter->PlayAnimationAsync(float(change.FinalExpFromCurrentLevel()),
                                                       currentExpAnimationDuration);
        co_return;
    }
    const float untilLevel = float(change.nextLevelExp - change.currentExp) / float(change.AddedTotalExp());
    co_await currentExpCounter->PlayAnimationAsync(float(change.CurrentLevelAndNextLevelExpGap()), untilLevel);
    if (change.IsGoingToLastLevel()) co_return;
    nextLevelExpValue->text = engine::Format("/{0}", change.NextLevelAndNextNextLevelExpGap());
    currentExpCounter->SetInitialValue(0);
    co_await currentExpCounter->PlayAnimationAsync(float(change.FinalExpFromNextLevel()),
                                                   currentExpAnimationDuration - untilLevel);
}

engine::Task<> SummaryExpSection::PlayFilledLineAnimation(float delay, float duration) {
    const auto& change = expChangeInfo_;
    if (change.IsLastLevelAlready()) co_return;
    const int total = change.currentExp + change.AddedTotalExp();
    const float end = total < change.nextLevelExp
                          ? FillPosition(total - change.currentLevelExp, change.CurrentLevelAndNextLevelExpGap())
                          : FillPosition(total - change.nextLevelExp, change.NextLevelAndNextNextLevelExpGap(), true);
    co_await engine::TweenTo(*filledLineTransform, filledLineTransform->anchorMax.x, end, duration,
                             engine::Easing::InOutCubic, delay);
}

void SummaryExpSection::PlayExpCountingSFX() {
    SfxManager::Instance()->PlaySummaryScoreCounting(expCountingDuration).Forget();
}
void SummaryExpSection::PlayExpLevelUpSFX() {
    SfxManager::Instance()->PlayStarReach();
    SfxManager::Instance()->PlayAllPerfect();
}

}  // namespace Durazi
