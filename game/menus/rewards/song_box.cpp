/*
 * Moves a song box through its stages and counts the shards that reach it. SongBoxAnimator places
 * the box in Initialize, takes bar and song in Prepare, then runs Present and either Open or Idle.
 * Each Increment goes to the bar, which holds the count, and the ratio it returns sets the fill of
 * the box, so the two agree. The stages are timed by fixed delays, not by the end of a clip, so
 * the constants have to match the clips.
 */
#include "game/menus/rewards/song_box.h"

#include <glm/common.hpp>

#include "engine/animation/animator.h"
#include "engine/animation/feedback.h"
#include "engine/ui/canvas.h"
#include "engine/ui/fillable.h"
#include "engine/ui/text.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/sfx_manager.h"
#include "game/menus/rewards/reward_stage.h"
#include "game/menus/songs/song_cover.h"
#include "game/playerdata/localization.h"

template struct engine::Registered<Durazi::SongBoxConfig>;
template struct engine::Registered<Durazi::SongBoxProgressBar>;
template struct engine::Registered<Durazi::SongBoxAnimator>;

namespace Durazi {

using engine::Seconds;

void SongBoxConfig::Fields(engine::FieldList& f) {
    FIELDS(f, animator, fillPattern, particlesRoot);
}

// ---- the bar

void SongBoxProgressBar::Fields(engine::FieldList& f) {
    FIELDS(f, entryAnimator, difficultyNameSelector, progressLabel, previewFillBar, currFillBar, colorConfig,
           previewAlpha);
}
float SongBoxProgressBar::RatioOf(int progress) const {
    // 3 of 4 gives .75. Beyond the requirement it stays 1, and a requirement of 0 or less counts
    // as full, which also avoids a division by zero.
    return requirement_ > 0 ? glm::clamp(float(progress) / float(requirement_), 0.f, 1.f) : 1;
}
void SongBoxProgressBar::Initialize(BeatmapDifficulty shardType, int currProgress, int numShards,
                                    int inputRequirement) {
    progress_ = currProgress;
    requirement_ = inputRequirement;
    difficultyNameSelector->SetValue(shardType);
    currFillBar->color = colorConfig->GetColor(shardType);
    previewFillBar->color = engine::WithAlpha(currFillBar->color, previewAlpha);
    // The bars get their length from the right anchor: at 3 of 10 with 2 more shards, the current
    // bar ends at .3 and the preview at .5. RatioOf needs requirement_ to be set by now.
    previewFillBar->GetNode().anchorMax = {RatioOf(currProgress + numShards), 1};
    ShowProgress();
}
void SongBoxProgressBar::ShowProgress() {
    progressLabel->text = engine::Format("{0}/{1}", progress_, requirement_);
    currFillBar->GetNode().anchorMax = {FillRatio(), 1};
}
float SongBoxProgressBar::Increment() {
    ++progress_;
    ShowProgress();
    return FillRatio();
}
void SongBoxProgressBar::ResetPreview() {
    previewFillBar->GetNode().anchorMax = engine::vec2(0);
}
engine::Task<> SongBoxProgressBar::Present() {
    return entryAnimator->Play();
}
engine::Task<> SongBoxProgressBar::Dismiss() {
    return entryAnimator->Play({.reversed = true});
}

// ---- the box

void SongBoxAnimator::Fields(engine::FieldList& f) {
    FIELDS(f, songBoxContainer, musicInfoJacketContainer, musicInfoJacketCanvas, musicInfoJacket, dismissAnimator,
           arrivalCamera, openingCamera, jacketEntry, incrementEffectTemplate);
}
void SongBoxAnimator::Initialize(const SongBoxConfig& songBoxTemplate) {
    songBox_ = PlaceOnStage(songBoxTemplate, *songBoxContainer);
    // Stays hidden until Present.
    songBox_->GetNode().SetActive(false);
}
void SongBoxAnimator::Prepare(engine::Ref<SongBoxProgressBar> songBoxProgressBar,
                              const engine::Asset<MusicInfo>& musicInfo) {
    songBoxProgressBar_ = songBoxProgressBar;
    // Without a bar the fill is left as it is; without a song, so is the cover.
    if (songBoxProgressBar) SetFillAmount(songBoxProgressBar->FillRatio());
    if (musicInfo) musicInfoJacket->SetMusicInfo(musicInfo);
}
void SongBoxAnimator::SetFillAmount(float amount) {
    songBox_->fillPattern->fillAmount = amount;
}

engine::Task<> SongBoxAnimator::Present() {
    songBox_->GetNode().SetActive(true);
    songBox_->animator->SetTrigger(songBoxFlyInState);
    arrivalCamera->Play().Forget();
    co_await Seconds(songBoxOpenDelayMs / 1000.);
}
engine::Task<> SongBoxAnimator::Open() {
    if (songBoxProgressBar_) songBoxProgressBar_->Dismiss().Forget();
    songBox_->animator->SetTrigger(songBoxOpenState);
    openingCamera->Play().Forget();
    co_await Seconds(musicInfoJacketDelayMs / 1000.);
    SfxManager::Instance()->PlayRewardReward();
    musicInfoJacketContainer->SetActive(true);
    jacketEntry->Play().Forget();
    // The song appears 5.35 s after the start and the box goes 2.1 s later, so the whole takes
    // 7.45 s.
    co_await Seconds(songBoxOpenExtraDurationMs / 1000.);
    songBox_->GetNode().SetActive(false);
}
engine::Task<> SongBoxAnimator::Idle() {
    songBox_->animator->SetTrigger(songBoxIdleState);
    co_return;
}

void SongBoxAnimator::Increment() {
    if (!songBoxProgressBar_) return;
    // Only the first shard gets this sound, effect and shake: exchange returns the old flag while
    // setting it, and nothing clears it again.
    if (!std::exchange(hasIncrementedBefore_, true)) {
        SfxManager::Instance()->PlayRewardBoxShardMove();
        PlaceOnStage(*incrementEffectTemplate, *songBox_->particlesRoot);
        songBox_->animator->SetTrigger(songBoxShakeState);
    }
    const float ratio = songBoxProgressBar_->Increment();
    SetFillAmount(ratio);
    // The ratio is tested first, so that the flag isn't spent early: with a requirement of 4, the
    // third shard gives .75 and leaves it, the fourth gives 1 and plays the sound.
    if (ratio >= .9999f && !std::exchange(hasFilledUpBefore_, true)) SfxManager::Instance()->PlayRewardBoxLightUp();
}

// ---- the cover

SongBoxAnimator::WorldCoords SongBoxAnimator::GetMusicInfoWorldCoords() const {
    const engine::Node& cover = musicInfoJacket->RectTransform();
    const engine::Rect area = cover.Area();
    // A point takes the node's translation along, a size must not: with a scale of 2 and a shift
    // of 10, x = 3 becomes 16 as a point and 6 as a size.
    const auto toWorld = [place = cover.ToWorld()](engine::vec2 of, float isPoint) {
        return engine::vec3(place * engine::vec4(of, 0, isPoint));
    };
    return {toWorld(area.Center(), 1), toWorld(area.Size(), 0)};
}
void SongBoxAnimator::SetMusicInfoJacketVisibility(bool visible) {
    // Only the canvas is switched, so the active state that Open gave the container is kept.
    musicInfoJacketCanvas->SetEnabled(visible);
}
engine::Task<> SongBoxAnimator::DismissMusicInfoJacket() {
    return dismissAnimator->Play();
}

}  // namespace Durazi
