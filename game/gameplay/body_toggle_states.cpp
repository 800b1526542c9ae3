#include "game/gameplay/body_toggle_states.h"

#include "engine/base/format.h"
#include "game/content/beatmap/lanes.h"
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
    const Lane& lane = LaneOf(GameModeType::Catch, noteItem.targetLane);
    switch (lane.type) {
        case NoteItemType::SingleCatch:
            return singleHandToggleStates.at(size_t(lane.place));
        case NoteItemType::DoubleCatch:
            return doubleHandToggleStates.at(size_t(lane.place));
        case NoteItemType::SlideCatch:
            return toggleStatesBySlashConfig_.at(noteItem.slashConfig.get());
        case NoteItemType::Wheel:
            return lane.hand == LaneSide::Left ? wheelToggleStateNeg : wheelToggleStatePos;
        default:
            throw std::out_of_range(engine::Format("nothing judges the notes of lane {0}", noteItem.targetLane));
    }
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
    const Lane& lane = LaneOf(GameModeType::Slash, noteItem.targetLane);
    const bool isLeftHand = lane.hand == LaneSide::Left, isOnLeft = lane.side == LaneSide::Left;
    switch (lane.type) {
        case NoteItemType::Arrow: {
            const States& ofLeftHand = isOnLeft ? leftStrokeOnLeftPositionStates_ : leftStrokeOnRightPositionStates_;
            const States& ofRightHand = isOnLeft ? rightStrokeOnLeftPositionStates_ : rightStrokeOnRightPositionStates_;
            return GetStrokeControl(isLeftHand ? ofLeftHand : ofRightHand, noteItem.HitDirection());
        }
        case NoteItemType::Ring:
            if (noteItem.sequenceOffsetTime < ringEasyTimeRange)
                return isLeftHand ? leftRingCircleControlEasyToggleState : rightRingCircleControlEasyToggleState;
            return isLeftHand ? leftRingCircleControlToggleState : rightRingCircleControlToggleState;
        case NoteItemType::Bullet:
            if (lane.height != LaneHeight::Low)
                return isLeftHand ? leftArmTouchControlLeftSideToggleState : rightArmTouchControlRightSideToggleState;
            if (isLeftHand)
                return isOnLeft ? leftArmTouchControlLeftBottomToggleState : leftArmTouchControlRightBottomToggleState;
            return isOnLeft ? rightArmTouchControlLeftBottomToggleState : rightArmTouchControlRightBottomToggleState;
        case NoteItemType::Door:
        case NoteItemType::Hold:
            return isOnLeft ? leftChestTouchBar : rightChestTouchBar;
        case NoteItemType::Avoid:
            if (lane.height == LaneHeight::High) return upAvoidTouchBar;
            return isOnLeft ? leftAvoidTouchBar : rightAvoidTouchBar;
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
