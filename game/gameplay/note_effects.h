// What a note does besides moving: its events play the effects that designers tagged with them.
#pragma once
#include "game/content/beatmap/note_item.h"
#include "game/gameplay/game_effects.h"

namespace engine {
class Animator;
class FeedbackSequence;
class ParticleSystem;
}  // namespace engine

namespace Durazi {

class NoteCore;
struct NoteEvent;

enum class EffectConditionType {
    None,
    Hit,
    Perfect,
    Good,
    Miss,
    PassBar,
    PassBarOnHit,
    LongNoteFinish,
    Hold,
    HoldInvalidated,
    HoldCompleted,
    CrazyUnit,
    CrazyActivated,
    CrazyActivatedAndOnBar,
    HitUp,
    HitDown,
    HitRight,
    HitLeft,
    HitUpLeft,
    HitUpRight,
    HitDownLeft,
    HitDownRight,
    PassBarEarlyTriggerForAudio,
    LifeTime,
    PassBarEarlyTriggerForAudioForPairNote
};

struct EffectDefinition {
    bool enabled = true;
    EffectConditionType conditionType = EffectConditionType::None;
    engine::Ref<engine::ParticleSystem> particleSystem;
    engine::Ref<engine::Animator> animator;
    std::string animatorTriggerName, animatorStopTriggerName;
    engine::Ref<engine::FeedbackSequence> feedbacks;
    engine::Ref<engine::Node> transformForModification;  // goes to where the note is
    SoundEffectType soundEffectType = SoundEffectType::None;
    ContinuousSoundEffectType continuousSoundEffectType = ContinuousSoundEffectType::None;
    ScreenEffectPreset screenEffect = ScreenEffectPreset::None;

    void Play(engine::Ref<GameEffectController> gameEffectController, const engine::Node* noteTransform);
    void Stop(engine::Ref<GameEffectController> gameEffectController);
    void Fields(engine::FieldList&);

    // Players with slower machines see fewer particles, but always some.
    static int ApplyFactorToParticleBurstCount(int count, float factor);

private:
    void ReduceParticleIfNeeded(float share);
    bool NeedsController(const engine::Ref<GameEffectController>& gameEffectController) const;
    bool isParticleReduced_ = false;
};

// Of a spawner, or of a single note.
class TargetEffectPlayer final : public engine::Component {
public:
    std::vector<engine::Ref<TargetEffectPlayer>> delegatePlayers;  // play and stop whatever this one does
    std::vector<EffectDefinition> effects;

    void SetGameEffectController(engine::Ref<GameEffectController> controller) { gameEffectController_ = controller; }
    bool HasGameEffectController() const { return bool(gameEffectController_); }

    void PlayEffect(EffectConditionType condition, const engine::Node* noteTransform = nullptr);
    void StopEffect(EffectConditionType condition);

    void PlayNoteEventEffect(NoteCore& note, const NoteEvent& noteEvent);
    void PlayHitEffect(NoteHitDirection hitDirection);
    void PlayPassBarEffect(bool earlyTriggerForAudio, PairNoteType pairNoteType);
    void PlayPassBarOnHitEffect();
    void PlayLongNoteFinishEffect(NoteCore& note);
    void PlayHoldEffect();
    void StopHoldEffect(bool completed);
    void PlayHoldInvalidatedEffect();
    void PlayLifeTimeEffect();
    void StopLifeTimeEffect();
    void PlayCrazyNoteUnitEffect();
    void PlayCrazyActivationChangeEffect(bool activated);
    void PlayCrazyActivationOnBarChangeEffect(bool activatedOnBar);

    void Fields(engine::FieldList&) override;

private:
    void PlayOrStop(EffectConditionType condition, bool play);
    void PlayDirectionalHit(NoteHitDirection hitDirection);
    engine::Ref<GameEffectController> gameEffectController_;
};

// Plays all its effects at once, whatever they are tagged with.
class SingleEffectPlayer final : public engine::Component {
public:
    std::vector<EffectDefinition> effects;
    void Play(engine::Ref<GameEffectController> gameEffectController);
    void Fields(engine::FieldList&) override;
};

}  // namespace Durazi
