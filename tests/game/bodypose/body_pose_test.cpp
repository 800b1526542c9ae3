#include "game/bodypose/body_pose.h"

#include <gtest/gtest.h>

#include "game/bodypose/body_pose_detection.h"
#include "game/bodypose/pose_geometry.h"
#include "people.h"

using namespace Lumora;

namespace {

// Limb i appears as long as `pixelsPerInch[i]` says; limbs without a number are not detected.
BodyPose WithLimbs(std::vector<double> pixelsPerInch) {
    BodyPose pose;
    pose.nodes[BodyPose::Chest].isDetected = true;
    for (size_t i = 0; i < pixelsPerInch.size(); ++i) {
        auto& [first, second, size] = BodyPoseConfig::limbs[i];
        pose.nodes[second] = {pose.nodes[first].x + float(pixelsPerInch[i] * size), pose.nodes[first].y, true};
    }
    pose.InvalidatePpi();
    return pose;
}

// A mirrored camera: the raw picture has its bottom row first.
ProcessFrame::TransformInfo Mirror() {
    ProcessFrame::TransformInfo info;
    info.rawFrameSize = info.displayFrameSize = cv::Size2d(1280, 720);
    info.displayFrameCrop = cv::Rect(0, 0, 1280, 720);
    info.processFrameCrop = cv::Rect(256, 252, 512, 288);
    info.processFrameSize = cv::Size2d(256, 144);
    info.processFrameFlipH = info.processFrameFlipV = info.displayFrameFlipH = info.displayFrameFlipV = true;
    return info;
}

}  // namespace

TEST(BodyPose, ScaleIsTheMeanOfTheSecondQuarter) {
    const std::pair<std::vector<double>, double> cases[]{
        {{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}, 9},
        {{100 / 6.5, 65 / 6.5}, 100 / 6.5},
        {{7}, 0},
        {{}, 0},
    };
    for (auto& [limbs, expected] : cases) EXPECT_NEAR(WithLimbs(limbs).PixelsPerInch(), expected, 1e-4);

    BodyPose face = WithLimbs({5, 5});
    for (int node : {BodyPose::RightEye, BodyPose::RightEar}) face.nodes[size_t(node)] = {500, 500, true};
    EXPECT_NEAR(face.PixelsPerInch(), 5, 1e-4);
}

TEST(BodyPose, EveryFrameSpaceLeadsToTheOthers) {
    const auto info = Mirror();
    // The corner of the crop that the player sees at the top left.
    const std::map<FrameSpace, cv::Point2d> corner{
        {FrameSpace::Raw, {768, 540}}, {FrameSpace::Process, {0, 0}}, {FrameSpace::Display, {512, 180}}};
    for (auto [from, start] : corner)
        for (auto [to, end] : corner) {
            BodyPose pose = people::Standing(float(start.x), float(start.y), 5, from);
            BodyPoseUtils::TransformFrameSpace(pose, to, info);
            EXPECT_EQ(pose.frameSpace, to);
            EXPECT_EQ(pose.GetNode(BodyPose::Chest).ToOpenCvPoint(), end) << int(from) << " to " << int(to);
            EXPECT_EQ(BodyPoseUtils::TransformFrameSpace(start, from, to, info), end);
            const double change = (to == FrameSpace::Process ? 0.5 : 1) / (from == FrameSpace::Process ? 0.5 : 1);
            EXPECT_NEAR(pose.PixelsPerInch(), 5 * change, 0.1);
        }
    BodyPose pose;
    EXPECT_THROW(BodyPoseUtils::TransformFrameSpace(pose, FrameSpace(7), info), std::invalid_argument);
}

TEST(BodyPose, SidesThatContradictTheMirrorAreSwapped) {
    const BodyPose right = people::Standing(100, 100, 5);
    BodyPose wrong = right;
    for (auto [left, other] : {std::pair{BodyPose::LeftShoulder, BodyPose::RightShoulder},
                               {BodyPose::LeftElbow, BodyPose::RightElbow},
                               {BodyPose::LeftWrist, BodyPose::RightWrist}})
        std::swap(wrong.nodes[left], wrong.nodes[other]);
    BodyPoseUtils::PerformAutoFlipAsFrontFacingBodyPose(wrong);
    EXPECT_EQ(wrong.nodes, right.nodes);

    wrong.nodes[BodyPose::LeftHip].x = 0;  // crossed, but the other hip is not seen
    wrong.nodes[BodyPose::RightHip].isDetected = false;
    const BodyPose unsure = wrong;
    BodyPoseUtils::PerformAutoFlipAsFrontFacingBodyPose(wrong);
    EXPECT_EQ(wrong.nodes, unsure.nodes);
}

TEST(BodyPose, BoxesAndPoints) {
    BodyPose pose = people::Standing(100, 100, 2);
    EXPECT_NEAR(BodyPoseExtensions::HeadBox(pose)->x, 92, 1e-3);
    EXPECT_NEAR(BodyPoseExtensions::HeadBox(pose)->height, 20, 1e-3);
    EXPECT_EQ(BodyPoseExtensions::ComputeHandPoint(pose, true), engine::vec2(113, 142 + 20 / 3.f));
    const NodeIndexWithRatio middle[]{{BodyPose::LeftWrist, 0.5f}, {BodyPose::RightWrist, 0.5f}};
    EXPECT_EQ(BodyPoseUtils::ComputeKnobPoint(pose, middle), engine::vec2(100, 142));
    EXPECT_EQ(BodyPoseExtensions::BodyBox(pose)->size(), 5u);

    pose.nodes[BodyPose::LeftWrist].isDetected = pose.nodes[BodyPose::Nose].isDetected = false;
    EXPECT_EQ(BodyPoseUtils::ComputeKnobPoint(pose, middle), engine::vec2(0));
    EXPECT_EQ(BodyPoseExtensions::ComputeHandPoint(pose, true), engine::vec2(0));
    EXPECT_FALSE(BodyPoseExtensions::HeadBox(pose));
    EXPECT_LT(BodyPoseExtensions::RawBox(BodyPose()).width, 0);
}

TEST(BodyPose, ClothesTellPeopleApart) {
    cv::Mat picture(200, 400, CV_8UC4, cv::Scalar(200, 30, 30, 255));
    picture.colRange(200, 400).setTo(cv::Scalar(30, 30, 200, 255));
    const auto red = BodyPoseUtils::ComputeVisualFeature(people::Standing(100, 60, 2), picture);
    const auto redLater = BodyPoseUtils::ComputeVisualFeature(people::Standing(120, 70, 2), picture);
    const auto blue = BodyPoseUtils::ComputeVisualFeature(people::Standing(300, 60, 2), picture);
    EXPECT_GT(red.ComputeDistanceScore(redLater, 6), 0.8);
    EXPECT_LT(red.ComputeDistanceScore(blue, 6), 0.1);
    EXPECT_EQ(red.data[0], (std::array<uint8_t, 3>{200, 30, 30}));
    BodyPoseUtils::ComputeVisualFeature(people::Standing(-500, 9000, 2), picture);  // outside: the edge's colour
}

TEST(BodyPoseDetection, TravelsAsAPacket) {
    BodyPoseDetection detection;
    detection.frameSize = {1280, 720};
    detection.transformInfo.displayFrameSize = cv::Size2d(1280, 720);
    detection.auditValue = 7;
    const size_t lengths[]{52, 280, 508};
    for (int players = 0; players <= 2; ++players) {
        detection.playerPoseByPlayerIndex.assign(3, std::nullopt);
        for (int i = 0; i < players; ++i)
            detection.playerPoseByPlayerIndex[size_t(i) + 1] =
                PlayerPose{people::Standing(float(200 + 300 * i), 300, 8), 12.5 + i, i + 1};
        if (players == 2) detection.playerPoseByPlayerIndex[2]->bodyPose.nodes[BodyPose::Nose].isDetected = false;
        DataPacketWriter writer;
        detection.Write(writer);
        EXPECT_EQ(writer.GetBuffer().size(), lengths[players]);

        BodyPoseDetection read;
        DataPacketReader reader(writer.GetBuffer());
        read.Read(reader);
        EXPECT_EQ(read.auditValue, 7);
        EXPECT_EQ(read.frameSize, detection.frameSize);
        ASSERT_EQ(read.NumOfPlayers(), players);  // without the empty slots
        for (int i = 0; i < players; ++i) {
            const PlayerPose &got = *read.GetPlayerPose(i), &sent = *detection.GetPlayerPose(i + 1);
            EXPECT_EQ(got.playerIndex, i + 1);
            EXPECT_EQ(got.frameTime, sent.frameTime);
            EXPECT_TRUE(got.bodyPose.nodes == sent.bodyPose.nodes);
            EXPECT_NEAR(got.bodyPose.PixelsPerInch(), 8, 0.01);
        }
    }
}

TEST(BodyPoseDetection, DamagedPacketsAreReadErrors) {
    BodyPoseDetection detection;
    detection.frameSize = {1280, 720};
    detection.playerPoseByPlayerIndex = {PlayerPose{people::Standing(200, 300, 8), 1, 0}};
    DataPacketWriter writer;
    detection.Write(writer);
    const std::pair<size_t, int32_t> damages[]{
        {28, 2147483647}, {28, -1}, {40, 2},            // counts of frame times and player indices
        {48, 2},          {48, 0},  {52, 17}, {56, 4},  // poses, nodes, values a node
        {60, 53},         {4, -1},                      // values; the frame's width becomes no number
    };
    for (auto [at, value] : damages) {
        std::vector<uint8_t> bytes = writer.GetBuffer();
        std::memcpy(&bytes[at], &value, 4);
        DataPacketReader reader(bytes);
        BodyPoseDetection read;
        EXPECT_ANY_THROW(read.Read(reader)) << value << " at " << at;
    }
}

TEST(BodyPoseDetection, MeasuresForOthers) {
    BodyPoseDetection detection;
    detection.frameSize = {1280, 720};
    detection.transformInfo = Mirror();
    detection.playerPoseByPlayerIndex = {PlayerPose{people::Standing(640, 180, 8), 1, 0}, std::nullopt,
                                         PlayerPose{people::Standing(900, 180, 8), 1, 2}};
    detection.playerPoseByPlayerIndex[2]->bodyPose.nodes[BodyPose::LeftWrist].isDetected = false;

    std::vector<BodyPoseDetection::Wrists> wrists;
    EXPECT_FALSE(detection.GetPoseWristsAndVerifyAllDetected(wrists, true));
    ASSERT_EQ(wrists.size(), 2u);
    EXPECT_EQ(wrists[0].left, engine::vec2((640 + 52) / 1280.f, (180 + 168) / 720.f));
    EXPECT_FALSE(wrists[1].left);

    EXPECT_FALSE(detection.GetCenter(1));
    EXPECT_FALSE(detection.GetCenter(5));
    EXPECT_FALSE(detection.GetFramePerInch(1, true));
    EXPECT_NEAR(*detection.GetFramePerInch(0, false), 8 / 720.0, 1e-5);
    auto raw = detection.GetObjectTransformedForGameViewport();
    EXPECT_EQ(dynamic_cast<const BodyPoseDetection&>(*raw).GetCenter(0), engine::vec2(640, 540));
    EXPECT_EQ(detection.GetCenter(0), engine::vec2(640, 180));

    BodyPoseNormalizer::Normalize(CoordinateSpace::AspectNormalize, detection);
    EXPECT_EQ(detection.GetCenter(0), engine::vec2(640 / 720.f, 0.75f));
}
