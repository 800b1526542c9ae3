#include "game/bodypose/body_pose_detection_manager.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "game/tracking/camera/camera_frame_provider.h"
#include "game/tracking/camera/test_camera.h"
#include "game/tracking/camera/video_frame_provider.h"
#include "game/tracking/framing/dewarp_controller.h"
#include "game/tracking/framing/dewarp_tweener.h"
#include "scripted_detector.h"

using namespace Lumora;

namespace {

struct Shifter : PosePostProcessor {
    std::shared_ptr<BodyPoseDetection> PostProcess(std::shared_ptr<BodyPoseDetection> detection) override {
        detection->playerPoseByPlayerIndex[0]->bodyPose.nodes[BodyPose::Chest].x = -1;
        return detection;
    }
};

struct PoseManager : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop frames;
    engine::World world{frames};
    CvDetectionManager& pipeline = world.Root().Add<CvDetectionManager>();
    std::shared_ptr<ScriptedDetector> detector = std::make_shared<ScriptedDetector>();
    engine::Ref<BodyPoseDetectionManager> manager;
    engine::Owner owner;
    std::vector<std::string> told;
    int enginesMade = 0;
    double time = 0;

    PoseManager() {
        detector->people = {people::Standing(128, 50, 1.4f, FrameSpace::Process)};
        pipeline.frameProviderType = CvDetectionManager::FrameProviderType::VideoClip;
        pipeline.videoFrameProvider = world.Root().Add<VideoFrameProvider>();
        engine::Node& node = world.Root().AddChild("poses");
        node.SetActive(false);
        manager = node.Add<BodyPoseDetectionManager>();
        manager->coreDetectionManager = pipeline;
        manager->shouldDetect = true;
        manager->createDetector = [this, create = ScriptedDetector::Creator(detector)](auto&&... arguments) {
            ++enginesMade;
            return create(arguments...);
        };
        node.SetActive(true);
        Frame();  // the first one builds the engine
        Frame();
    }
    void Frame(ProcessFrame frame = CameraFrame()) {
        frames.Run(1 / 30.0);
        pipeline.captureProcessFrame.Raise(frame, false, time += 1 / 30.0);
        frames.Run(1 / 30.0);
    }
    void Subscribe() {
        auto note = [this](const char* what) { return [this, what](auto&) { told.push_back(what); }; };
        manager->captureCvDetection.Add(owner, [this](auto&) {
            const cv::Rect crop = pipeline.GetFrameProvider()->overrideProcessFrameCrop;
            told.push_back(crop.empty() ? "pipeline without crop" : "pipeline");
        });
        manager->captureBodyPoseDetection.Add(owner, note("raw"));
        manager->captureBodyPoseDetectionWithPostProcessing.Add(owner, note("post-processed"));
        manager->captureAspectNormalizedDetection.Add(owner, note("aspect-normalised"));
        manager->captureGameViewportInput.Add(owner, note("viewport input"));
    }
    using Told = std::vector<std::string>;
};

}  // namespace

TEST_F(PoseManager, TellsEverybodyInOrder) {
    Subscribe();
    Frame();
    EXPECT_EQ(told, (Told{"pipeline", "raw", "aspect-normalised", "viewport input"}));  // no post-processor yet

    manager->posePostProcessor = manager->GetNode().Add<Shifter>();
    told.clear();
    Frame();
    EXPECT_EQ(told, (Told{"pipeline", "raw", "post-processed", "aspect-normalised", "viewport input"}));
    EXPECT_GT(manager->latestBodyPoseDetection->GetPlayerPose(0)->bodyPose.GetNode(BodyPose::Chest).x, 0);
}

TEST_F(PoseManager, BuildsANewEngineOnlyWhenItMust) {
    auto frameOf = [](cv::Size size) {
        ProcessFrame frame = CameraFrame();
        frame.frame = cv::Mat(size, CV_8UC4, cv::Scalar::all(0));
        return frame;
    };
    EXPECT_EQ(enginesMade, 1);
    Frame(frameOf({257, 144}));  // nearly the same shape
    Frame(frameOf({0, 0}));
    EXPECT_EQ(enginesMade, 1);

    pipeline.numOfPlayers = 2;
    Subscribe();
    Frame();
    EXPECT_EQ(enginesMade, 2);
    Frame();
    EXPECT_EQ(std::ranges::count(told, "raw"), 1);  // the old engine is silent from the moment it is replaced
    EXPECT_EQ(manager->latestBodyPoseDetection->NumOfPlayers(), 2);

    manager->Reload();
    Frame();
    EXPECT_EQ(enginesMade, 3);
    manager->shouldDetect = false;
    told.clear();
    Frame();
    Frame();
    EXPECT_EQ(told, Told());
}

TEST_F(PoseManager, PublishesDetectionsFromPackets) {
    DataPacketWriter writer;
    manager->latestBodyPoseDetection->Write(writer);
    Subscribe();
    manager->shouldDetect = false;
    frames.Run(0.1);
    pipeline.receivedDataPacket.Raise(DataPacket(writer.GetBuffer()));
    EXPECT_EQ(told, (Told{"pipeline without crop", "raw", "aspect-normalised", "viewport input"}));
    EXPECT_EQ(manager->latestBodyPoseDetection->NumDetectedPlayers(), 1);
}

TEST_F(PoseManager, PacketsNameTheirPlayersAndMayComeFromRecordings) {
    pipeline.numOfPlayers = 2;
    BodyPoseDetection detection;
    detection.frameSize = {1280, 720};
    detection.playerPoseByPlayerIndex = {{}, PlayerPose{people::Standing(900, 200, 5), 100, 1}};
    DataPacketWriter writer;
    detection.Write(writer);
    double latest = 0;
    for (int i = 0; i < 3; ++i) {  // the same old picture again and again
        manager->ProcessDataPacketIfNeeded(DataPacket(writer.GetBuffer()));
        ASSERT_EQ(manager->latestBodyPoseDetection->NumOfPlayers(), 2);
        EXPECT_FALSE(manager->latestBodyPoseDetection->GetPlayerPose(0));
        const PlayerPose* player = manager->latestBodyPoseDetection->GetPlayerPose(1);
        ASSERT_TRUE(player);
        EXPECT_GT(player->frameTime, std::exchange(latest, player->frameTime));
    }
}

TEST_F(PoseManager, OnlyThePipelineIsToldWhileTheCameraTilts) {
    auto camera = std::make_shared<TestCamera>();
    camera->canDewarp = true;
    camera->dewarpDelay.reset();
    DeviceQuery::UseSources([&] { return DeviceQuery::Sources{camera}; });
    auto& provider = world.Root().AddChild("camera").Add<CameraFrameProvider>();
    DewarpTweener tweener(provider);
    frames.Run(0.01);
    frames.Run(0.01);
    ASSERT_TRUE(tweener.GetDewarpModule());
    Subscribe();
    DewarpController& controller = CvDetectionManager::GetDewarpController();
    controller.settings.autoTiltOnStart = true;
    controller.StartRunning(tweener);
    Frame();
    EXPECT_EQ(told, Told{"pipeline"});
    controller.StopRunning();  // whatever state it is in
    Frame();
    EXPECT_EQ(std::ranges::count(told, "raw"), 1);
}

TEST_F(PoseManager, DrawsWhatItKnowsOnTheDebugFrame) {
    auto drawnPixels = [this](bool shouldRender) {
        manager->renderSettings = {shouldRender, 2, 3};
        Frame();
        cv::Mat frame(144, 256, CV_8UC4, cv::Scalar::all(0)), grey;
        std::vector<std::string> lines;
        pipeline.drawOnDebugFrame.Raise(frame, false);
        pipeline.addDebugLines.Raise(lines);
        EXPECT_EQ(lines.size(), shouldRender ? 4u : 0u);
        cv::extractChannel(frame, grey, 1);
        return cv::countNonZero(grey);
    };
    EXPECT_EQ(drawnPixels(false), 0);
    EXPECT_GT(drawnPixels(true), 300);
}
