/*
 * Three samples that configure the one GameViewportController behind Framing() and show what it
 * reports. The first turns violations into instructions for the players, the second waits for a
 * gesture and then freezes the viewport, and the third picks an example and offers the operations
 * on keys. Violations arrive through a notification as one list per player, in the order of the
 * player indices. Handlers are added with the sample as their owner, and the same owner removes
 * them again.
 */
#include "game/devtools/samples/game_viewport_samples.h"

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "engine/ui/text.h"
#include "game/tracking/global_options.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::GameViewportAutoConfig>;
template struct engine::Registered<Lumora::GameViewportCalibrationManager>;
template struct engine::Registered<Lumora::GameViewportExampleSceneManager>;

namespace Lumora {

using Violation = GameViewportController::RequirementViolation;
using Violations = GameViewportController::Violations;

void GameViewportSample::OnDestroy() {
    Framing().ResetViewport();
    Framing().isActive = false;
}

// Inches around the chest; what is left out stays as it is.
static void SetTargetSpaceFromCenter(GameViewportController& framing, std::optional<int> bottom, std::optional<int> top,
                                     std::optional<int> horizontal = {}) {
    framing.targetSpaceBelowCenter = bottom.value_or(framing.targetSpaceBelowCenter);
    framing.targetSpaceAboveCenter = top.value_or(framing.targetSpaceAboveCenter);
    framing.targetHorizontalSpaceFromCenter = horizontal.value_or(framing.targetHorizontalSpaceFromCenter);
}
static void SetMinimumSpaceFromCenter(GameViewportController& framing, int everywhere) {
    framing.minSpaceBelowCenter = framing.minSpaceAboveCenter = framing.minHorizontalSpaceFromCenter = everywhere;
}

// ---- what is wrong

void GameViewportAutoConfig::Fields(engine::FieldList& f) {
    FIELDS(f, numPlayers, instructionText);
}

void GameViewportAutoConfig::OnStart() {
    GlobalOptions::Shared().enableStableGameViewport = true;
    GameViewportController& framing = Framing();
    framing.trackWhenUnobservedPlayers = true;
    framing.spaceScalarWhenUnobservedPlayers = 2;
    framing.trackHorizontally = false;
    framing.ConfigureForHalfBody();
    framing.displayStrategy = GameViewportDisplayStrategy::DrawRect;
    framing.maxSpaceFromExpectedPlayerPositionX = 10;
    framing.useGameViewportForPlayerTracking = true;
    framing.isActive = true;
    framing.InitiateTracking();
    framing.requirementViolationNotification.Add(*this, [this](const Violations& violations) { Instruct(violations); });
}

// Gives a format string in which {0} is the player's number. Kinds without an instruction give an
// empty string, which adds nothing to the text.
static const char* InstructionFor(Violation violation) {
    switch (violation) {
        // Too little room at the bottom or the top has the same remedy, since a body further away
        // fills less of the picture.
        case Violation::BottomSpacing:
        case Violation::TopSpacing:
            return "Player {0} take a step back\n";
        case Violation::HorizontalSpacing:
        case Violation::HorizontalSpaceToTheNextPlayerTooLarge:
        case Violation::HorizontalSpaceToThePreviousPlayerTooLarge:
            return "Player {0} move towards the center of the camera's FOV\n";
        case Violation::TooFarAway:
            return "Player {0} move forward\n";
        case Violation::RelativeSizeTooSmall:
            return "Player {0} move towards the camera\n";
        case Violation::TooFarFromExpectedPosition:
            return "Player {0} move towards the center of your section\n";
        case Violation::NotObserved:
            return "Player {0} step into the view of the camera\n";
        default:
            return "";
    }
}

// Builds the whole text anew at each notification, so instructions vanish as soon as their
// violation does. A player with several violations gets a line for each, and lists beyond
// numPlayers are ignored.
void GameViewportAutoConfig::Instruct(const Violations& violations) {
    instructionText->text.clear();
    for (size_t i = 0; i < violations.size() && int(i) < numPlayers; ++i)
        for (Violation violation : violations[i])
            instructionText->text += engine::Format(InstructionFor(violation), i + 1);
    // Moves forward for as long as something is wrong, so OnUpdate measures the time since the
    // last violation.
    if (Framing().HasViolations()) lastObservedViolationTime_ = engine::Frames().Time();
}

void GameViewportAutoConfig::OnUpdate() {
    constexpr double enough = 300;  // seconds
    // Without a time there has been no violation yet, and the sample goes on waiting. If the last
    // one was seen at 40 seconds, the message comes once the time is past 340.
    if (!lastObservedViolationTime_ || engine::Frames().Time() - *lastObservedViolationTime_ <= enough) return;
    instructionText->text = "Move to next setup step!";
    // Otherwise the next notification would clear the message through Instruct.
    Framing().requirementViolationNotification.Remove(*this);
}

// ---- a gesture that ends it

void GameViewportCalibrationManager::Fields(engine::FieldList& f) {
    FIELDS(f, numPlayers, bodyPoseDetectionManager, instructionText, calibrationType, requireMiddleOfFrame, middleRange,
           middleDuration);
}

void GameViewportCalibrationManager::OnStart() {
    bodyPoseDetectionManager->captureBodyPoseDetection.Add(
        *this, [this](const BodyPoseDetectionPointer& detection) { HandleDetection(*detection); });
    // The first prompt also starts the clock that HandleDetection reads when the middle is
    // required.
    if (requireMiddleOfFrame)
        AskForTheMiddle();
    else
        AskForGesture();
    GameViewportController& framing = Framing();
    framing.isActive = true;
    SetTargetSpaceFromCenter(framing, 24, 16);
    SetMinimumSpaceFromCenter(framing, 10);
    framing.requirementViolationNotification.Add(*this,
                                                 [this](const Violations& violations) { TellMargins(violations); });
    framing.trackHorizontally = false;
    framing.InitiateTracking();
}

// Besides asking, this restarts the clock. HandleDetection calls it for each detection outside the
// middle, so only an unbroken stay adds up.
void GameViewportCalibrationManager::AskForTheMiddle() {
    instructionText->text = "Move to the middle of the camera's field of view";
    timeOfLastMiddleViolation_ = BasicUtils::NowMs();
}

void GameViewportCalibrationManager::AskForGesture() {
    instructionText->text = calibrationType == CalibrationType::PutHandsTogether ? "Put hands together to start!"
                                                                                 : "Raise your hands to start!";
}

// Passes each detection through a row of gates: enough players and no violation, then the middle
// if it is required, then the gesture. A detection that fails one of them returns early, and the
// next one starts again from the first gate.
void GameViewportCalibrationManager::HandleDetection(const BodyPoseDetection& detection) {
    if (detection.NumDetectedPlayers() < numPlayers || Framing().HasViolations()) return;
    if (requireMiddleOfFrame) {
        const double passed = BasicUtils::NowMs() - timeOfLastMiddleViolation_;
        engine::LogInfo("Milliseconds in the middle: {0}", int64_t(passed));
        if (!StandsInTheMiddle(detection)) return AskForTheMiddle();
        // The clock runs in milliseconds and middleDuration in seconds: with 3, the prompt changes
        // once more than 3000 have passed.
        if (passed > double(middleDuration) * 1000) AskForGesture();
    }
    // All detected players have to make the gesture in the same detection. Empty entries are
    // skipped; the count above has already made sure that enough players are there.
    for (auto& player : detection.playerPoseByPlayerIndex)
        if (player && !MakesGesture(player->bodyPose)) return;
    Framing().StopTracking();
    // The setup is completed only once, because no later detection reaches this sample.
    bodyPoseDetectionManager->captureBodyPoseDetection.Remove(*this);
    instructionText->text = "Setup complete! Game Viewport is frozen.";
}

bool GameViewportCalibrationManager::StandsInTheMiddle(const BodyPoseDetection& detection) const {
    const PlayerPose* player = detection.GetPlayerPose(0);
    return player &&
           std::abs(player->bodyPose.GetNode(BodyPose::Chest).x / detection.frameSize.x - 0.5f) < middleRange / 2;
}

bool GameViewportCalibrationManager::MakesGesture(const BodyPose& pose) const {
    const auto [leftWrist, rightWrist] = pose.WristList();
    const auto [leftShoulder, rightShoulder] = pose.ShoulderList();
    const auto [leftElbow, rightElbow] = pose.ElbowList();
    // Both gestures are measured from the wrists, so neither can be judged without them.
    if (!leftWrist.isDetected || !rightWrist.isDetected) return false;
    auto length = [](const PoseNode& from, const PoseNode& to) {
        return glm::length(to.ToVector2() - from.ToVector2());
    };
    // In these coordinates y grows downwards, so a raised wrist has the smaller y. The rise is
    // compared with the sine of 45 degrees times the forearm's length: from an elbow at (100,
    // 300), a wrist at (130, 240) rises 60 where 47.4 is needed and counts, while one at (160,
    // 250) rises 50 where 55.2 is needed and does not.
    auto pointsUp = [&](const PoseNode& elbow, const PoseNode& wrist) {  // by more than 45 degrees
        return elbow.y - wrist.y > length(elbow, wrist) * std::sqrt(0.5f);
    };
    switch (calibrationType) {
        case CalibrationType::RaiseHand:
            return pointsUp(leftElbow, leftWrist) && pointsUp(rightElbow, rightWrist);
        case CalibrationType::PutHandsTogether:
            // Measured against the shoulders, the limit holds at any distance from the camera:
            // with shoulders 100 pixels apart, the wrists have to be less than 60 apart.
            return leftShoulder.isDetected && rightShoulder.isDetected &&
                   length(leftWrist, rightWrist) < 0.6f * length(leftShoulder, rightShoulder);
    }
    // Reached only with a value that neither case handles, since both of them return.
    throw std::out_of_range("calibrationType: there is no type " + std::to_string(int(calibrationType)));
}

// Tells of one problem at a time: the first violation of the first player who has any.
void GameViewportCalibrationManager::TellMargins(const Violations& violations) {
    static const std::map<Violation, const char*> margins{
        {Violation::BottomSpacing, "bottom"}, {Violation::TopSpacing, "top"}, {Violation::HorizontalSpacing, "side"}};
    for (size_t i = 0; i < violations.size() && int(i) < numPlayers; ++i) {
        if (violations[i].empty()) continue;
        // Another kind of violation leaves the text as it was, and the return below still keeps
        // later players from being looked at.
        if (const auto margin = margins.find(violations[i].front()); margin != margins.end())
            instructionText->text = engine::Format("Player {0} is too close to the {1}", i, margin->second);
        return;
    }
}

// ---- all operations

void GameViewportExampleSceneManager::Fields(engine::FieldList& f) {
    FIELDS(f, exampleMode);
}

void GameViewportExampleSceneManager::OnStart() {
    GameViewportController& framing = Framing();
    // Drops a viewport that was set before, so that each example begins without one.
    framing.ResetViewport();
    switch (exampleMode) {
        case GvpExample::None:
            // Returns before the framing is activated; the shortcuts in OnUpdate can still do that
            // by hand.
            return;
        case GvpExample::HalfBody:
            SetTargetSpaceFromCenter(framing, 34, 16);
            break;
        case GvpExample::FullBody:
            SetTargetSpaceFromCenter(framing, 62, 22);
            break;
        case GvpExample::DrawRectangles:
            framing.displayStrategy = GameViewportDisplayStrategy::DrawRect;
            break;
        case GvpExample::MinimumSpacing:
            // This example only logs. The limits themselves can be changed meanwhile with the keys
            // o, p and [.
            framing.requirementViolationNotification.Add(*this, [](const Violations& violations) {
                for (size_t i = 0; i < violations.size(); ++i)
                    for (Violation violation : violations[i])
                        engine::LogInfo("Player {0} violation: {1}", i + 1, engine::EnumName(violation));
            });
            break;
        default:
            throw std::out_of_range("exampleMode: there is no example " + std::to_string(int(exampleMode)));
    }
    framing.isActive = true;
    framing.InitiateTracking();
}

// Runs through a table of keys in each frame. Keys that go down in the same frame act one after
// the other, in the order of the table and not in that of the typing.
void GameViewportExampleSceneManager::OnUpdate() {
    using Framing = GameViewportController;
    using enum GameViewportDisplayStrategy;
    struct Shortcut {
        char key;
        const char* message;
        // A plain function pointer is enough, as the lambdas capture nothing, and it lets the
        // table be constexpr.
        void (*act)(Framing&);
    };
    static constexpr Shortcut shortcuts[]{
        {'i', "InitiateGameViewportSelection", [](Framing& f) { f.InitiateTracking(); }},
        {'r', "RecomputeGameViewport", [](Framing& f) { f.Recompute(); }},
        {'s', "SetGameViewport", [](Framing& f) { f.StopTracking(); }},
        {'q', "ResetGameViewport", [](Framing& f) { f.ResetViewport(); }},
        {'j', "SetToRectGameViewport", [](Framing& f) { f.viewport = cv::Rect(50, 50, 320, 180); }},
        {'z', "SetGameViewportSpacing Target 10", [](Framing& f) { SetTargetSpaceFromCenter(f, 10, 10, 10); }},
        {'x', "SetGameViewportSpacing Target 16", [](Framing& f) { SetTargetSpaceFromCenter(f, 16, 16, 16); }},
        {'o', "SetGameViewportSpacing Min 0", [](Framing& f) { SetMinimumSpaceFromCenter(f, 0); }},
        {'p', "SetGameViewportSpacing Min 10", [](Framing& f) { SetMinimumSpaceFromCenter(f, 10); }},
        {'[', "SetGameViewportSpacing Min 16", [](Framing& f) { SetMinimumSpaceFromCenter(f, 16); }},
        {'a', "ActivateGameViewport", [](Framing& f) { f.isActive = true; }},
        {'d', "DeactivateGameViewport", [](Framing& f) { f.isActive = false; }},
        {'c', "Display Strategy = Crop", [](Framing& f) { f.displayStrategy = CropFrame; }},
        {'n', nullptr, [](Framing& f) { f.displayStrategy = None; }},
        {'v', "Display Strategy = Draw", [](Framing& f) { f.displayStrategy = DrawRect; }},
    };
    const engine::Input& input = engine::Inputs();
    // A letter is found by its distance from 'a', so 'd' becomes Key::A + 3. This needs small
    // letters in the table and the letters of Key in an unbroken row, and it is why the bracket
    // takes another way.
    for (auto& [key, message, act] : shortcuts) {
        // What the bracket's key is called depends on the keyboard.
        const bool isPressed = key == '[' ? input.Typed().find(key) != std::string::npos
                                          : input.WentDown(engine::Key(int(engine::Key::A) + key - 'a'));
        if (!isPressed) continue;
        // An entry with a null message acts without a line in the log.
        if (message) engine::LogInfo("{0}", message);
        // The class name is needed here because the alias at the top of this method hides the
        // inherited function Framing().
        act(GameViewportSample::Framing());
    }
}

}  // namespace Lumora
