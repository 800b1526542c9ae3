#include "game/bodypose/mirror.h"

#include "game/core/localization.h"
#include "game/tracking/camera/camera_frame_provider.h"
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
    const CameraFrameProvider& provider = *detectionManager->cameraFrameProvider;
    if (const CameraTrouble trouble = provider.Trouble(); trouble != CameraTrouble::None)
        text->text = Durazi::TableNameMethods::GetLocalizedString(std::string(WordsFor(trouble).first));
    else if (provider.GetCamera())
        text->text = provider.GetCamera()->Device().deviceName;
}

}  // namespace Lumora
