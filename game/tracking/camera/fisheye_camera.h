// Stands in for a console's camera: a room of numbered squares through a fisheye lens. Like the real one it straightens
// its picture by itself, as the console's system properties want it.
#pragma once
#include <mutex>

#include "engine/objects/geometry.h"
#include "game/tracking/camera/camera_source.h"

namespace Lumora {

// How a straight view is taken out of a fisheye picture. The shader "Dewarp" does the same.
struct FisheyeProjection {
    float width = 1280, height = 720;               // of the view, in pixels
    float radius = 2024;                            // of the lens's circle, in pixels of the raw picture
    float pitch = 0, yaw = 0, roll = 0, fov = 115;  // degrees
    float zoom = 1;
    float offsetX = 0, offsetY = 0;               // from the raw picture's middle to that of the lens; y is up
    float fisheyeFov = 180;                       // degrees that the lens's circle shows
    float inputWidth = 4048, inputHeight = 3040;  // of the raw picture, in pixels
    void Fields(engine::FieldList& f);

    // Pixels are counted from the lower left corner, rays are those of DewarpUtils.
    engine::vec3 RayAt(engine::vec2 pixel) const;
    engine::vec2 RawPixel(engine::vec3 ray) const;
};

// The system properties by which programs steer the camera, also those that ToPropertyString doesn't know.
std::string_view SyspropName(DewarpProperty property);
DewarpProperty FromSyspropName(std::string_view name);

class FisheyeCamera final : public CameraSource, private IDewarpModule {
public:
    FisheyeCamera();

    // Any thread. What is set counts once `Regen` is written.
    std::string GetSysprop(DewarpProperty property, const std::string& fallback) const;
    void SetSysprop(DewarpProperty property, const std::string& value);

    IDewarpModule* Dewarp() override { return this; }
    void Open(const CameraSpecification& wanted) override;
    bool Read(cv::Mat& frame, const StopSignal& stop) override;
    void Close() override {}

private:
    void SetDewarpParam(DewarpProperty property, float value) override;
    float GetDewarpParam(DewarpProperty property) override;
    void SetDewarpActive(bool isActive) override;
    bool ApplyDewarpSetting(std::function<void()> applied) override;

    void FollowProperties();
    void PrepareStraightening();

    mutable std::mutex mutex_;
    std::map<DewarpProperty, std::string> properties_;
    std::vector<std::function<void()>> applied_;  // who waits until it counts
    int wishes_ = 0;                              // how often `Regen` was written

    // The camera's thread.
    CameraSpecification specification_;
    double nextTime_ = 0;
    cv::Mat raw_, rawPixels_;            // the lens's picture; where each pixel of the straight one lies there
    std::optional<int> followedWishes_;  // none: it has just been opened
    bool isStraight_ = false;
};

// The one among this machine's cameras; null without it. Main thread.
FisheyeCamera* FindFisheyeCamera();

}  // namespace Lumora
