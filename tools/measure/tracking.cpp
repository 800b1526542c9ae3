// From the camera to the detectors.
#include <semaphore>
#include <thread>

#include "engine/base/log.h"
#include "game/tracking/camera/camera_frame_provider.h"
#include "game/tracking/camera/test_camera.h"
#include "tests/game/bodypose/people.h"
#include "tools/measure/figure.h"

using namespace std::chrono_literals;
using namespace Lumora;

namespace {

// Takes a picture whenever somebody presses.
struct PressedCamera : CameraSource {
    PressedCamera() { specifications = {{1280, 720, 30}}; }
    void Open(const CameraSpecification&) override {}
    bool Read(cv::Mat& frame, const StopSignal& stop) override {
        frame.create(720, 1280, CV_8UC4);
        while (!shutter.try_acquire_for(20ms))
            if (stop.IsRaised()) return false;
        return true;
    }
    void Close() override {}
    std::counting_semaphore<> shutter{0};
};

// A scene with this camera and one detector.
struct Tracking {
    explicit Tracking(std::shared_ptr<CameraSource> camera) {
        DeviceQuery::UseSources([camera] { return DeviceQuery::Sources{camera}; });
        provider.processFrameShorterEdgeLength = int(people::GameScale());
        provider.captureProcessFrame.Add(world, [this](const ProcessFrame&) {
            called.release();
            std::this_thread::sleep_for(work);
        });
        loop.Run(0.01);  // starts it
    }
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::World world{loop};
    CameraFrameProvider& provider = world.Root().AddChild("camera").Add<CameraFrameProvider>();
    std::chrono::milliseconds work{0};  // of the detector
    std::counting_semaphore<> called{0};
};

const Figure conversion("a frame of 1280x720 made a process frame", 1ms, [](auto& state) {
    const cv::Mat raw(720, 1280, CV_8UC4, cv::Scalar(10, 20, 30, 255));
    ConversionSettings settings;
    settings.flipH = true;
    settings.processFrameShorterEdgeLength = int(people::GameScale());
    ProcessFrame frame;
    for (auto _ : state) ConvertFrame(raw, settings, frame);
});

const Figure delivery("from the camera's callback to the detector's call", 3ms, [](auto& state) {
    auto camera = std::make_shared<PressedCamera>();
    Tracking tracking(camera);
    for (auto _ : state) {
        camera->shutter.release();
        tracking.called.acquire();
        state.PauseTiming();
        tracking.provider.WaitForHandlers();
        state.ResumeTiming();
    }
});

const Figure slowDetector("each frame that a detector of 100 ms handles, of 30 a second", 1000ms / 7, [](auto& state) {
    Tracking tracking(std::make_shared<TestCamera>());
    tracking.work = 100ms;
    tracking.called.acquire();
    for (auto _ : state) tracking.called.acquire();
});

}  // namespace
