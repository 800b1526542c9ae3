/*
 * Holds what sources of frames share. PrepareViewport sets up the cut of the picture,
 * CurrentSettings gathers everything a conversion needs, and OnUpdateRawFrame converts with just
 * those settings, so it needn't look at the options or the viewport from another thread. Previews
 * take their own way and are cut with the settings of the moment.
 */
#include "game/tracking/camera/frame_provider.h"

#include "engine/base/log.h"
#include "engine/graphics/texture.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/framing/game_viewport.h"

namespace Lumora {

void FrameProvider::Fields(engine::FieldList& f) {
    FIELDS(f, autoStart, cropPercentage, cropPaddingOnBottomPercentage, shouldApplyExtraFlipH, shouldApplyExtraFlipV);
}

void FrameProvider::OnStart() {
    if (autoStart) StartRunning();
}

void FrameProvider::PrepareViewport() {
    persistedViewportAdjustment->Reload();
    // A new viewport each time, so that the crop added below doesn't pile up over several starts.
    viewport_ = FrameViewport({persistedViewportAdjustment, additionalViewportAdjustment});
    if (cropPercentage <= 0) {
        engine::LogWarning("Invalid cropPercentage: {0}", cropPercentage);
    } else if (cropPercentage < 100) {
        float kept = cropPercentage / 100, below = std::clamp(cropPaddingOnBottomPercentage / 100, 0.f, 1.f);
        auto crop = std::make_shared<TransientFrameViewportAdjustment>();
        // Keeping 80 percent gives a scale of 1.25. The shift is 0.1 with no padding below, 0 with
        // 50 percent and -0.1 with 100.
        crop->SetValue({0, (1 - kept) * (0.5f - below), 1 / kept});
        viewport_.AddAdjustment(std::move(crop));
    }
    auto [width, height] = GlobalOptions::Shared().frameResolution;
    resolution = {width, height};
}

ConversionSettings FrameProvider::CurrentSettings() const {
    ConversionSettings settings;
    settings.aspectRatio = ProcessFrameAspectRatioExtension::GetValue(GlobalOptions::Shared().processFrameAspectRatio);
    settings.adjustments = viewport_.Values();
    settings.processFrameShorterEdgeLength = processFrameShorterEdgeLength;
    settings.overrideProcessFrameCrop = overrideProcessFrameCrop;
    settings.flipH = ShouldFlipH();
    settings.flipV = !shouldApplyExtraFlipV;
    const GameViewportController& gameViewport = CvDetectionManager::GetGameViewportController();
    if (gameViewport.isActive && gameViewport.displayStrategy == GameViewportDisplayStrategy::CropFrame)
        settings.displayCrop = gameViewport.viewport;
    return settings;
}

void FrameProvider::OnUpdateRawFrame(const cv::Mat& rawFrame, const ConversionSettings& settings) {
    // Stored before the event, so a handler that asks for the raw size gets that of its own frame.
    rawWidth_ = rawFrame.cols, rawHeight_ = rawFrame.rows;
    ConvertFrame(rawFrame, settings, processFrame_);
    captureProcessFrame.Raise(processFrame_);
}

void FrameProvider::OnUpdatePreviewTexture(const std::shared_ptr<engine::Texture>& previewTexture) {
    // Calling an empty std::function throws, so it is checked first.
    if (shouldPauseUpdatingPreviewTexture && shouldPauseUpdatingPreviewTexture()) return;
    const cv::Rect whole(0, 0, previewTexture->width, previewTexture->height);
    cv::Rect crop = GeneratePreviewCrop(whole.size(), CurrentSettings()) & whole;
    // A cut that lies wholly outside the texture would leave nothing to show, so the whole is
    // shown instead. In that case the texture is passed on as it is, without copying pixels.
    if (crop.empty()) crop = whole;
    if (crop != whole) OpenCVUtils::WriteTexture(cropTexture_, OpenCVUtils::PixelsOf(*previewTexture)(crop));
    capturePreviewTextureAdvanced.Raise(crop == whole ? previewTexture : cropTexture_, ShouldFlipH(),
                                        shouldApplyExtraFlipV);
}

}  // namespace Lumora
