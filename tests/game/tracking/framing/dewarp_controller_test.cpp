/*
 * Checks how tilt estimates become camera settings, from the controller inside a running pipeline
 * down to the tweener that glides between two tilts. A fake camera records each setting applied
 * and keeps the callback, and a fake calculator supplies whatever estimate the test has set. The
 * pipeline fixture advances clock, loop and detections together and decides when the camera
 * confirms. The tests compare the recorded settings with what the game heard and when.
 */
#include "game/tracking/framing/dewarp_controller.h"

#include <gtest/gtest.h>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "game/tracking/camera/camera_frame_provider.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/framing/dewarp_tweener.h"

using namespace Lumora;

namespace {

// Takes no pictures, but remembers what it is told.
struct TiltingCamera : CameraSource, IDewarpModule {
    std::vector<DewarpInfo> told;
    std::function<void()> applied;  // to confirm the last one
    // Indexed by property; the last enumerator serves as the size.
    std::array<float, size_t(DewarpProperty::UNKOWN)> values{};

    TiltingCamera() { specifications = {{1280, 720, 30}}; }
    IDewarpModule* Dewarp() override { return this; }
    void Open(const CameraSpecification&) override {}
    // Waits on the stop signal instead of returning at once, so that a reading loop neither spins
    // nor outlives a stop.
    bool Read(cv::Mat&, const StopSignal& stop) override {
        stop.WaitForFile(-1, 1000);
        return false;
    }
    void Close() override {}
    void SetDewarpParam(DewarpProperty property, float value) override { values[size_t(property)] = value; }
    float GetDewarpParam(DewarpProperty property) override { return values[size_t(property)]; }
    void SetDewarpActive(bool) override {}
    // Settings are recorded when applied, not when single parameters change. The callback is kept
    // rather than called, and a newer one replaces one that was not yet confirmed.
    bool ApplyDewarpSetting(std::function<void()> callback) override {
        using enum DewarpProperty;
        told.push_back({GetDewarpParam(Pitch), GetDewarpParam(Yaw), GetDewarpParam(Fov)});
        applied = std::move(callback);
        return true;
    }
};

// Without a tilt the estimate is left untouched, yet the call still reports success.
struct Estimates : IDewarpCalculator {
    std::optional<float> tilt;
    bool needsRecovery = false;
    void SetNumOfPlayers(int) override {}
    void HandleCvDetection(const std::shared_ptr<CvDetection>&) override {}
    bool EstimateDewarpInfo(AutoTiltPriority, const DewarpInfo& current, std::optional<DewarpInfo>& estimate,
                            bool& recovery) override {
        if (tilt) estimate = current.WithTilt(*tilt);
        recovery = needsRecovery;
        return true;
    }
};

struct AutoTilt : testing::Test {
    engine::LogCapture log;
    engine::ManualClock clock;
    engine::FrameLoop loop;
    engine::World world{loop};
    std::shared_ptr<TiltingCamera> camera = std::make_shared<TiltingCamera>();
    std::shared_ptr<Estimates> estimates = std::make_shared<Estimates>();
    CameraFrameProvider& provider = world.Root().AddChild("camera").Add<CameraFrameProvider>();

    AutoTilt() {
        clock.steadySeconds = 100;
        // Has to be in place before a provider starts, so that it finds the fake camera and no
        // real device.
        DeviceQuery::UseSources([this] { return DeviceQuery::Sources{camera}; });
        provider.autoStart = false;
    }
};

// With a manager that tilts when it starts, and 30 detections a second.
struct TiltingPipeline : AutoTilt {
    engine::Ref<CvDetectionManager> manager;
    DewarpController& controller = CvDetectionManager::GetDewarpController();
    int heard = 0, confirmed = 0, confirmedBefore = 0;  // before the game heard the first detection

    TiltingPipeline() {
        engine::Node& node = world.Root().AddChild("tracking");
        // Kept inactive while it is configured, so that the manager first starts with all its
        // settings and the fake calculator in place.
        node.SetActive(false);
        manager = node.Add<CvDetectionManager>();
        manager->cameraFrameProvider = provider;
        manager->dynamicDewarpConfig.autoTiltOnStart = true;
        manager->dynamicDewarpConfig.continuousAutoTiltMode = ContinuousAutoTiltMode::Recovery;
        // Notes how many settings the camera had confirmed at the moment the game heard its first
        // detection.
        manager->captureCvDetection.Add(*manager, [this](auto&) {
            if (heard++ == 0) confirmedBefore = confirmed;
        });
        manager->SetDewarpCalculator(estimates);
        node.SetActive(true);
    }
    // The camera confirms only after the detection was handled, so the controller can act on the
    // answer from the next detection on.
    void Detect(double seconds, bool confirms = true) {
        for (double passed = 0; passed < seconds; passed += 1. / 30) {
            clock.steadySeconds += 1. / 30;
            loop.Run(1. / 30);
            manager->HandleCvDetection(std::make_shared<CvDetection>());
            if (!confirms || !camera->applied) continue;
            // Emptied before the call, because the callback may apply another setting and store a
            // new callback, which clearing afterwards would lose.
            std::exchange(camera->applied, nullptr)();
            ++confirmed;
        }
    }
};

}  // namespace

TEST_F(TiltingPipeline, TiltsOnceThenLetsTheGameHear) {
    estimates->tilt = -7.5f;
    Detect(10);
    // The camera is first set level, then tilted. With steps of 3, -7.5 lies halfway between -6
    // and -9, and -6 is taken.
    EXPECT_EQ(camera->told, (std::vector<DewarpInfo>{{0, 0, 110}, {-6, 0, 110}}));
    EXPECT_EQ(confirmedBefore, 2);
    // Ten seconds bring about 300 detections, so only around the first second may be held back.
    EXPECT_GT(heard, 270);
    EXPECT_EQ(controller.State(), DewarpControllerState::Stable);

    estimates->tilt = 20;  // as far as it may go with half a body
    Detect(2);
    EXPECT_EQ(camera->told.size(), 2u);  // nobody falls out of the picture
    // In this mode a new estimate alone moves nothing; the same 20 is acted on once recovery is
    // asked for, and is then limited to 6.
    estimates->needsRecovery = true;
    Detect(5);
    ASSERT_EQ(camera->told.size(), 3u);
    EXPECT_EQ(camera->told.back().tilt, 6);
}

TEST_F(TiltingPipeline, ACameraThatNeverAnswersHoldsNobodyUp) {
    // The callbacks stay unanswered, so detections can only get through if the controller stops
    // waiting by itself.
    Detect(2.5, false);
    EXPECT_GT(heard, 0);
    EXPECT_EQ(controller.DebugGetStableTilt(), 0);
    manager->StopRunning();
    manager->dynamicDewarpConfig.tiltAngleStepSize = 0;  // would divide by zero
    manager->StartRunning();
    // Starting replaces the zero step with 3.
    EXPECT_EQ(controller.settings.tiltAngleStepSize, 3);
}

TEST_F(TiltingPipeline, FollowsThePlayersWhileTheyAreFramed) {
    estimates->tilt = -7.5f;
    manager->dynamicDewarpConfig.continuousAutoTiltMode = ContinuousAutoTiltMode::Tracking;
    manager->dynamicDewarpConfig.continuousAutoTiltTweening = true;
    Detect(3);
    estimates->tilt = -17;
    Detect(4);
    EXPECT_GT(camera->told.size(), 5u);  // it glides
    // -17 goes to the nearest multiple of 3.
    EXPECT_EQ(camera->told.back().tilt, -18);
    // Sorted this way means that no tilt is higher than the one before it, so the glide does not
    // swing back.
    EXPECT_TRUE(
        std::is_sorted(camera->told.begin(), camera->told.end(), [](auto& a, auto& b) { return a.tilt > b.tilt; }));
}

TEST_F(AutoTilt, GlidesToItsTarget) {
    DewarpTweener tweener(provider);
    std::vector<std::string> events;
    engine::Owner owner;
    tweener.DewarpTweeningStart.Add(owner, [&](const DewarpInfo& to) { events.push_back("to " + to.ToString()); });
    tweener.DewarpTweeningEnd.Add(owner, [&](const DewarpInfo& at) { events.push_back("at " + at.ToString()); });
    auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            loop.Run(1. / 60);
            // The tweener is not part of the world, so it has to be updated by hand after each
            // frame.
            tweener.Update();
        }
    };
    provider.StartRunning();
    run(2);
    EXPECT_TRUE(camera->told.empty());  // nobody has said yet what it should be
    tweener.ApplyDewarpInfo({0, 0, 110}, false);
    // Forgets the immediate setting, so that only the steps of the glide are counted.
    camera->told.clear();
    tweener.ApplyDewarpInfo({-12, 0, 110}, true);
    run(200);
    ASSERT_EQ(camera->told.size(), 13u);
    // The steps follow 12 * (1 - (1 - t)^3) with t growing by 0.05: 0.05 gives 1.7115, 0.1 gives
    // 3.252 and the twelfth, 0.6, gives 11.232. The thirteenth is the target itself rather than
    // 11.4855.
    EXPECT_NEAR(camera->told[0].tilt, -1.7115, 1e-4);
    EXPECT_NEAR(camera->told[1].tilt, -3.252, 1e-4);
    EXPECT_NEAR(camera->told[11].tilt, -11.232, 1e-4);
    EXPECT_EQ(camera->told[12].tilt, -12);

    tweener.ApplyDewarpInfo({0, 0, 110}, true);
    // Four seconds pass without an update. Six more frames must then be enough to arrive, so
    // progress has to follow time and not the number of updates.
    for (int i = 0; i < 12; ++i) loop.Run(1. / 3);  // a stall
    run(6);
    EXPECT_EQ(camera->told.back().tilt, 0);
    events.clear();
    // No frame runs between these calls, so the events come from the calls alone. The interrupted
    // glide ends first and names its target 6, although the camera was still at 0.
    tweener.ApplyDewarpInfo({6, 0, 110}, true);
    tweener.ApplyDewarpInfo({3, 0, 110}, false);
    tweener.ApplyDewarpInfo({3, 0, 110}, false);
    EXPECT_EQ(events,
              (std::vector<std::string>{"at (6, 0, 110)", "to (3, 0, 110)", "to (3, 0, 110)", "at (3, 0, 110)"}));
}
