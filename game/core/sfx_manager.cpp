#include "game/core/sfx_manager.h"

template struct engine::Registered<Durazi::SfxManager>;
template struct engine::Registered<Durazi::SfxHelper>;

namespace Durazi {

using namespace engine;

void SfxManager::Fields(FieldList& f) {
    FIELDS(f, audioSource, detectAmbientContinuousSfx, summaryScoreCountingContinuousSfx,
           purchaseStarSpinContinuousSfx);
    FIELDS(f, Optional(introStart), Optional(generalBack), Optional(generalClick), Optional(generalClickWeak),
           Optional(generalDecrease), Optional(generalIncrease), Optional(generalScroll), Optional(generalSwitch),
           Optional(generalClose), Optional(generalWarning), Optional(generalLocked), Optional(generalConfirmation),
           Optional(generalPresent), Optional(gamePlay), Optional(gameExit), Optional(gameRetry), Optional(gameResume),
           Optional(gamePause), Optional(detectReady), Optional(detectOk), Optional(summaryGradeS),
           Optional(summaryGradeAB), Optional(summaryGradeCDF), Optional(starSpawn), Optional(starReach),
           Optional(starIncrease), Optional(allPerfect), Optional(tooltipShow), Optional(rewardBoxClick),
           Optional(rewardBoxEnter), Optional(rewardBoxLightUp), Optional(rewardBoxShardMove), Optional(rewardBuildUp),
           Optional(rewardExplode), Optional(rewardOctaClick), Optional(rewardOctaEnter), Optional(rewardOctaTwist),
           Optional(rewardReward), Optional(rewardShardEnter), Optional(rewardShardMove), Optional(rewardRewardMulti),
           Optional(rewardCardFlick), Optional(experienceFlyStart), Optional(experienceFlyReach),
           Optional(purchaseStarRise), Optional(purchaseStarClick));
}

void SfxManager::OnCreate() {
    Singleton::OnCreate();
    int missing = 0;
    auto fill = [&](Asset<Clip>& clip, std::string_view slot) {
        if (clip) return;
        std::string file = "sounds/interface/" + std::string(slot);
        if (Content().Has(file))
            clip = Content().Load<Clip>(file);
        else
            ++missing;
    };
    for (auto& field : type->Fields().all) {
        void* member = field.In(static_cast<Object*>(this));
        if (field.kind == &kind<Asset<Clip>>) fill(*static_cast<Asset<Clip>*>(member), field.name);
        if (field.kind == &kind<Ref<SoundSource>> && field.name != "audioSource")
            if (auto& source = *static_cast<Ref<SoundSource>*>(member)) fill(source->clip, field.name);
    }
    if (missing) LogWarning("SfxManager: {0} sounds are missing; the build's target songs makes them", missing);
}

// A small box, or a player in a hurry, leaves the build-up less time than it is long.
void SfxManager::PlayRewardExplode() {
    Sounds().Stop(buildUp_);
    PlayAudioClip(rewardExplode);
}

void SfxManager::PlaySummaryScoreCounting() {
    summaryScoreCountingContinuousSfx->Play();
    IsPlayingSummaryScoreCounting = true;
}
void SfxManager::StopSummaryScoreCounting() {
    summaryScoreCountingContinuousSfx->Stop();
    IsPlayingSummaryScoreCounting = false;
}
Task<> SfxManager::PlaySummaryScoreCounting(float duration) {
    if (IsPlayingSummaryScoreCounting) co_return;
    PlaySummaryScoreCounting();
    co_await Seconds(duration);
    StopSummaryScoreCounting();
}

void SfxHelper::Fields(FieldList& f) {
#define SOUND(name) Operation(#name, &SfxHelper::name)
    f.SOUND(PlayRewardBoxClick)
        .SOUND(PlayRewardBoxEnter)
        .SOUND(PlayRewardBoxLightUp)
        .SOUND(PlayRewardBoxShardMove)
        .SOUND(PlayRewardBuildUp)
        .SOUND(PlayRewardExplode)
        .SOUND(PlayRewardOctaClick)
        .SOUND(PlayRewardOctaEnter)
        .SOUND(PlayRewardOctaTwist)
        .SOUND(PlayRewardReward)
        .SOUND(PlayRewardShardEnter)
        .SOUND(PlayRewardShardMove)
        .SOUND(PlayRewardRewardMulti)
        .SOUND(PlayRewardCardFlick)
        .SOUND(PlayExperienceFlyStart)
        .SOUND(PlayExperienceFlyReach)
        .SOUND(PlayPurchaseStarRise)
        .SOUND(PlayPurchaseStarClick)
        .SOUND(PlayPurchaseStarSpin)
        .SOUND(StopPurchaseStarSpin);
#undef SOUND
}

}  // namespace Durazi
