// Which movement of the player judges which note.
#pragma once
#include "game/gameplay/toggle_state_manager.h"

namespace Lumora {
class BodyPoseDetectionManager;
}

namespace Durazi {

class StrokeControl;
class TouchBar;

// The hand-target mode. Builds what judges slides when it starts: its player must be known by then.
class CatchToggleStateManager final : public ToggleStateManagerCore {
public:
    engine::Asset<StrokeControl> strokeControlTemplate;
    std::vector<engine::Ref<ToggleStateCore>> singleHandToggleStates;  // of lanes 0 to 10
    std::vector<engine::Ref<ToggleStateCore>> doubleHandToggleStates;  // of lanes 20 to 30
    engine::Asset<TouchBar> slideStartTouchBarTemplate, slideEndTouchBarTemplate;
    std::string leftHandTag, rightHandTag;
    engine::Ref<ToggleState> wheelToggleStatePos, wheelToggleStateNeg;
    int playerIndex = 0;
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager;

    engine::Ref<ToggleStateCore> GetToggleState(const NoteItem& noteItem) override;
    std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> GetAllDirectionalMotionDetectors() override {
        return createdDirectionalMotionDetectors_;
    }
    const std::vector<engine::Ref<ToggleState>>& GetAllCreatedToggleStates() const { return createdToggleStates_; }

    void Fields(engine::FieldList&) override;
    void OnStart() override;

private:
    ToggleStateCore& CreateSlashToggleState(const NoteSlashConfig& slashConfig);
    // Null without a condition.
    ToggleStateCore* CreateOneHandSlashToggleState(const NoteSlashConfig& slashConfig, SlashConditionType conditionType,
                                                   int nodeIndex, const std::string& handTag);
    StrokeControl& CreateStrokeControl(const NoteSlashConfig& slashConfig, int nodeIndex);
    TouchBar& CreateSlideTouchBar(const NoteSlashConfig& slashConfig, const std::string& handTag,
                                  const TouchBar& original);

    std::vector<engine::Ref<ToggleState>> createdToggleStates_;
    std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> createdDirectionalMotionDetectors_;
    std::map<const NoteSlashConfig*, engine::Ref<ToggleStateCore>> toggleStatesBySlashConfig_;
};

// The lane mode.
class SlashToggleStateManager final : public ToggleStateManagerCore {
public:
    using State = engine::Ref<ToggleStateCore>;
    using States = std::vector<State>;

    State leftChestTouchBar, rightChestTouchBar;
    State leftAvoidTouchBar, rightAvoidTouchBar, upAvoidTouchBar;
    // Strokes to Up, Down, Left, Right, UpLeft, UpRight, DownLeft, DownRight.
    States leftStrokeControls, rightStrokeControls;
    std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> directionalMotionDetectors;
    State leftWristOnLeftPositionTouchBar, rightWristOnLeftPositionTouchBar;
    State leftWristOnRightPositionTouchBar, rightWristOnRightPositionTouchBar;
    State leftRingCircleControlToggleState, rightRingCircleControlToggleState;
    State leftRingCircleControlEasyToggleState, rightRingCircleControlEasyToggleState;
    float ringEasyTimeRange = 0.4f;  // seconds from the beginning of a sequence
    State leftArmTouchControlLeftSideToggleState, leftArmTouchControlLeftBottomToggleState,
        leftArmTouchControlRightBottomToggleState;
    State rightArmTouchControlRightSideToggleState, rightArmTouchControlRightBottomToggleState,
        rightArmTouchControlLeftBottomToggleState;

    State GetToggleState(const NoteItem& noteItem) override;
    std::vector<engine::Ref<Lumora::DirectionalMotionDetector>> GetAllDirectionalMotionDetectors() override {
        return directionalMotionDetectors;
    }
    static State GetStrokeControl(const States& controls, NoteHitDirection direction);
    States GetAllSlashPositionToggleStates() const;
    States GetAllSlashToggleStates() const;
    States GetAllBodyToggleStates() const;
    States GetAllRingToggleStates() const;
    States GetAllBulletToggleStates() const;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    // Strokes that count only while the hand is there, in the same order.
    States CreateStrokeWithPositionStates(const States& strokeStates, const State& positionCheck);
    States leftStrokeOnLeftPositionStates_, leftStrokeOnRightPositionStates_;
    States rightStrokeOnLeftPositionStates_, rightStrokeOnRightPositionStates_;
};

}  // namespace Durazi
