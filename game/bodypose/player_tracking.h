// Keeps each person on the same player slot from picture to picture.
#pragma once
#include "game/bodypose/pose_result.h"
#include "game/tracking/motion/histories.h"
#include "game/tracking/numeric.h"

namespace Lumora {

// How a person is judged for a slot, apart from the slot's own past.
enum class PlayerTrackingStrategy {
    PositionAndIdealFullBodyScale,
    PositionAndIdealHalfBodyScale,
    AlwaysLargest,
    IdealHalfBodyScale,
    IdealFullBodyScale
};
// Which jumps are other people.
enum class PlayerSuddenMovementRejectionStrategy {
    OnlyRejectOutgoing,  // those away from the slot's expected place
    NoRejection,
    RejectAll,
    RejectOthers  // those to where somebody else has just been, or while somebody is still where the player was
};

struct PlayerTrackingConfig {
    PlayerTrackingStrategy strategy = PlayerTrackingStrategy::PositionAndIdealHalfBodyScale;
    float absolutePositionXRate = 0.7f, absolutePositionYRate = 0, absoluteScaleRate = 0.3f;
    bool enableConsistency = true;  // compare with the slot's past
    float consistencyRateForPositionAndScale = 0.5f, consistencyRateForVisualFeature = 0.3f;
    PlayerSuddenMovementRejectionStrategy suddenMovementRejectionStrategy =
        PlayerSuddenMovementRejectionStrategy::OnlyRejectOutgoing;
    float suddenMoveDistanceThresholdInInches = 16;
    float maxAllowedTimeGapForSuddenMove = 1;  // seconds; after a longer gap any move is believed
    bool enforceHorizontalPlayerOrder = false;

    void Fields(engine::FieldList& f);
};

// Where a player is expected, in shares of the frame.
struct PlayerInfo {
    float normalizedXPosition, normalizedYPosition;
};

class PlayerTracker {
public:
    explicit PlayerTracker(const std::vector<PlayerInfo>& players);

    // The poses are those of one picture, in display-frame space, with the picture's transforms. `trackingSpace` is
    // where positions and sizes are compared. The answer has an entry for each player.
    PlayerPoses TrackPosesAndUpdateFlows(double frameTime, const std::vector<BodyPose>& poses,
                                         const std::vector<BodyPoseVisualFeature>& features,
                                         const ProcessFrame::TransformInfo& info, FrameSpace trackingSpace,
                                         const PlayerTrackingConfig& config);
    void ClearHistories();

private:
    struct Candidate {
        BodyPose pose;   // in tracking space, which changes when the detectors look closer
        BodyPose shown;  // in the displayed picture
        BodyPoseVisualFeature feature;
    };
    struct PlayerPoseFlow {
        PlayerInfo playerInfo;
        History<Candidate> poseFlow;
    };
    struct Space;
    MatchResult MatchPoseToPlayerPoseFlow(const PlayerPoseFlow& flow, const Candidate& candidate, const Space& space,
                                          double frameTime, const PlayerTrackingConfig& config) const;
    bool WasSomebodyElseThere(const PlayerPoseFlow& flow, const BodyPose& pose, double frameTime,
                              const PlayerTrackingConfig& config) const;
    void RememberBystanders(const std::map<int, Candidate>& people, const std::map<int, int>& personByPlayer,
                            double frameTime, const PlayerTrackingConfig& config);

    std::map<int, PlayerPoseFlow> playerPoseFlowByPlayerIndex_;
    std::vector<TimedItem<BodyPose>> bystanders_;  // where each was seen last
};

}  // namespace Lumora
