// A back end for tests that sees the people it is told of, by way of the real decoder.
#pragma once
#include <atomic>

#include "game/bodypose/body_pose_detection_engine.h"
#include "people.h"

class ScriptedDetector : public Lumora::HalixBodyPoseDetectorBase {
public:
    ScriptedDetector() : HalixBodyPoseDetectorBase({256, 144}) {}

    std::vector<Lumora::BodyPose> people;  // in pixels of the process frame
    std::atomic<int> predictions = 0, jumps = 0;
    std::atomic<bool> fails = false;

    Lumora::BodyPoseResult Predict(const cv::Mat& frame) override {
        ++predictions;
        if (fails) throw std::runtime_error("no power");
        people::Maps maps(frame.size(), people);
        return decoder_.DecodePose(maps.nodes, maps.pafs, frame.size());
    }
    void ForgetPeople() override { ++jumps; }

    static Lumora::BodyPoseDetectionEngine::CreateDetector Creator(std::shared_ptr<ScriptedDetector> detector) {
        return [detector](const engine::Owner&, auto, auto, auto) {
            engine::TaskSource<std::shared_ptr<HalixBodyPoseDetectorBase>> source;
            source.Set(detector);
            return source.GetTask();
        };
    }
};

// A camera picture of 1280x720, seen in a mirror, of which the process frame shows a part.
inline Lumora::ProcessFrame CameraFrame(cv::Rect crop = {0, 0, 1280, 720}) {
    Lumora::ProcessFrame frame;
    frame.frame = cv::Mat(144, 256, CV_8UC4, cv::Scalar(90, 90, 90, 255));
    auto& info = frame.transformInfo;
    info.rawFrameSize = info.displayFrameSize = cv::Size2d(1280, 720);
    info.processFrameSize = cv::Size2d(256, 144);
    info.defaultProcessFrameCrop = info.displayFrameCrop = cv::Rect(0, 0, 1280, 720);
    info.processFrameCrop = crop;
    info.processFrameFlipH = info.processFrameFlipV = info.displayFrameFlipH = info.displayFrameFlipV = true;
    return frame;
}
