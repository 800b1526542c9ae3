#include "game/gameplay/body_toggle_states.h"

#include "engine/base/format.h"
#include "game/gameplay/note_renderers.h"
#include "game/gameplay/touch_bar.h"
#include "game/gameplay/touch_controls.h"

template struct engine::Registered<Durazi::CatchToggleStateManager>;
template struct engine::Registered<Durazi::SlashToggleStateManager>;

namespace Durazi {

using Lumora::BodyPose;

// ---- the hand-target mode

void CatchToggleStateManager::Fields(engine::FieldList& f) {
    FIELDS(f, strokeControlTemplate, singleHandToggleStates, doubleHandToggleStates,
           Optional(slideStartTouchBarTemplate), Optional(slideEndTouchBarTemplate), leftHandTag, rightHandTag,
           wheelToggleStatePos, wheelToggleStateNeg, playerIndex, Optional(bodyPoseDetectionManager));
}

void CatchToggleStateManager::OnStart() {
    const CatchGameConfig& config = CatchGameConfig::Instance();
    for (auto* slides : {&config.clockwiseSlashConfigs, &config.antiClockwiseSlashConfigs, &config.inwardSlashConfigs,
                         &config.outwardSlashConfigs, &config.inwardCSlashConfigs, &config.outwardCSlashConfigs})
        for (auto& slide : *slides) toggleStatesBySlashConfig_[slide.get()] = CreateSlashToggleState(*slide);
}

ToggleStateCore& CatchToggleStateManager::CreateSlashToggleState(const NoteSlashConfig& slashConfig) {
    if (slashConfig.leftWristConditionType == SlashConditionType::NoDetection &&
        slashConfig.rightWristConditionType == SlashConditionType::NoDetection)
        throw std::invalid_argument("Two hands slash condition can't be NoDetection at the same time.");
    // In the mirrored picture the hand on the left is the right one.
    ToggleStateCore* left = CreateOneHandSlashToggleState(slashConfig, slashConfig.leftWristConditionType,
                                                          BodyPose::RightWrist, leftHandTag);
    ToggleStateCore* right = CreateOneHandSlashToggleState(slashConfig, slashConfig.rightWristConditionType,
                                                           BodyPose::LeftWrist, rightHandTag);
    auto& hub = ToggleStateHub::CreateHub("ToggleStateHub-" + slashConfig.name, left, right, ToggleStateHub::Mode::Max,
                                          GetNode());
    for (auto& state : hub.inputStates) state->GetNode().SetParent(hub.GetNode());
    return hub;
}

ToggleStateCore* CatchToggleStateManager::CreateOneHandSlashToggleState(const NoteSlashConfig& slashConfig,
                                                                        SlashConditionType conditionType, int nodeIndex,
                                                                        const std::string& handTag) {
    if (conditionType == SlashConditionType::NoDetection) return nullptr;
    StrokeControl& stroke = CreateStrokeControl(slashConfig, nodeIndex);
    if (conditionType == SlashConditionType::DetectMotionOnly) return &*stroke.toggleState;

    const bool atStart = conditionType == SlashConditionType::DetectBothMotionAndStartPosition;
    const auto& original = atStart ? slideStartTouchBarTemplate : slideEndTouchBarTemplate;
    if (!original) return nullptr;
    TouchBar& bar = CreateSlideTouchBar(slashConfig, handTag, *original);
    auto& hub = ToggleStateHub::CreateHub("ToggleStateHub-OneHand-" + slashConfig.name, stroke.toggleState,
                                          bar.toggleState, ToggleStateHub::Mode::ValueAndConditions, GetNode());
    bar.GetNode().SetParent(hub.GetNode());
    stroke.GetNode().SetParent(hub.GetNode());
    return &hub;
}

StrokeControl& CatchToggleStateManager::CreateStrokeControl(const NoteSlashConfig& slashConfig, int nodeIndex) {
    StrokeControl& stroke = engine::Instantiate(*strokeControlTemplate, GetNode());
    stroke.GetNode().name = engine::Format("StrokeControl-node{0}-{1}", nodeIndex, slashConfig.name);
    Lumora::DirectionalMotionDetector& detector = *stroke.directionalMotionDetector;
    detector.bodyDetector = bodyPoseDetectionManager;
    detector.playerIndex = playerIndex;
    detector.nodeIndex = BodyPose::NodeIndex(nodeIndex);
    const engine::vec2 way = slashConfig.end2D - slashConfig.start2D;
    if (glm::length(way) > 0.00001f)
        detector.direction = glm::normalize(way) * engine::vec2(1, -1);  // y grows downwards in the picture
    else
        detector.direction = engine::vec2(0);
    createdToggleStates_.push_back(stroke.toggleState);
    createdDirectionalMotionDetectors_.push_back(detector);
    return stroke;
}

TouchBar& CatchToggleStateManager::CreateSlideTouchBar(const NoteSlashConfig& slashConfig, const std::string& handTag,
                                                       const TouchBar& original) {
    TouchBar& bar = engine::Instantiate(original, GetNode());
    engine::Node& node = bar.GetNode();
    node.name = "TouchBar-" + slashConfig.name;
    node.position = {slashConfig.start2D, 0};
    node.rotation.z = NoteDirectionController::GetSlashRotationAngle(slashConfig);
    bar.validControlTags = {handTag};
    createdToggleStates_.push_back(bar.toggleState);
    return bar;
}

engine::Ref<ToggleStateCore> CatchToggleStateManager::GetToggleState(const NoteItem& noteItem) {
    const int lane = noteItem.targetLane;
    if (lane >= 0 && lane <= 10) return singleHandToggleStates.at(size_t(lane));
    if (lane >= 20 && lane <= 30) return doubleHandToggleStates.at(size_t(lane - 20));
    for (int slides : {40, 60, 100, 120, 140, 160})
        if (lane >= slides && lane < slides + 10) return toggleStatesBySlashConfig_.at(noteItem.slashConfig.get());
    if (lane == 80 || lane == 83) return wheelToggleStateNeg;
    if (lane == 81 || lane == 82) return wheelToggleStatePos;
    throw std::out_of_range(engine::Format("Unexpected toggle state query (laneIndex={0}, direction={1})", lane,
                                           engine::EnumName(noteItem.HitDirection())));
}

// ---- the lane mode

void SlashToggleStateManager::Fields(engine::FieldList& f) {
    FIELDS(f, leftChestTouchBar, rightChestTouchBar, leftAvoidTouchBar, rightAvoidTouchBar, upAvoidTouchBar,
           leftStrokeControls, rightStrokeControls, directionalMotionDetectors, leftWristOnLeftPositionTouchBar,
           rightWristOnLeftPositionTouchBar, leftWristOnRightPositionTouchBar, rightWristOnRightPositionTouchBar,
           leftRingCircleControlToggleState, rightRingCircleControlToggleState, leftRingCircleControlEasyToggleState,
           rightRingCircleControlEasyToggleState, ringEasyTimeRange, leftArmTouchControlLeftSideToggleState,
           leftArmTouchControlLeftBottomToggleState, leftArmTouchControlRightBottomToggleState,
           rightArmTouchControlRightSideToggleState, rightArmTouchControlRightBottomToggleState,
           rightArmTouchControlLeftBottomToggleState);
}

void SlashToggleStateManager::OnCreate() {
    leftStrokeOnLeftPositionStates_ =
        CreateStrokeWithPositionStates(leftStrokeControls, leftWristOnLeftPositionTouchBar);
    leftStrokeOnRightPositionStates_ =
        CreateStrokeWithPositionStates(leftStrokeControls, leftWristOnRightPositionTouchBar);
    rightStrokeOnLeftPositionStates_ =
        CreateStrokeWithPositionStates(rightStrokeControls, rightWristOnLeftPositionTouchBar);
    rightStrokeOnRightPositionStates_ =
        CreateStrokeWithPositionStates(rightStrokeControls, rightWristOnRightPositionTouchBar);
}

SlashToggleStateManager::States SlashToggleStateManager::CreateStrokeWithPositionStates(const States& strokeStates,
                                                                                        const State& positionCheck) {
    States hubs;
    for (auto& stroke : strokeStates)
        hubs.push_back(ToggleStateHub::CreateHub(engine::Format("ToggleStateHub-Stroke({0})-Position({1})",
                                                                stroke->GetNode().name, positionCheck->GetNode().name),
                                                 stroke, positionCheck, ToggleStateHub::Mode::ValueAndConditions,
                                                 GetNode()));
    return hubs;
}

SlashToggleStateManager::State SlashToggleStateManager::GetStrokeControl(const States& controls,
                                                                         NoteHitDirection direction) {
    if (direction < NoteHitDirection::Up || direction > NoteHitDirection::DownRight)
        throw std::out_of_range(engine::Format("direction: {0}", engine::EnumName(direction)));
    return controls.at(size_t(direction) - size_t(NoteHitDirection::Up));
}

SlashToggleStateManager::State SlashToggleStateManager::GetToggleState(const NoteItem& noteItem) {
    const bool easy = noteItem.sequenceOffsetTime < ringEasyTimeRange;
    switch (noteItem.targetLane) {
        case 0:
        case 30:
            return GetStrokeControl(leftStrokeOnLeftPositionStates_, noteItem.HitDirection());
        case 1:
        case 31:
            return GetStrokeControl(rightStrokeOnRightPositionStates_, noteItem.HitDirection());
        case 20:
        case 40:
            return GetStrokeControl(leftStrokeOnRightPositionStates_, noteItem.HitDirection());
        case 21:
        case 41:
            return GetStrokeControl(rightStrokeOnLeftPositionStates_, noteItem.HitDirection());
        case 3:
        case 7:
            return leftChestTouchBar;
        case 4:
        case 8:
            return rightChestTouchBar;
        case 5:
            return leftAvoidTouchBar;
        case 6:
            return rightAvoidTouchBar;
        case 50:
            return upAvoidTouchBar;
        case 12:
        case 14:
        case 100:
        case 120:
        case 130:
        case 140:
            return easy ? leftRingCircleControlEasyToggleState : leftRingCircleControlToggleState;
        case 13:
        case 15:
        case 101:
        case 121:
        case 131:
        case 141:
            return easy ? rightRingCircleControlEasyToggleState : rightRingCircleControlToggleState;
        case 16:
            return leftArmTouchControlLeftSideToggleState;
        case 17:
            return leftArmTouchControlLeftBottomToggleState;
        case 18:
            return rightArmTouchControlRightSideToggleState;
        case 19:
            return rightArmTouchControlRightBottomToggleState;
        case 117:
            return leftArmTouchControlRightBottomToggleState;
        case 119:
            return rightArmTouchControlLeftBottomToggleState;
        default:
            return nullptr;
    }
}

SlashToggleStateManager::States SlashToggleStateManager::GetAllSlashPositionToggleStates() const {
    return {leftWristOnLeftPositionTouchBar, leftWristOnRightPositionTouchBar, rightWristOnLeftPositionTouchBar,
            rightWristOnRightPositionTouchBar};
}
SlashToggleStateManager::States SlashToggleStateManager::GetAllSlashToggleStates() const {
    States all = leftStrokeControls;
    for (const States& more : {rightStrokeControls, GetAllSlashPositionToggleStates()})
        all.insert(all.end(), more.begin(), more.end());
    return all;
}
SlashToggleStateManager::States SlashToggleStateManager::GetAllBodyToggleStates() const {
    return {leftChestTouchBar, rightChestTouchBar, leftAvoidTouchBar, rightAvoidTouchBar, upAvoidTouchBar};
}
SlashToggleStateManager::States SlashToggleStateManager::GetAllRingToggleStates() const {
    return {leftRingCircleControlToggleState, rightRingCircleControlToggleState, leftRingCircleControlEasyToggleState,
            rightRingCircleControlEasyToggleState};
}
SlashToggleStateManager::States SlashToggleStateManager::GetAllBulletToggleStates() const {
    return {leftArmTouchControlLeftSideToggleState, leftArmTouchControlLeftBottomToggleState,
            rightArmTouchControlRightSideToggleState, rightArmTouchControlRightBottomToggleState};
}

}  // namespace Durazi
