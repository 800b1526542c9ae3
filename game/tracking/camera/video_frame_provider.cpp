#include "game/tracking/camera/video_frame_provider.h"

#include "engine/base/log.h"
#include "engine/program/content.h"
#include "game/tracking/image_utils.h"

template struct engine::Registered<Lumora::VideoFrameProvider>;

namespace Lumora {

void VideoFrameProvider::Fields(engine::FieldList& f) {
    FrameProvider::Fields(f);
    FIELDS(f, video);
}

void VideoFrameProvider::StartRunning() {
    PrepareViewport();
    internalShouldFlipH = true;
    if (!HasVideo()) return;
    if (!film_ || filmName_ != video) {
        try {
            film_ = Film::Open(engine::AssetFolder() / video);
            filmName_ = video;
            time_ = 0;
        } catch (const std::exception& error) {
            engine::LogError("{0}", error.what());
            film_.reset();
        }
    }
    isPlaying_ = film_ != nullptr;
    shown_ = -1;
}

void VideoFrameProvider::OnUpdate() {
    if (!isPlaying_) return;
    const auto next = int64_t(time_ * film_->fps);  // a film of one picture shows it again and again
    time_ += engine::Frames().Delta();
    if (std::exchange(shown_, next) == next) return;

    film_->Read(int(next % film_->length), rawFrame_);
    OpenCVUtils::WriteTexture(previewTexture_, rawFrame_);
    OnUpdatePreviewTexture(previewTexture_);
    OnUpdateRawFrame(rawFrame_, CurrentSettings());
}

}  // namespace Lumora
