#include "game/bodypose/dewarp_calculator.h"

#include <glm/geometric.hpp>

#include "game/bodypose/pose_geometry.h"
#include "game/tracking/image_utils.h"

namespace Lumora {

namespace {

constexpr size_t kEstimationMinSamples = 2;
constexpr double kHeadRoomFromChestInInch = 20;
constexpr double kHipFromChestInInch = 20;
constexpr double kAnkleFromChestInInch = 48;

// The tilt that points the camera midway, in angle, between both heights.
float FindTilt(double headRoomY, double bottomRoomY, const DewarpInfo& current, engine::vec2 frameSize) {
    if (headRoomY > 0 && bottomRoomY <= frameSize.y) return current.tilt;
    auto ray = [&](double y) {
        const engine::vec3 ray =
            DewarpUtils::CameraRayFromPerspective({frameSize.x / 2, frameSize.y - float(y)}, frameSize.x, frameSize.y,
                                                  current.fov, current.tilt, current.pan, 0);
        const float length = glm::length(ray);
        return length > 1e-5f ? ray / length : engine::vec3(0);
    };
    return DewarpUtils::CalculatePitchFromVector((ray(headRoomY) + ray(bottomRoomY)) / 2.f);
}

}  // namespace

void DewarpCalculator::HandleCvDetection(const std::shared_ptr<CvDetection>& detection) {
    auto* poses = dynamic_cast<const BodyPoseDetection*>(detection.get());
    if (!poses) return;

    // The raw picture begins at the bottom; heights are easier to compare from the top.
    ProcessFrame::TransformInfo upright = poses->transformInfo;
    cv::Rect& crop = upright.displayFrameCrop;
    crop.y = int(std::nearbyint(upright.rawFrameSize.height)) - crop.height - crop.y;
    upright.displayFrameFlipV = false;

    const double now = BasicUtils::NowMs();
    hasMissingPlayers_ = false;
    for (size_t i = 0; i < players_.size(); ++i) {
        if (const PlayerPose* player = poses->GetPlayerPose(int(i))) {
            BodyPose pose = player->bodyPose;
            BodyPoseUtils::TransformFrameSpace(pose, FrameSpace::Raw, upright);
            Feed(players_[i], pose, now);
        } else {
            hasMissingPlayers_ = true;
        }
        for (Measure* measure : players_[i].All()) measure->history.UpdateCurrentFrameTime(now);
    }
    frameSize_ = OpenCVUtils::ToVector2(upright.rawFrameSize);

    estimationValid_ = false;
    for (Player& player : players_) {
        size_t samples = std::numeric_limits<size_t>::max();
        for (Measure* measure : player.All()) samples = std::min(samples, measure->history.ItemsFromNewToOld().size());
        estimationValid_ |= samples > kEstimationMinSamples;
        if (samples == 0) continue;
        for (Measure* measure : player.All()) measure->average = measure->history.Average();
    }
}

void DewarpCalculator::Feed(Player& player, const BodyPose& pose, double now) {
    const float centerY = pose.GetNode(BodyPose::Chest).y, scale = pose.PixelsPerInch();
    // Feet that are not seen are where an average body has them. The first sample has only its own scale to go by.
    const double usualScale = player.pixelsPerInch.average > 0 ? player.pixelsPerInch.average : scale;
    auto height = [&](const std::array<PoseNode, 2>& nodes, double inchesFromChest) {
        return nodes[0].isDetected && nodes[1].isDetected ? (nodes[0].y + nodes[1].y) / 2
                                                          : std::trunc(float(centerY + inchesFromChest * usualScale));
    };
    player.centerY.history.Add(std::trunc(centerY), now);
    player.pixelsPerInch.history.Add(scale, now);
    player.ankleY.history.Add(height(pose.AnkleList(), kAnkleFromChestInInch), now);
    player.hipY.history.Add(height(pose.HipList(), kHipFromChestInInch), now);
}

bool DewarpCalculator::EstimateDewarpInfo(AutoTiltPriority autoTiltPriority, const DewarpInfo& stableDewarpInfo,
                                          std::optional<DewarpInfo>& estimatedDewarpInfo, bool& needsRecovery) {
    estimatedDewarpInfo.reset();
    needsRecovery = hasMissingPlayers_;
    if (!estimationValid_) return false;

    double headRoomY = std::numeric_limits<double>::max(), bottomRoomY = std::numeric_limits<double>::lowest();
    for (const Player& player : players_) {
        headRoomY =
            std::min(headRoomY, player.centerY.average - kHeadRoomFromChestInInch * player.pixelsPerInch.average);
        bottomRoomY = std::max(
            bottomRoomY, autoTiltPriority == AutoTiltPriority::FullBody ? player.ankleY.average : player.hipY.average);
    }
    estimatedDewarpInfo = stableDewarpInfo.WithTilt(FindTilt(headRoomY, bottomRoomY, stableDewarpInfo, frameSize_));
    needsRecovery |= headRoomY < 0 || bottomRoomY > frameSize_.y;
    return true;
}

}  // namespace Lumora
