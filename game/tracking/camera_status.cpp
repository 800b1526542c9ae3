#include "game/tracking/camera_status.h"

#include "engine/base/format.h"
#include "engine/ui/text.h"
#include "game/tracking/camera_frame_provider.h"
#include "game/tracking/numeric.h"

template struct engine::Registered<Lumora::CameraStatus>;

namespace Lumora {

void CameraStatus::Fields(engine::FieldList& f) {
    FIELDS(f, camera, text);
}

void CameraStatus::OnUpdate() {
    const HalixCamera* open = camera->GetCamera();
    if (!open || open->HasGone()) {
        text->text = "No camera. Plug one in, or start with --film or --camera test.";
        return;
    }
    const cv::Size size = camera->GetRawFrameSize();
    text->text = engine::Format("{0}   {1}x{2}   {3} pictures a second   {4} dropped", open->Device().deviceName,
                                size.width, size.height, BasicUtils::ToString(open->Fps(), 1), camera->DroppedFrames());
}

}  // namespace Lumora
