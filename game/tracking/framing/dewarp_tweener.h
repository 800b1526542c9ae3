// Writes the automatic tilt to a camera that can tilt its picture: at once, or gliding.
#pragma once
#include "engine/objects/object.h"
#include "game/tracking/framing/dewarp.h"
#include "game/tracking/motion/easing.h"

namespace Lumora {

class CameraFrameProvider;
class HalixCamera;
class IDewarpModule;

class DewarpTweener final : public engine::Object {
public:
    static constexpr float tiltInterval = 1;      // degrees: what is left to glide when it jumps to the end
    static constexpr float tweeningDuration = 2;  // seconds
    static constexpr int updateInterval = 6;      // frames between two values: cameras are slow
    static constexpr EasingCurve tweeningEasingCurve = EasingCurve::EaseOutCubic;

    explicit DewarpTweener(CameraFrameProvider& frameProvider);

    void ApplyDewarpInfo(const DewarpInfo& dewarpInfo, bool tweening);
    void Update();  // once a frame

    engine::Event<const DewarpInfo&> DewarpTweeningStart, DewarpTweeningEnd;  // towards a value; there, says the camera

    IDewarpModule* GetDewarpModule() const;                    // of the camera that is open now; null: it can't tilt
    bool HasDewarpModule() const { return hasDewarpModule_; }  // there was a camera that can tilt
    bool HasCameraInitialized() const { return hasCameraInitialized_; }  // it has confirmed a value, or can't tilt

private:
    void InitializeCamera(const HalixCamera& camera);
    void Send();
    void HandleApplied(const DewarpInfo& applied);

    engine::Ref<CameraFrameProvider> frameProvider_;
    bool hasDewarpModule_ = false, hasCameraInitialized_ = false, tweening_ = false;
    DewarpInfo target_, current_, start_;  // `current_` is what was sent last
    int ticks_ = 0;                        // frames since the last new target
    double startTime_ = 0;                 // seconds
};

}  // namespace Lumora
