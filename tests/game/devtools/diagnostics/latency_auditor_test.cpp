#include "game/devtools/diagnostics/latency_auditor.h"

#include <gtest/gtest.h>

#include <opencv2/core.hpp>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/program/content.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/tracking/camera/camera_frame_provider.h"
#include "game/tracking/latency_audit.h"

TEST(AuditUtils, LookAtTheMiddleOfThePicture) {
    cv::Mat picture(20, 30, CV_8UC4, cv::Scalar(255, 0, 0, 255));
    picture(cv::Rect(10, 5, 10, 10)).setTo(cv::Scalar(10, 20, 25, 255));
    EXPECT_EQ(Lumora::AuditUtils::CalculateAverageDifference(picture, 10), -15);
    EXPECT_EQ(Lumora::AuditUtils::CalculateAverageIntensity(picture, 10), 10);
    EXPECT_EQ(Lumora::AuditUtils::CalculateAverageDifference(picture, 0), 0);
}

// A camera with 30 pictures a second looks at the field and shows it 105 ms later.
TEST(LatencyAuditor, MeasuresADistantCamera) {
    engine::LogCapture log;
    engine::ManualClock clock;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::AddContent(library);
    engine::World world{loop};
    auto& camera = world.Root().AddChild("camera").Add<Lumora::CameraFrameProvider>();
    camera.autoStart = false;
    auto& auditor = Instantiate(*library.Load<Lumora::LatencyAuditor>("devtools/latency_auditor"), world.Root());
    loop.Run(1. / 60);
    EXPECT_EQ(auditor.latencyText->text, "E2E mode (w/ Pose): -");
    auditor.toggleModeButton->clicked.Raise();
    EXPECT_EQ(auditor.latencyText->text, "G2G mode (w/o Pose): -");

    std::vector<engine::vec4> shown;  // in each frame
    for (size_t frame = 0; frame < 60 * 6; ++frame) {
        clock.steadySeconds = double(frame) / 60;
        constexpr size_t delay = 7;  // the first frame that is 105 ms later
        if (frame % 2 == 0 && frame >= delay) {
            const engine::vec4 seen = shown[frame - delay] * 255.f;
            camera.cameraFrameReceived.Raise(cv::Mat(20, 20, CV_8UC4, cv::Scalar(seen.r, seen.g, seen.b, 255)));
        }
        loop.Run(1. / 60);
        shown.push_back(auditor.flipRegion->color);
    }
    EXPECT_EQ(auditor.latencyText->text, "[G2G] avg: 133 ms, std: 0 ms");
}
