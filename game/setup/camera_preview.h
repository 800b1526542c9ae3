// The small mirror in which players see where they stand: the part of the camera's picture that detectors look at.
#pragma once
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

namespace Lumora {
class BodyPoseDetectionManager;
class CvDetectionManager;
class BodyPoseDetection;
struct FrameInformation;
}  // namespace Lumora

namespace Durazi {

class RawImageCameraFrame final : public engine::Component {
public:
    enum class DisplayMode { Full, LeftHalf, RightHalf };  // of what the player sees, also when that is mirrored

    engine::Ref<engine::RawImage> rawImage;
    engine::Event<engine::vec2> FirstFrameReceived;  // its size in pixels

    void Initialize(engine::Ref<Lumora::CvDetectionManager> cvDetectionManager,
                    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager, DisplayMode displayMode);
    void SetViewportLocked(bool value) { isViewportLocked_ = value; }  // locked, it no longer follows the players
    void AwaitFirstFrame() { isFirstFrameReceived_ = false; }          // again

    // The part of the shown picture that was analysed, from 0 to 1.
    static engine::Rect ViewportOf(const Lumora::BodyPoseDetection& detection);

    void Fields(engine::FieldList&) override;

private:
    void HandleFrame(const Lumora::FrameInformation& frame);
    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager_;
    DisplayMode displayMode_ = DisplayMode::Full;
    engine::Rect viewportFullRect_{engine::vec2(0), engine::vec2(1)};
    bool isFirstFrameReceived_ = false, isViewportLocked_ = false;
};

// Keeps its height, gets the picture's shape, and fades in with the first picture.
class GameCameraPreviewManager final : public engine::Component {
public:
    engine::Ref<engine::CanvasGroup> visibilityContainer;
    engine::Ref<RawImageCameraFrame> rawFrame;

    void Initialize(engine::Ref<Lumora::CvDetectionManager> cvDetectionManager,
                    engine::Ref<Lumora::BodyPoseDetectionManager> bodyPoseDetectionManager,
                    RawImageCameraFrame::DisplayMode displayMode);
    void SetVisibility(bool value) { GetNode().SetActive(value); }
    void SetViewportLocked(bool value) { rawFrame->SetViewportLocked(value); }
    void HideUntilNextPicture();

    void Fields(engine::FieldList&) override;
};

// The whole picture, wherever a page wants it.
class ProceduralImageCameraFrame final : public engine::Component {
public:
    engine::Ref<Lumora::CvDetectionManager> cvDetectionManager;
    engine::Ref<engine::RawImage> proceduralImage;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

}  // namespace Durazi
