// The last step before a song: each player bursts two practice notes, one for each hand, as the mode wants it.
#pragma once
#include "engine/objects/scene.h"

namespace Lumora {
class BodyPoseDetectionManager;
class DirectionalMotionDetector;
}  // namespace Lumora

namespace Durazi {

class GameEffectController;
class TargetEffectPlayer;
class ToggleStateCore;

// One player's step.
class ActionSetupController : public engine::Component {
public:
    std::vector<engine::Ref<TargetEffectPlayer>> effectPlayers;
    std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> directionalMotionDetectors;
    engine::Event<> SetupSucceed;

    void Initialize(int playerIndex, engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                    engine::Ref<GameEffectController> effectController);
    virtual void StartRunning() { isRunning_ = true; }
    virtual void StopRunning() { isRunning_ = false; }
    virtual void AnnounceSetupSucceed();
    bool Finished() const { return isFinished_; }  // once it has succeeded, for ever

    void Fields(engine::FieldList&) override;

protected:
    bool isRunning_ = false;

private:
    bool isFinished_ = false;
};

// Two notes that burst as soon as their toggle states are full.
class PracticeNotesController : public ActionSetupController {
public:
    struct PracticeNote {
        engine::Ref<ToggleStateCore> state;
        engine::Ref<engine::Node> note;
        engine::Ref<TargetEffectPlayer> effectPlayer;
        bool hasExploded = false;
    };
    void StartRunning() override;
    void StopRunning() override;
    void AnnounceSetupSucceed() override;
    void OnUpdate() override;

protected:
    virtual void PlayBurst(const PracticeNote& note) = 0;
    PracticeNote left_, right_;

private:
    void ShowNotes(bool areShown);
    void ExplodeIfHit(PracticeNote& note);
    bool isSetupDone_ = false;
};

class CatchActionSetupController final : public PracticeNotesController {
public:
    void Fields(engine::FieldList&) override;

private:
    void PlayBurst(const PracticeNote& note) override;
};

class SlashActionSetupController final : public PracticeNotesController {
public:
    void Fields(engine::FieldList&) override;

private:
    void PlayBurst(const PracticeNote& note) override;
};

// Tells when all players have done their step.
class ActionSetupManager final : public engine::Component {
public:
    engine::Event<> SetupSucceed;
    void AddController(ActionSetupController& controller);
    void StartRunning();
    void StopRunning();

private:
    std::vector<engine::Ref<ActionSetupController>> actionSetupControllers_;
};

}  // namespace Durazi
