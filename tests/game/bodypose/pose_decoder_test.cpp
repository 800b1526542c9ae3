#include "game/bodypose/pose_decoder.h"

#include <gtest/gtest.h>

#include "game/bodypose/pose_geometry.h"
#include "people.h"

using namespace Lumora;

TEST(PoseDecoder, FaintLimbsAreNobody) {
    const std::pair<int, cv::Point> cells[]{{BodyPose::Chest, {16, 6}},
                                            {BodyPose::RightShoulder, {13, 6}},
                                            {BodyPose::LeftShoulder, {19, 6}},
                                            {BodyPose::RightElbow, {12, 9}},
                                            {BodyPose::RightWrist, {12, 12}}};
    for (float strength : {0.2f, 0.1f}) {
        BodyPose drawn;
        for (auto [node, cell] : cells) drawn.nodes[size_t(node)] = {cell.x * 8 + 4.f, cell.y * 8 + 4.f, true};
        people::Maps maps({256, 144}, {&drawn, 1});
        maps.nodes = cv::Mat::zeros(maps.nodes.size(), maps.nodes.type());
        for (auto [node, cell] : cells) maps.nodes.ptr<float>(cell.y, cell.x)[node] = 0.3f;
        maps.pafs *= strength;

        auto poses = HalixBodyPoseDecoder().DecodePose(maps.nodes, maps.pafs, {256, 144}).bodyPoses;
        if (strength < 0.2f) {
            EXPECT_TRUE(poses.empty());
            continue;
        }
        ASSERT_EQ(poses.size(), 1u);
        const std::pair<int, cv::Point> places[]{{BodyPose::Chest, {131, 51}},
                                                 {BodyPose::RightShoulder, {107, 51}},
                                                 {BodyPose::LeftShoulder, {155, 51}},
                                                 {BodyPose::RightElbow, {99, 75}},
                                                 {BodyPose::RightWrist, {99, 99}}};
        for (auto [node, place] : places) {
            EXPECT_NEAR(poses[0].GetNode(node).x, place.x, 1);
            EXPECT_NEAR(poses[0].GetNode(node).y, place.y, 1);
        }
        EXPECT_FALSE(poses[0].GetNode(BodyPose::Nose).isDetected);
    }
}

TEST(PoseDecoder, FindsEverybodyAtAnySize) {
    for (cv::Size size : {cv::Size(256, 144), cv::Size(336, 189), cv::Size(512, 288), cv::Size(144, 256)}) {
        const float unit = float(std::min(size.width, size.height)) / 100;
        std::vector<BodyPose> crowd{people::Standing(25 * unit, 28 * unit, unit),
                                    people::Standing(70 * unit, 35 * unit, unit * 0.8f)};
        people::Maps maps(size, crowd);
        auto poses = HalixBodyPoseDecoder().DecodePose(maps.nodes, maps.pafs, size).bodyPoses;
        ASSERT_EQ(poses.size(), 2u) << size;
        std::ranges::sort(poses, {}, [](const BodyPose& pose) { return pose.GetNode(BodyPose::Chest).x; });
        for (size_t person = 0; person < 2; ++person)
            for (int node = 0; node <= BodyPose::LeftAnkle; ++node) {
                EXPECT_TRUE(poses[person].GetNode(node).isDetected);
                EXPECT_LT(BodyPoseUtils::NodeDistance(poses[person].GetNode(node), crowd[person].GetNode(node)), 4)
                    << size << " " << BodyPoseConfig::kPoseNodeNames[size_t(node)];
            }
    }
}

TEST(PoseDecoder, ThreeNodesAreNoPerson) {
    BodyPose shoulders = people::Standing(128, 50, 2);
    for (size_t node = BodyPose::LeftElbow; node < shoulders.nodes.size(); ++node) shoulders.nodes[node] = {};
    for (int node : {BodyPose::Nose, BodyPose::RightElbow, BodyPose::RightWrist}) shoulders.nodes[size_t(node)] = {};
    people::Maps maps({256, 144}, {&shoulders, 1});
    auto result = HalixBodyPoseDecoder().DecodePose(maps.nodes, maps.pafs, {256, 144});
    EXPECT_EQ(result.rawNodeLists[BodyPose::Chest].size(), 1u);
    EXPECT_TRUE(result.bodyPoses.empty());
}
