#include "game/gameplay/note_effects.h"

#include <stdexcept>

#include "engine/animation/animator.h"
#include "engine/animation/feedback.h"
#include "engine/base/log.h"
#include "engine/graphics/particles.h"
#include "game/gameplay/note.h"

template struct engine::Registered<Durazi::TargetEffectPlayer>;
template struct engine::Registered<Durazi::SingleEffectPlayer>;

namespace Durazi {

void EffectDefinition::Fields(engine::FieldList& f) {
    FIELDS(f, enabled, conditionType, Optional(particleSystem), Optional(animator), animatorTriggerName,
           animatorStopTriggerName, Optional(feedbacks), Optional(transformForModification), soundEffectType,
           continuousSoundEffectType, screenEffect);
}

int EffectDefinition::ApplyFactorToParticleBurstCount(int count, float factor) {
    return count == 0 ? 0 : std::max(1, int(float(count) * factor));
}
void EffectDefinition::ReduceParticleIfNeeded(float share) {
    if (std::exchange(isParticleReduced_, true)) return;
    for (auto& burst : particleSystem->bursts)
        for (int* count : {&burst.minCount, &burst.maxCount}) *count = ApplyFactorToParticleBurstCount(*count, share);
}

void EffectDefinition::Play(engine::Ref<GameEffectController> gameEffectController, const engine::Node* noteTransform) {
    if (!enabled) return;
    if (transformForModification && noteTransform)
        transformForModification->SetWorldPosition(noteTransform->WorldPosition());
    if (animator && animator->IsActiveAndEnabled()) animator->SetTrigger(animatorTriggerName);
    if (particleSystem) {
        if (gameEffectController) ReduceParticleIfNeeded(gameEffectController->ParticleShare());
        particleSystem->Play();
    }
    if (NeedsController(gameEffectController)) {
        gameEffectController->PlaySoundEffect(soundEffectType);
        gameEffectController->PlayScreenEffect(screenEffect);
        gameEffectController->PlayContinuousSoundEffect(continuousSoundEffectType);
    }
    if (feedbacks) feedbacks->Play().Forget();
}
void EffectDefinition::Stop(engine::Ref<GameEffectController> gameEffectController) {
    if (!enabled) return;
    if (animator && animator->IsActiveAndEnabled()) animator->SetTrigger(animatorStopTriggerName);
    if (particleSystem) particleSystem->Stop();
    if (NeedsController(gameEffectController))
        gameEffectController->StopContinuousSoundEffect(continuousSoundEffectType);
    if (feedbacks) feedbacks->Stop();
}
bool EffectDefinition::NeedsController(const engine::Ref<GameEffectController>& gameEffectController) const {
    if (soundEffectType == SoundEffectType::None && continuousSoundEffectType == ContinuousSoundEffectType::None &&
        screenEffect == ScreenEffectPreset::None)
        return false;
    if (!gameEffectController) engine::LogWarning("GameEffectController is not set");
    return bool(gameEffectController);
}

void TargetEffectPlayer::Fields(engine::FieldList& f) {
    FIELDS(f, delegatePlayers, effects);
}

void TargetEffectPlayer::PlayEffect(EffectConditionType condition, const engine::Node* noteTransform) {
    for (auto& effect : effects)
        if (effect.conditionType == condition) effect.Play(gameEffectController_, noteTransform);
    for (auto& player : delegatePlayers) player->PlayEffect(condition, noteTransform);
}
void TargetEffectPlayer::StopEffect(EffectConditionType condition) {
    for (auto& effect : effects)
        if (effect.conditionType == condition) effect.Stop(gameEffectController_);
    for (auto& player : delegatePlayers) player->StopEffect(condition);
}
void TargetEffectPlayer::PlayOrStop(EffectConditionType condition, bool play) {
    play ? PlayEffect(condition) : StopEffect(condition);
}

void TargetEffectPlayer::PlayNoteEventEffect(NoteCore& note, const NoteEvent& noteEvent) {
    const engine::Node& center = note.ExplosionCenterTransform();
    switch (noteEvent.grade) {
        case NoteGrade::None:
            return PlayEffect(EffectConditionType::Miss, &center);
        case NoteGrade::Good:
        case NoteGrade::Perfect:
            PlayEffect(EffectConditionType::Hit, &center);
            GetNode().SetWorldPosition(center.WorldPosition());
            PlayDirectionalHit(noteEvent.item->HitDirection());
            return PlayEffect(
                noteEvent.grade == NoteGrade::Good ? EffectConditionType::Good : EffectConditionType::Perfect, &center);
    }
    throw std::out_of_range("grade");
}

void TargetEffectPlayer::PlayHitEffect(NoteHitDirection hitDirection) {
    PlayEffect(EffectConditionType::Hit);
    PlayDirectionalHit(hitDirection);
}
void TargetEffectPlayer::PlayDirectionalHit(NoteHitDirection hitDirection) {
    using enum NoteHitDirection;
    switch (hitDirection) {
        case Undefined:
        case Customized:
            return;
        case Up:
            return PlayEffect(EffectConditionType::HitUp);
        case Down:
            return PlayEffect(EffectConditionType::HitDown);
        case Left:
            return PlayEffect(EffectConditionType::HitLeft);
        case Right:
            return PlayEffect(EffectConditionType::HitRight);
        case UpLeft:
            return PlayEffect(EffectConditionType::HitUpLeft);
        case UpRight:
            return PlayEffect(EffectConditionType::HitUpRight);
        case DownLeft:
            return PlayEffect(EffectConditionType::HitDownLeft);
        case DownRight:
            return PlayEffect(EffectConditionType::HitDownRight);
    }
    throw std::out_of_range("noteHitDirection");
}

// The second note of a pair makes no sound of its own.
void TargetEffectPlayer::PlayPassBarEffect(bool earlyTriggerForAudio, PairNoteType pairNoteType) {
    switch (pairNoteType) {
        case PairNoteType::None:
            return PlayEffect(earlyTriggerForAudio ? EffectConditionType::PassBarEarlyTriggerForAudio
                                                   : EffectConditionType::PassBar);
        case PairNoteType::PairNoteFirst:
            return PlayEffect(EffectConditionType::PassBarEarlyTriggerForAudioForPairNote);
        case PairNoteType::PairNoteSecond:
            return;
    }
    throw std::out_of_range("pairNoteType");
}
void TargetEffectPlayer::PlayPassBarOnHitEffect() {
    PlayEffect(EffectConditionType::PassBarOnHit);
}
void TargetEffectPlayer::PlayLongNoteFinishEffect(NoteCore&) {
    PlayEffect(EffectConditionType::LongNoteFinish);
}
void TargetEffectPlayer::PlayHoldEffect() {
    PlayEffect(EffectConditionType::Hold);
}
void TargetEffectPlayer::StopHoldEffect(bool completed) {
    StopEffect(EffectConditionType::Hold);
    if (completed) PlayEffect(EffectConditionType::HoldCompleted);
}
void TargetEffectPlayer::PlayHoldInvalidatedEffect() {
    PlayEffect(EffectConditionType::HoldInvalidated);
}
void TargetEffectPlayer::PlayLifeTimeEffect() {
    PlayEffect(EffectConditionType::LifeTime);
}
void TargetEffectPlayer::StopLifeTimeEffect() {
    StopEffect(EffectConditionType::LifeTime);
}
void TargetEffectPlayer::PlayCrazyNoteUnitEffect() {
    PlayEffect(EffectConditionType::CrazyUnit);
}
void TargetEffectPlayer::PlayCrazyActivationChangeEffect(bool activated) {
    PlayOrStop(EffectConditionType::CrazyActivated, activated);
}
void TargetEffectPlayer::PlayCrazyActivationOnBarChangeEffect(bool activatedOnBar) {
    PlayOrStop(EffectConditionType::CrazyActivatedAndOnBar, activatedOnBar);
}

void SingleEffectPlayer::Fields(engine::FieldList& f) {
    FIELDS(f, effects);
}
void SingleEffectPlayer::Play(engine::Ref<GameEffectController> gameEffectController) {
    for (EffectDefinition& effect : effects) effect.Play(gameEffectController, nullptr);
}

}  // namespace Durazi
