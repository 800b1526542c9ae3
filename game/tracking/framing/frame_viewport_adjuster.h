// A dialog in which developers pan and zoom the camera's picture, with the arrow keys and Enter or with the pointer.
#pragma once
#include "engine/ui/button.h"
#include "engine/ui/image.h"

namespace engine {
class CanvasGroup;
class Text;
}  // namespace engine

namespace Lumora {

class CvDetectionManager;
class FrameViewportAdjustment;
struct FrameInformation;

// Enabled while it has something to do.
class FrameViewportAdjusterButton final : public engine::Component {
public:
    void Fields(engine::FieldList&) override;
    void OnCreate() override;

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Text> label;

    void SetAction(const std::string& text, std::function<void()> action);
    void Invoke();  // as a click would

private:
    std::function<void()> myAction_;
};

class FrameViewportAdjuster final : public engine::Component {
public:
    enum class Dialog { None, Main, Move, Refine, Zoom, Reset };

    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

    float moveStep = 0.05f;  // of the frame's width and height
    float zoomStep = 0.25f;
    float transitionDuration = 0.25f;  // seconds
    engine::Ref<engine::CanvasGroup> dialogCanvasGroup;
    engine::Ref<engine::Text> titleLabel;
    engine::Ref<FrameViewportAdjusterButton> centerButton, topButton, leftButton, bottomButton, rightButton;
    engine::Ref<engine::RawImage> previewImage;

    // Set by whoever opens it.
    engine::Ref<CvDetectionManager> detectionManager;
    std::shared_ptr<FrameViewportAdjustment> adjustment;

private:
    void SwitchDialog(Dialog dialog);
    void UpdateTransition();
    void UpdateDialog();
    void UpdateDialogContent();
    void DetectKeys();
    void Reset();
    void Adjust(int pan, int tilt, int zoom, bool finely);
    void OnCaptureCameraFrame(const FrameInformation& picture);

    float transitionProgress_ = 0.5f;  // 0.5: faded out, where the content changes; 1: there
    Dialog activeDialog_ = Dialog::None, nextDialog_ = Dialog::None;
    bool firstFrame_ = true;
};

}  // namespace Lumora
