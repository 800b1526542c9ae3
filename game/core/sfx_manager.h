// The sounds and haptic ticks of the interface: one of each for every event, so that the same event always feels the
// same.
#pragma once
#include "engine/sound/sound_source.h"
#include "game/core/singleton.h"

namespace Durazi {

class SfxManager final : public Singleton<SfxManager> {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Ref<engine::SoundSource> audioSource;  // plays all clips, also over each other
    engine::Ref<engine::SoundSource> detectAmbientContinuousSfx, summaryScoreCountingContinuousSfx,
        purchaseStarSpinContinuousSfx;

    // A slot that is left empty takes the file of its name from sounds/interface.
    engine::Asset<engine::Clip> introStart, generalBack, generalClick, generalClickWeak, generalDecrease,
        generalIncrease, generalScroll, generalSwitch, generalClose, generalWarning, generalLocked, generalConfirmation,
        generalPresent, gamePlay, gameExit, gameRetry, gameResume, gamePause, detectReady, detectOk, summaryGradeS,
        summaryGradeAB, summaryGradeCDF, starSpawn, starReach, starIncrease, allPerfect, tooltipShow, rewardBoxClick,
        rewardBoxEnter, rewardBoxLightUp, rewardBoxShardMove, rewardBuildUp, rewardExplode, rewardOctaClick,
        rewardOctaEnter, rewardOctaTwist, rewardReward, rewardShardEnter, rewardShardMove, rewardRewardMulti,
        rewardCardFlick, experienceFlyStart, experienceFlyReach, purchaseStarRise, purchaseStarClick;

    void PlayAudioClip(const engine::Asset<engine::Clip>& clip) { audioSource->PlayOnce(clip); }
    void PlayIntroStart() { PlayAudioClip(introStart); }
    void PlayGeneralBack() { PlayAudioClip(generalBack); }
    void PlayGeneralClick() { PlayAudioClip(generalClick); }
    void PlayGeneralClickWeak() { PlayAudioClip(generalClickWeak); }
    void PlayGeneralDecrease() { PlayAudioClip(generalDecrease); }
    void PlayGeneralIncrease() { PlayAudioClip(generalIncrease); }
    void PlayGeneralScroll() { PlayAudioClip(generalScroll); }
    void PlayGeneralSwitch() { PlayAudioClip(generalSwitch); }
    void PlayGeneralClose() { PlayAudioClip(generalClose); }
    void PlayGeneralWarning() { PlayAudioClip(generalWarning); }
    void PlayGeneralLocked() { PlayAudioClip(generalLocked); }
    void PlayGeneralConfirmation() { PlayAudioClip(generalConfirmation); }
    void PlayGeneralPresent() { PlayAudioClip(generalPresent); }
    void PlayGamePlay() { PlayAudioClip(gamePlay); }
    void PlayGameExit() { PlayAudioClip(gameExit); }
    void PlayGameRetry() { PlayAudioClip(gameRetry); }
    void PlayGameResume() { PlayAudioClip(gameResume); }
    void PlayGamePause() { PlayAudioClip(gamePause); }
    void PlayDetectReady() { PlayAudioClip(detectReady); }
    void PlayDetectOk() { PlayAudioClip(detectOk); }
    void PlaySummaryGradeS() { PlayAudioClip(summaryGradeS); }
    void PlaySummaryGradeAB() { PlayAudioClip(summaryGradeAB); }
    void PlaySummaryGradeCDF() { PlayAudioClip(summaryGradeCDF); }
    void PlayStarSpawn() { PlayAudioClip(starSpawn); }
    void PlayStarReach() { PlayAudioClip(starReach); }
    void PlayStarIncrease() { PlayAudioClip(starIncrease); }
    void PlayAllPerfect() { PlayAudioClip(allPerfect); }
    void PlayTooltipShow() { PlayAudioClip(tooltipShow); }
    void PlayRewardBoxClick() { PlayAudioClip(rewardBoxClick); }
    void PlayRewardBoxEnter() { PlayAudioClip(rewardBoxEnter); }
    void PlayRewardBoxLightUp() { PlayAudioClip(rewardBoxLightUp); }
    void PlayRewardBoxShardMove() { PlayAudioClip(rewardBoxShardMove); }
    void PlayRewardBuildUp() { buildUp_ = audioSource->PlayOnce(rewardBuildUp); }
    void PlayRewardExplode();  // ends the build-up
    void PlayRewardOctaClick() { PlayAudioClip(rewardOctaClick); }
    void PlayRewardOctaEnter() { PlayAudioClip(rewardOctaEnter); }
    void PlayRewardOctaTwist() { PlayAudioClip(rewardOctaTwist); }
    void PlayRewardReward() { PlayAudioClip(rewardReward); }
    void PlayRewardShardEnter() { PlayAudioClip(rewardShardEnter); }
    void PlayRewardShardMove() { PlayAudioClip(rewardShardMove); }
    void PlayRewardRewardMulti() { PlayAudioClip(rewardRewardMulti); }
    void PlayRewardCardFlick() { PlayAudioClip(rewardCardFlick); }
    void PlayExperienceFlyStart() { PlayAudioClip(experienceFlyStart); }
    void PlayExperienceFlyReach() { PlayAudioClip(experienceFlyReach); }
    void PlayPurchaseStarRise() { PlayAudioClip(purchaseStarRise); }
    void PlayPurchaseStarClick() { PlayAudioClip(purchaseStarClick); }

    void PlayDetectAmbient() { detectAmbientContinuousSfx->Play(); }
    void StopDetectAmbient() { detectAmbientContinuousSfx->Stop(); }
    void PlayPurchaseStarSpin() { purchaseStarSpinContinuousSfx->Play(); }
    void StopPurchaseStarSpin() { purchaseStarSpinContinuousSfx->Stop(); }
    void PlaySummaryScoreCounting();
    void StopSummaryScoreCounting();
    engine::Task<> PlaySummaryScoreCounting(float duration);  // seconds; while it sounds already, ends at once
    bool IsPlayingSummaryScoreCounting = false;

private:
    engine::Sound::VoiceId buildUp_;
};

// Plays the sounds of rewards and celebrations for timelines and feedback sequences, which call operations by name.
class SfxHelper : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void PlayRewardBoxClick() { SfxManager::Instance()->PlayRewardBoxClick(); }
    void PlayRewardBoxEnter() { SfxManager::Instance()->PlayRewardBoxEnter(); }
    void PlayRewardBoxLightUp() { SfxManager::Instance()->PlayRewardBoxLightUp(); }
    void PlayRewardBoxShardMove() { SfxManager::Instance()->PlayRewardBoxShardMove(); }
    void PlayRewardBuildUp() { SfxManager::Instance()->PlayRewardBuildUp(); }
    void PlayRewardExplode() { SfxManager::Instance()->PlayRewardExplode(); }
    void PlayRewardOctaClick() { SfxManager::Instance()->PlayRewardOctaClick(); }
    void PlayRewardOctaEnter() { SfxManager::Instance()->PlayRewardOctaEnter(); }
    void PlayRewardOctaTwist() { SfxManager::Instance()->PlayRewardOctaTwist(); }
    void PlayRewardReward() { SfxManager::Instance()->PlayRewardReward(); }
    void PlayRewardShardEnter() { SfxManager::Instance()->PlayRewardShardEnter(); }
    void PlayRewardShardMove() { SfxManager::Instance()->PlayRewardShardMove(); }
    void PlayRewardRewardMulti() { SfxManager::Instance()->PlayRewardRewardMulti(); }
    void PlayRewardCardFlick() { SfxManager::Instance()->PlayRewardCardFlick(); }
    void PlayExperienceFlyStart() { SfxManager::Instance()->PlayExperienceFlyStart(); }
    void PlayExperienceFlyReach() { SfxManager::Instance()->PlayExperienceFlyReach(); }
    void PlayPurchaseStarRise() { SfxManager::Instance()->PlayPurchaseStarRise(); }
    void PlayPurchaseStarClick() { SfxManager::Instance()->PlayPurchaseStarClick(); }
    void PlayPurchaseStarSpin() { SfxManager::Instance()->PlayPurchaseStarSpin(); }
    void StopPurchaseStarSpin() { SfxManager::Instance()->StopPurchaseStarSpin(); }
};

}  // namespace Durazi
