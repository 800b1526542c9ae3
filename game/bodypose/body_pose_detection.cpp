#include "game/bodypose/body_pose_detection.h"

#include "engine/base/format.h"
#include "game/bodypose/pose_geometry.h"

namespace Lumora {

const PlayerPose* BodyPoseDetection::GetPlayerPose(int playerIndex) const {
    if (playerIndex < 0 || playerIndex >= NumOfPlayers()) return nullptr;
    auto& pose = playerPoseByPlayerIndex[size_t(playerIndex)];
    return pose ? &*pose : nullptr;
}

int BodyPoseDetection::NumDetectedPlayers() const {
    return int(std::ranges::count_if(playerPoseByPlayerIndex, [](auto& pose) { return pose.has_value(); }));
}

float BodyPoseDetection::CenterOnProcessFrame(int playerIndex) const {
    const cv::Rect& crop = transformInfo.processFrameCrop;  // of the raw picture, which may be mirrored and larger
    auto shownX = [&](double rawX) {
        return BodyPoseUtils::TransformFrameSpace({rawX, 0}, FrameSpace::Raw, FrameSpace::Display, transformInfo).x;
    };
    const auto [left, right] = std::minmax({shownX(crop.x), shownX(crop.x + crop.width)});
    return float(left + (playerIndex + 0.5) / NumOfPlayers() * (right - left));
}

bool BodyPoseDetection::GetPoseWristsAndVerifyAllDetected(std::vector<Wrists>& wrists, bool normalized) const {
    bool allDetected = true;
    auto position = [&](const PoseNode& node) -> std::optional<engine::vec2> {
        allDetected &= node.isDetected;
        if (!node.isDetected) return {};
        return normalized ? node.ToVector2() / frameSize : node.ToVector2();
    };
    for (auto& player : playerPoseByPlayerIndex)
        if (player)
            wrists.push_back({position(player->bodyPose.GetNode(BodyPose::LeftWrist)),
                              position(player->bodyPose.GetNode(BodyPose::RightWrist))});
    return allDetected;
}

std::shared_ptr<IGameViewportInput> BodyPoseDetection::GetObjectTransformedForGameViewport() const {
    auto copy = Clone();
    for (auto& player : copy->playerPoseByPlayerIndex)
        if (player) BodyPoseUtils::TransformFrameSpace(player->bodyPose, FrameSpace::Raw, transformInfo);
    return copy;
}

std::optional<engine::vec2> BodyPoseDetection::GetCenter(int playerIndex) const {
    const PlayerPose* player = GetPlayerPose(playerIndex);
    if (!player) return {};
    return player->bodyPose.GetNode(BodyPose::Chest).ToVector2();
}

std::optional<double> BodyPoseDetection::GetFramePerInch(int playerIndex, bool rawFrame) const {
    const PlayerPose* player = GetPlayerPose(playerIndex);
    if (!player) return {};
    return player->bodyPose.PixelsPerInch() / (rawFrame ? transformInfo.rawFrameSize.height : double(frameSize.y));
}

void BodyPoseDetection::Write(DataPacketWriter& writer) const {
    writer.Write(int32_t(auditValue));
    writer.Write(frameSize.x);
    writer.Write(frameSize.y);
    writer.Write(transformInfo.displayFrameSize.width);
    writer.Write(transformInfo.displayFrameSize.height);

    std::vector<double> frameTimes;
    std::vector<int32_t> playerIndices;
    std::vector<float> values;
    for (auto& player : playerPoseByPlayerIndex) {
        if (!player) continue;
        frameTimes.push_back(player->frameTime);
        playerIndices.push_back(player->playerIndex);
        std::ranges::copy(player->bodyPose.ToArray(), std::back_inserter(values));
    }
    writer.WriteArray(frameTimes);
    writer.WriteArray(playerIndices);
    writer.Write(int32_t(playerIndices.size()));
    writer.Write(int32_t(playerIndices.empty() ? 0 : BodyPose::nodeNumber));
    writer.Write(int32_t(playerIndices.empty() ? 0 : BodyPose::valuesPerNode));
    writer.WriteArray(values);
}

void BodyPoseDetection::Read(DataPacketReader& reader) {
    auditValue = reader.Read<int32_t>();
    frameSize.x = reader.Read<float>();
    frameSize.y = reader.Read<float>();
    cv::Size2d displaySize;
    displaySize.width = reader.Read<double>();
    displaySize.height = reader.Read<double>();
    for (double length : {double(frameSize.x), double(frameSize.y), displaySize.width, displaySize.height})
        if (!(length >= 0 && length <= 100'000))
            throw std::out_of_range(engine::Format("body pose packet: a frame of {0} pixels", length));

    transformInfo = {};
    transformInfo.rawFrameSize = transformInfo.processFrameSize = cv::Size2d(frameSize.x, frameSize.y);
    transformInfo.processFrameCrop = cv::Rect(0, 0, int(frameSize.x), int(frameSize.y));
    transformInfo.displayFrameSize = displaySize;
    transformInfo.displayFrameCrop = cv::Rect(0, 0, int(displaySize.width), int(displaySize.height));

    const auto frameTimes = reader.ReadArray<double>();
    const auto playerIndices = reader.ReadArray<int32_t>();
    const int64_t poses = reader.Read<int32_t>(), nodes = reader.Read<int32_t>(), perNode = reader.Read<int32_t>();
    const auto values = reader.ReadArray<float>();
    constexpr size_t perPose = BodyPose::nodeNumber * BodyPose::valuesPerNode;
    if (nodes != (poses ? BodyPose::nodeNumber : 0) || perNode != (poses ? BodyPose::valuesPerNode : 0) ||
        int64_t(frameTimes.size()) != poses || playerIndices.size() != frameTimes.size() ||
        values.size() != frameTimes.size() * perPose)
        throw std::out_of_range(engine::Format("body pose packet: {0} poses of {1} nodes of {2} values, in {3} values",
                                               poses, nodes, perNode, values.size()));

    playerPoseByPlayerIndex.clear();
    for (size_t i = 0; i < playerIndices.size(); ++i) {
        std::span<const float, perPose> poseValues(values.data() + i * perPose, perPose);
        BodyPose pose = BodyPose::FromArray(poseValues, FrameSpace::Process);
        BodyPoseUtils::TransformFrameSpace(pose, FrameSpace::Display, transformInfo);
        playerPoseByPlayerIndex.push_back(PlayerPose{pose, frameTimes[i], playerIndices[i]});
    }
    coordinateSpace = CoordinateSpace::DisplayFrame;
}

void BodyPoseNormalizer::Normalize(CoordinateSpace mode, BodyPoseDetection& detection) {
    const engine::vec2 size = detection.frameSize;
    float scaleX;
    if (mode == CoordinateSpace::Normalize)
        scaleX = 1;
    else if (mode == CoordinateSpace::AspectNormalize)
        scaleX = detection.FrameAspectRatio();
    else
        throw std::logic_error("poses can't be normalised into pixels");

    detection.coordinateSpace = mode;
    for (auto& player : detection.playerPoseByPlayerIndex) {
        if (!player) continue;
        for (PoseNode& node : player->bodyPose.nodes) {
            node.x = scaleX * (node.x / size.x);
            node.y = 1 - node.y / size.y;
        }
        player->bodyPose.InvalidatePpi();
    }
}

}  // namespace Lumora
