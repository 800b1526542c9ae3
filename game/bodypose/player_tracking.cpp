#include "game/bodypose/player_tracking.h"

#include "engine/base/log.h"
#include "game/bodypose/pose_geometry.h"

namespace Lumora {

namespace {

constexpr float goodPosePixelPerInchToFrameHeightMinRatio = 0.002f;  // smaller people are bystanders far away
constexpr double poseFlowTimeWindow = 3;                             // seconds
constexpr double fullBodyHeight = 67, halfBodyHeight = 44;           // inches that fill the frame's height

using BasicUtils::Gaussian;

// 1 for a body that fills the frame's height, less for a smaller one.
double CalculateScaleScore(const BodyPose& pose, const cv::Size2d& frame, double referenceInches) {
    const double scale = pose.PixelsPerInch();
    if (scale <= 0) return 0;
    return Gaussian(1 - std::min(1.0, scale / (frame.height / referenceInches)), 0.2);
}

double MatchScoreBetweenPoseAndPlayerInfo(const PlayerInfo& expected, const BodyPose& pose, const cv::Size2d& frame,
                                          const PlayerTrackingConfig& config) {
    const PoseNode& chest = pose.GetNode(BodyPose::Chest);
    auto withPosition = [&](double referenceInches) {
        return Gaussian(std::abs(chest.x / frame.width - expected.normalizedXPosition), 0.2) *
                   config.absolutePositionXRate +
               Gaussian(std::abs(chest.y / frame.height - expected.normalizedYPosition), 0.4) *
                   config.absolutePositionYRate +
               CalculateScaleScore(pose, frame, referenceInches) * config.absoluteScaleRate;
    };
    switch (config.strategy) {
        case PlayerTrackingStrategy::PositionAndIdealFullBodyScale:
            return withPosition(fullBodyHeight);
        case PlayerTrackingStrategy::PositionAndIdealHalfBodyScale:
            return withPosition(halfBodyHeight);
        case PlayerTrackingStrategy::AlwaysLargest:
            return 1 - Gaussian(pose.PixelsPerInch(), frame.height / fullBodyHeight);
        case PlayerTrackingStrategy::IdealHalfBodyScale:
            return CalculateScaleScore(pose, frame, halfBodyHeight) * config.absoluteScaleRate;
        case PlayerTrackingStrategy::IdealFullBodyScale:
            return CalculateScaleScore(pose, frame, fullBodyHeight) * config.absoluteScaleRate;
    }
    throw std::out_of_range("strategy");
}

double CalculatePoseScalePositionSimilarityScore(const BodyPose& a, const BodyPose& b, const cv::Size2d& frame) {
    constexpr double sigma = 0.1;
    const PoseNode &chestA = a.GetNode(BodyPose::Chest), &chestB = b.GetNode(BodyPose::Chest);
    const double scaleA = a.PixelsPerInch(), scaleB = b.PixelsPerInch();
    const double x = Gaussian(std::abs(chestA.x - chestB.x), frame.width * sigma);
    const double y = Gaussian(std::abs(chestA.y - chestB.y), frame.width * sigma);
    const double scale =
        scaleA > 0 && scaleB > 0 ? Gaussian(1 - std::min(scaleA, scaleB) / std::max(scaleA, scaleB), sigma) : 0;
    return (x + y + scale) / 3;
}

double InchesBetween(const BodyPose& a, const BodyPose& b, double pixelsPerInch) {
    return BodyPoseUtils::NodeDistance(a.GetNode(BodyPose::Chest), b.GetNode(BodyPose::Chest)) / pixelsPerInch;
}

bool IsInvalidSuddenMove(const BodyPose& from, const BodyPose& to, double timeGap, double pixelsPerInch,
                         const PlayerTrackingConfig& config) {
    if (!from.GetNode(BodyPose::Chest).isDetected || !to.GetNode(BodyPose::Chest).isDetected) {
        engine::LogError("Some chest is not valid unexpectedly.");
        return false;
    }
    return InchesBetween(from, to, pixelsPerInch) >= config.suddenMoveDistanceThresholdInInches &&
           timeGap <= config.maxAllowedTimeGapForSuddenMove;
}

bool IsOutgoing(const BodyPose& from, const BodyPose& to, const PlayerInfo& expected, const cv::Size2d& frame) {
    auto away = [&](const BodyPose& pose) {
        return std::abs(pose.GetNode(BodyPose::Chest).x - expected.normalizedXPosition * frame.width);
    };
    return away(to) > away(from);
}

}  // namespace

// Where positions are compared, and how expected places look there.
struct PlayerTracker::Space {
    const ProcessFrame::TransformInfo& info;
    cv::Size2d frameSize;
    bool flipX = false, flipY = false;

    Space(const ProcessFrame::TransformInfo& info, FrameSpace space) : info(info) {
        if (space == FrameSpace::Display) {
            frameSize = info.displayFrameSize;
        } else {
            const bool process = space == FrameSpace::Process;
            frameSize = process ? info.processFrameSize : info.rawFrameSize;
            flipX = info.displayFrameFlipH != (process && info.processFrameFlipH);
            flipY = info.displayFrameFlipV != (process && info.processFrameFlipV);
        }
    }
};

void PlayerTrackingConfig::Fields(engine::FieldList& f) {
    FIELDS(f, strategy, absolutePositionXRate, absolutePositionYRate, absoluteScaleRate, enableConsistency,
           consistencyRateForPositionAndScale, consistencyRateForVisualFeature, suddenMovementRejectionStrategy,
           suddenMoveDistanceThresholdInInches, maxAllowedTimeGapForSuddenMove, enforceHorizontalPlayerOrder);
}

PlayerTracker::PlayerTracker(const std::vector<PlayerInfo>& players) {
    for (size_t i = 0; i < players.size(); ++i)
        playerPoseFlowByPlayerIndex_.emplace(int(i),
                                             PlayerPoseFlow{players[i], History<Candidate>(poseFlowTimeWindow)});
}

void PlayerTracker::ClearHistories() {
    for (auto& [index, flow] : playerPoseFlowByPlayerIndex_) flow.poseFlow.Clear();
    bystanders_.clear();
}

bool PlayerTracker::WasSomebodyElseThere(const PlayerPoseFlow& flow, const BodyPose& pose, double frameTime,
                                         const PlayerTrackingConfig& config) const {
    auto wasThere = [&](const BodyPose& other, double time) {
        return frameTime - time <= config.maxAllowedTimeGapForSuddenMove &&
               InchesBetween(other, pose, pose.PixelsPerInch()) < config.suddenMoveDistanceThresholdInInches;
    };
    for (auto& [index, other] : playerPoseFlowByPlayerIndex_) {
        auto& history = other.poseFlow.ItemsFromNewToOld();
        if (&other != &flow && !history.empty() && wasThere(history.front().item.shown, history.front().frameTime))
            return true;
    }
    return std::ranges::any_of(bystanders_, [&](auto& known) { return wasThere(known.item, known.frameTime); });
}

void PlayerTracker::RememberBystanders(const std::map<int, Candidate>& people, const std::map<int, int>& personByPlayer,
                                       double frameTime, const PlayerTrackingConfig& config) {
    std::erase_if(bystanders_, [&](auto& known) {
        const bool isForgotten = frameTime - known.frameTime > config.maxAllowedTimeGapForSuddenMove;
        return isForgotten || std::ranges::any_of(people, [&](auto& person) {
                   const BodyPose& pose = person.second.shown;  // the same one, a picture later
                   return InchesBetween(known.item, pose, pose.PixelsPerInch()) <
                          config.suddenMoveDistanceThresholdInInches;
               });
    });
    for (auto& [index, person] : people)
        if (std::ranges::none_of(personByPlayer, [&](auto& match) { return match.second == index; }))
            bystanders_.push_back({person.shown, frameTime});
}

MatchResult PlayerTracker::MatchPoseToPlayerPoseFlow(const PlayerPoseFlow& flow, const Candidate& candidate,
                                                     const Space& space, double frameTime,
                                                     const PlayerTrackingConfig& config) const {
    PlayerInfo expected = flow.playerInfo;
    if (space.flipX) expected.normalizedXPosition = 1 - expected.normalizedXPosition;
    if (space.flipY) expected.normalizedYPosition = 1 - expected.normalizedYPosition;
    double score = MatchScoreBetweenPoseAndPlayerInfo(expected, candidate.pose, space.frameSize, config);

    auto& history = flow.poseFlow.ItemsFromNewToOld();
    if (history.empty() || !config.enableConsistency) return {true, score};

    const BodyPose& lastShown = history.front().item.shown;
    BodyPose last = lastShown;
    BodyPoseUtils::TransformFrameSpace(last, candidate.pose.frameSpace, space.info);
    double scaleSum = 0;
    for (auto& [item, time] : history) scaleSum += item.shown.PixelsPerInch();
    auto isSudden = [&] {
        return IsInvalidSuddenMove(lastShown, candidate.shown, std::abs(history.front().frameTime - frameTime),
                                   scaleSum / double(history.size()), config);
    };
    switch (config.suddenMovementRejectionStrategy) {
        case PlayerSuddenMovementRejectionStrategy::RejectAll:
            if (isSudden()) return {false, 0};
            break;
        case PlayerSuddenMovementRejectionStrategy::OnlyRejectOutgoing:
            if (IsOutgoing(last, candidate.pose, expected, space.frameSize) && isSudden()) return {false, 0};
            break;
        case PlayerSuddenMovementRejectionStrategy::RejectOthers:
            if (!isSudden()) break;
            if (WasSomebodyElseThere(flow, candidate.shown, frameTime, config)) return {false, 0};
            score -= 10;  // less than anybody who stands where the player was
            break;
        case PlayerSuddenMovementRejectionStrategy::NoRejection:
            break;
        default:
            throw std::out_of_range("suddenMovementRejectionStrategy");
    }

    const size_t compared = std::min<size_t>(3, history.size());
    double visual = 0;
    for (size_t i = 0; i < compared; ++i) visual += history[i].item.feature.ComputeDistanceScore(candidate.feature, 6);
    return {true, score + visual / double(compared) * config.consistencyRateForVisualFeature +
                      CalculatePoseScalePositionSimilarityScore(last, candidate.pose, space.frameSize) *
                          config.consistencyRateForPositionAndScale};
}

PlayerPoses PlayerTracker::TrackPosesAndUpdateFlows(double frameTime, const std::vector<BodyPose>& poses,
                                                    const std::vector<BodyPoseVisualFeature>& features,
                                                    const ProcessFrame::TransformInfo& info, FrameSpace trackingSpace,
                                                    const PlayerTrackingConfig& config) {
    std::map<int, Candidate> candidates;  // by place in `poses`
    for (size_t i = 0; i < poses.size(); ++i) {
        if (poses[i].PixelsPerInch() < goodPosePixelPerInchToFrameHeightMinRatio * info.displayFrameSize.height)
            continue;
        Candidate& candidate = candidates[int(i)] = {poses[i], poses[i], features[i]};
        BodyPoseUtils::TransformFrameSpace(candidate.pose, trackingSpace, info);
    }

    const Space space(info, trackingSpace);
    std::map<int, int> match = TrackingUtils::GetMatch(
        playerPoseFlowByPlayerIndex_, candidates, [&](const PlayerPoseFlow& flow, const Candidate& candidate) {
            return MatchPoseToPlayerPoseFlow(flow, candidate, space, frameTime, config);
        });

    if (config.enforceHorizontalPlayerOrder) {  // the people who were matched take the first slots from left to right
        std::vector<int> people;
        for (auto [player, person] : match) people.push_back(person);
        auto chestX = [&](int person) { return poses[size_t(person)].GetNode(BodyPose::Chest).x; };
        std::sort(people.begin(), people.end(), [&](int a, int b) { return chestX(a) < chestX(b); });
        match = BasicUtils::ToDictionary(people);
    }

    RememberBystanders(candidates, match, frameTime, config);

    PlayerPoses players(playerPoseFlowByPlayerIndex_.size());
    for (auto& [player, flow] : playerPoseFlowByPlayerIndex_) {
        if (auto found = match.find(player); found != match.end()) {
            flow.poseFlow.Add(candidates[found->second], frameTime);
            players[size_t(player)] = PlayerPose{poses[size_t(found->second)], frameTime, player};
        }
        flow.poseFlow.UpdateCurrentFrameTime(frameTime);
    }
    return players;
}

}  // namespace Lumora
