// A camera that draws its pictures: a clock for eyes and tests. Each corner has its own colour, so that a turned or
// mirrored picture shows: seen from the camera red is top left, green top right, blue bottom left, white bottom right.
#pragma once
#include <atomic>
#include <mutex>

#include "game/tracking/camera/camera_source.h"

namespace Lumora {

class TestCamera : public CameraSource, private IDewarpModule {
public:
    explicit TestCamera(std::string name = "Test camera",
                        std::vector<CameraSpecification> specifications = {{1280, 720, 30}, {640, 480, 60}});

    // Set them before it is opened.
    bool isPermitted = true;
    bool canDewarp = false;                    // tilts its picture: `Pitch` in degrees moves it up or down
    std::optional<double> dewarpDelay = 0.03;  // seconds until it confirms; none: never

    std::atomic<bool> isUnplugged = false;
    std::atomic<int> framesRead = 0;
    bool IsOpen() const { return isOpen_; }

    CameraTrouble Trouble() const override { return isPermitted ? CameraTrouble::None : CameraTrouble::NotPermitted; }
    IDewarpModule* Dewarp() override { return canDewarp ? this : nullptr; }
    void Open(const CameraSpecification& wanted) override;
    bool Read(cv::Mat& frame, const StopSignal& stop) override;
    void Close() override { isOpen_ = false; }

private:
    void SetDewarpParam(DewarpProperty property, float value) override { wanted_[size_t(property)] = value; }
    float GetDewarpParam(DewarpProperty property) override { return wanted_[size_t(property)]; }
    void SetDewarpActive(bool isActive) override { isDewarpActive_ = isActive; }
    bool ApplyDewarpSetting(std::function<void()> applied) override;
    void ApplyDueDewarp();

    std::atomic<bool> isOpen_ = false;
    CameraSpecification specification_;
    double nextTime_ = 0;
    int number_ = 0;

    std::array<float, size_t(DewarpProperty::UNKOWN) + 1> wanted_{};  // main thread
    std::atomic<bool> isDewarpActive_ = false;
    std::mutex mutex_;
    double applyTime_ = 0;
    std::optional<float> pitchToApply_;
    std::function<void()> applied_;
    float pitch_ = 0;  // in effect
};

}  // namespace Lumora
