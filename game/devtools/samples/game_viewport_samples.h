// How a page can frame its players and tell them where to stand, in three ways.
#pragma once
#include "game/bodypose/body_pose_detection_manager.h"
#include "game/tracking/framing/game_viewport.h"

namespace engine {
class Text;
}

namespace Lumora {

// The framing outlives scenes: each sample leaves it as it was found.
class GameViewportSample : public engine::Component {
public:
    void OnDestroy() override;

protected:
    static GameViewportController& Framing() { return CvDetectionManager::GetGameViewportController(); }
};

// Shows half of the body, and says to each player what is wrong. samples/framing
class GameViewportAutoConfig final : public GameViewportSample {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;
    int numPlayers = 1;
    engine::Ref<engine::Text> instructionText;

private:
    void Instruct(const GameViewportController::Violations& violations);
    std::optional<double> lastObservedViolationTime_;  // seconds
};

// The players first stand in the middle; then a gesture of all of them freezes the framing. samples/calibration
class GameViewportCalibrationManager final : public GameViewportSample {
public:
    enum class CalibrationType { RaiseHand, PutHandsTogether };
    void Fields(engine::FieldList&) override;
    void OnStart() override;

    int numPlayers = 1;
    engine::Ref<BodyPoseDetectionManager> bodyPoseDetectionManager;
    engine::Ref<engine::Text> instructionText;
    CalibrationType calibrationType = CalibrationType::RaiseHand;
    bool requireMiddleOfFrame = true;  // of the first player
    float middleRange = 0.3f;          // how much of the frame's width counts as its middle
    float middleDuration = 1;          // seconds there until the gesture is asked for

private:
    void HandleDetection(const BodyPoseDetection& detection);
    bool StandsInTheMiddle(const BodyPoseDetection& detection) const;
    bool MakesGesture(const BodyPose& pose) const;
    void AskForTheMiddle();
    void AskForGesture();
    void TellMargins(const GameViewportController::Violations& violations);
    double timeOfLastMiddleViolation_ = 0;  // milliseconds
};

// Every operation of the framing on a key of its own. samples/framing_keys
class GameViewportExampleSceneManager final : public GameViewportSample {
public:
    enum class GvpExample { None, HalfBody, FullBody, DrawRectangles, MinimumSpacing };
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;
    GvpExample exampleMode = GvpExample::None;
};

}  // namespace Lumora
