#include "game/bodypose/mirror.h"

#include "game/tracking/camera_frame_provider.h"
#include "game/tracking/global_options.h"

template struct engine::Registered<Lumora::Mirror>;

namespace Lumora {

void Mirror::Fields(engine::FieldList& f) {
    FIELDS(f, detectionManager, text);
}

void Mirror::OnCreate() {
    if (DeviceQuery::CameraDeviceCount() == 0)
        detectionManager->SetProviderType(CvDetectionManager::FrameProviderType::VideoClip);
}

void Mirror::OnUpdate() {
    if (GlobalOptions::Shared().processExternalDetection) {
        text->text = "These movements were recorded";
        return;
    }
    if (detectionManager->frameProviderType != CvDetectionManager::FrameProviderType::Camera) {
        text->text = "No camera found: this is a film";
        return;
    }
    const HalixCamera* camera = detectionManager->cameraFrameProvider->GetCamera();
    text->text = camera && !camera->HasGone() ? camera->Device().deviceName : "The camera has gone";
}

}  // namespace Lumora
