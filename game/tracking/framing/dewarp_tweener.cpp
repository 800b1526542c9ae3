#include "game/tracking/framing/dewarp_tweener.h"

#include "engine/base/log.h"
#include "game/tracking/camera/camera_frame_provider.h"

namespace Lumora {

DewarpTweener::DewarpTweener(CameraFrameProvider& frameProvider) : frameProvider_(frameProvider) {
    frameProvider.halixCameraInitializer = [self = engine::Ref(*this)](HalixCamera& camera) {
        if (self) self->InitializeCamera(camera);
    };
}

void DewarpTweener::InitializeCamera(const HalixCamera& camera) {
    if (!camera.DewarpModule()) {
        hasCameraInitialized_ = true;
        return;
    }
    hasDewarpModule_ = true;
    Send();
}

IDewarpModule* DewarpTweener::GetDewarpModule() const {
    const HalixCamera* camera = frameProvider_ ? frameProvider_->GetCamera() : nullptr;
    return camera ? camera->DewarpModule() : nullptr;
}

void DewarpTweener::ApplyDewarpInfo(const DewarpInfo& dewarpInfo, bool tweening) {
    if (dewarpInfo == target_) {
        DewarpTweeningStart.Raise(target_);
        DewarpTweeningEnd.Raise(target_);
        return;
    }
    ticks_ = 0;
    startTime_ = engine::Frames().Time();
    if (tweening) {
        start_ = current_;
        target_ = dewarpInfo;
        tweening_ = true;
        engine::LogInfo("DewarpTweener: updating DewarpInfo (tweening): {0}", dewarpInfo.ToString());
        return;
    }
    if (std::exchange(tweening_, false)) DewarpTweeningEnd.Raise(target_);
    current_ = start_ = target_ = dewarpInfo;
    engine::LogInfo("DewarpTweener: updating DewarpInfo (stepping): {0}", dewarpInfo.ToString());
    DewarpTweeningStart.Raise(dewarpInfo);
    Send();
}

void DewarpTweener::Update() {
    if (!tweening_ || ++ticks_ % updateInterval != 0) return;
    float tilt = target_.tilt;
    if (std::abs(target_.tilt - current_.tilt) > tiltInterval) {
        const float elapsed = std::min(float(engine::Frames().Time() - startTime_) / tweeningDuration, 1.f);
        tilt = start_.tilt +
               EasingCurveMethods::GetEasingFunc(tweeningEasingCurve)(elapsed) * (target_.tilt - start_.tilt);
    }
    current_ = target_.WithTilt(tilt);
    tweening_ = !(current_ == target_);
    Send();
}

void DewarpTweener::Send() {
    IDewarpModule* module = GetDewarpModule();
    if (!module) {
        engine::LogInfo("DewarpTweener: Cannot apply DewarpInfo: HalixCamera is not ready");
        return;
    }
    if (current_.IsZero()) return;  // nobody has said yet what it should be
    engine::LogInfo("DewarpTweener: applying DewarpInfo: {0}", current_.ToString());
    module->SetDewarpActive(true);
    module->SetDewarpParam(DewarpProperty::Pitch, current_.tilt);
    module->SetDewarpParam(DewarpProperty::Yaw, current_.pan);
    module->SetDewarpParam(DewarpProperty::Fov, current_.fov);
    module->ApplyDewarpSetting([self = engine::Ref(*this), sent = current_] {  // on any thread
        engine::PostToMain([self, sent] {
            if (self) self->HandleApplied(sent);
        });
    });
}

void DewarpTweener::HandleApplied(const DewarpInfo& applied) {
    engine::LogInfo("DewarpTweener: DewarpInfo applied: {0}", applied.ToString());
    hasCameraInitialized_ = true;
    if (applied == target_) DewarpTweeningEnd.Raise(applied);
}

}  // namespace Lumora
