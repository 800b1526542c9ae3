// A source of pictures in the scene: it announces process frames for the detectors and preview pictures for the screen.
#pragma once
#include "engine/objects/scene.h"
#include "game/tracking/frame_conversion.h"
#include "game/tracking/framing/frame_viewport.h"

namespace engine {
class Texture;
}

namespace Lumora {

// Main thread, except where a comment says otherwise.
class FrameProvider : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnStart() override;

    bool autoStart = true;
    float cropPercentage = 100;               // how much of the picture is kept, in both directions
    float cropPaddingOnBottomPercentage = 0;  // how much of the removed height lies below the kept part
    bool shouldApplyExtraFlipH = false, shouldApplyExtraFlipV = false;  // on top of the source's own mirror

    virtual void StartRunning() = 0;
    virtual void StopRunning() = 0;
    // Returns when no frame is with the handlers of captureProcessFrame any more that was there at the call. For a
    // handler that has been removed and wants to go.
    virtual void WaitForHandlers() {}

    // On the thread that converted the frame: of a camera a worker, never two at once.
    engine::Event<const ProcessFrame&> captureProcessFrame;
    // The picture to show, and how.
    engine::Event<const std::shared_ptr<engine::Texture>&, bool /*shouldMirror*/, bool /*shouldInvert*/>
        capturePreviewTextureAdvanced;
    std::function<bool()> shouldPauseUpdatingPreviewTexture;  // installed by the detection manager

    int processFrameShorterEdgeLength = 0;  // wished for the process frame; written in every frame
    cv::Rect overrideProcessFrameCrop;      // in raw pixels; without height it does not count
    cv::Size GetRawFrameSize() const { return {rawWidth_, rawHeight_}; }  // of the latest one; any thread

    const std::shared_ptr<PersistedFrameViewportAdjustment> persistedViewportAdjustment =
        std::make_shared<PersistedFrameViewportAdjustment>();
    const std::shared_ptr<TransientFrameViewportAdjustment> additionalViewportAdjustment =
        std::make_shared<TransientFrameViewportAdjustment>();

protected:
    void PrepareViewport();  // at each start
    ConversionSettings CurrentSettings() const;
    // Any thread, one call at a time.
    void OnUpdateRawFrame(const cv::Mat& rawFrame, const ConversionSettings& settings);
    void OnUpdatePreviewTexture(const std::shared_ptr<engine::Texture>& previewTexture);

    bool ShouldFlipH() const { return internalShouldFlipH != shouldApplyExtraFlipH; }
    bool internalShouldFlipH = false;    // the source's own mirror
    engine::vec2 resolution{1280, 720};  // asked of the source

private:
    FrameViewport viewport_;
    ProcessFrame processFrame_;  // its pixels are used for every frame
    std::shared_ptr<engine::Texture> cropTexture_;
    std::atomic<int> rawWidth_ = 0, rawHeight_ = 0;
};

}  // namespace Lumora
