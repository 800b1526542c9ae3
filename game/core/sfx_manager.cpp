#include "game/core/sfx_manager.h"

#include <numbers>
#include <numeric>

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

// Two notes that fade away, of a chord in which all slots agree; which ones depends on the name.
static Asset<Clip> MakeTone(std::string_view name) {
    constexpr float scale[] = {440, 495, 554.37f, 659.26f, 739.99f, 880, 990, 1108.73f};  // Hz
    constexpr int noteLength = Clip::rate / 14;
    auto clip = std::make_shared<Clip>();
    clip->name = name;
    size_t number = std::accumulate(name.begin(), name.end(), size_t(0));
    for (size_t note : {number, number / 3}) {
        for (int i = 0; i < noteLength; ++i) {
            float time = float(i) / Clip::rate, fade = std::exp(-time * 40) * std::min(1.f, float(i) / 100);
            auto sample = int16_t(9000 * fade * std::sin(2 * std::numbers::pi_v<float> * scale[note % 8] * time));
            clip->samples.insert(clip->samples.end(), {sample, sample});
        }
    }
    return clip;
}

void SfxManager::OnCreate() {
    Singleton::OnCreate();
    for (auto& field : type->Fields().all) {
        if (field.kind != &kind<Asset<Clip>>) continue;
        auto& clip = *static_cast<Asset<Clip>*>(field.In(static_cast<Object*>(this)));
        if (!clip) clip = MakeTone(field.name);
    }
    for (auto [source, name] : {std::pair(detectAmbientContinuousSfx, "detectAmbient"),
                                {summaryScoreCountingContinuousSfx, "summaryScoreCounting"},
                                {purchaseStarSpinContinuousSfx, "purchaseStarSpin"}})
        if (source && !source->clip) source->clip = MakeTone(name);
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
