#include "game/gameplay/metrics_tracker.h"

#include <gtest/gtest.h>

#include "engine/async/catch_up.h"
#include "engine/objects/world.h"
#include "engine/program/pictures.h"

using namespace Durazi;

TEST(Performance, IsMeasuredWhileAGameIsTracked) {
    engine::FrameLoop frames;
    engine::World world(frames);
    auto& stats = world.Root().Add<PerfStats>();
    auto& poses = world.Root().Add<Lumora::BodyPoseDetectionManager>();
    auto& tracker = world.Root().Add<MetricsTracker>();
    tracker.renderingFPS = stats;
    tracker.bodyPoseDetectionManager = poses;
    auto run = [&](double seconds, double frameRate) {
        for (int i = 0; i < int(seconds * frameRate); ++i) {
            engine::CatchUp(1 / frameRate);
            engine::ShownPictures().Add({float(1 / frameRate), 0});
        }
    };
    auto detect = [&](int count, double seconds) {
        auto detection = std::make_shared<Lumora::BodyPoseDetection>();
        detection->frameSize = {1280, 720};
        detection->runningTimeInSeconds = seconds;
        for (int i = 0; i < count; ++i) poses.captureBodyPoseDetection.Raise(detection);
    };
    run(11, 60);
    detect(51, 0.1);
    EXPECT_EQ(tracker.Rendering().max, -1) << "nobody plays yet";
    EXPECT_EQ(tracker.Detection().average, 10);
    EXPECT_EQ(tracker.Detection().max, -1);
    EXPECT_EQ(tracker.FrameWidth(), 1280);

    tracker.StartTracking();
    run(11, 5);  // the game runs several frames for each picture
    run(11, 30);
    run(11, 100);
    tracker.StopTracking();
    run(11, 2);
    EXPECT_EQ(tracker.Rendering().min, 5);
    EXPECT_EQ(tracker.Rendering().max, 100);
    EXPECT_GT(tracker.MemoryNow().allocated, 1);
}
