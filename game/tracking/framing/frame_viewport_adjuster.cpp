#include "game/tracking/framing/frame_viewport_adjuster.h"

#include "engine/graphics/texture.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "game/tracking/detection_manager.h"
#include "game/tracking/framing/frame_viewport.h"
#include "game/tracking/framing/game_viewport.h"

template struct engine::Registered<Lumora::FrameViewportAdjusterButton>;
template struct engine::Registered<Lumora::FrameViewportAdjuster>;

namespace Lumora {

// ---- Buttons ----

void FrameViewportAdjusterButton::Fields(engine::FieldList& f) {
    FIELDS(f, button, label);
}

void FrameViewportAdjusterButton::OnCreate() {
    button->clicked.Add(*this, [this] {
        if (const auto action = myAction_) action();  // it may replace itself
    });
}

void FrameViewportAdjusterButton::SetAction(const std::string& text, std::function<void()> action) {
    label->text = text;
    myAction_ = std::move(action);
    button->interactable = myAction_ != nullptr;
    SetEnabled(button->interactable);
}

void FrameViewportAdjusterButton::Invoke() {
    if (button->IsActiveAndEnabled() && button->IsInteractable()) button->clicked.Raise();
}

// ---- The dialog ----

void FrameViewportAdjuster::Fields(engine::FieldList& f) {
    FIELDS(f, moveStep, zoomStep, transitionDuration, dialogCanvasGroup, titleLabel, centerButton, topButton,
           leftButton, bottomButton, rightButton, previewImage);
}

void FrameViewportAdjuster::OnStart() {
    SwitchDialog(Dialog::Main);
    UpdateTransition();
    UpdateDialog();
    if (detectionManager)
        detectionManager->captureCameraFrame.Add(
            *this, [this](const FrameInformation& picture) { OnCaptureCameraFrame(picture); });
}

void FrameViewportAdjuster::OnUpdate() {
    UpdateTransition();
    UpdateDialog();
    DetectKeys();
    firstFrame_ = false;
}

void FrameViewportAdjuster::SwitchDialog(Dialog dialog) {
    if (dialog == nextDialog_) return;
    nextDialog_ = dialog;
    if (transitionProgress_ > 0.5f) transitionProgress_ = 1 - transitionProgress_;  // the same look, fading out
}

void FrameViewportAdjuster::UpdateTransition() {
    const float end = nextDialog_ == Dialog::None ? 0.5f : 1;
    if (transitionProgress_ >= end) return;
    if (transitionDuration <= 0) {
        transitionProgress_ = dialogCanvasGroup->alpha = 1;
        return;
    }
    if (!firstFrame_)
        transitionProgress_ = std::min(transitionProgress_ + float(engine::Frames().Delta()) / transitionDuration, end);
    dialogCanvasGroup->alpha = std::abs(transitionProgress_ - 0.5f) * 2;
}

void FrameViewportAdjuster::UpdateDialog() {
    if (activeDialog_ == nextDialog_ || transitionProgress_ < 0.5f) return;
    activeDialog_ = nextDialog_;
    UpdateDialogContent();
    if (nextDialog_ == Dialog::None) GetNode().Destroy();
}

void FrameViewportAdjuster::UpdateDialogContent() {
    struct Choice {
        const char* text = "";
        std::function<void()> action;
    };
    auto set = [this](const char* title, const Choice& center, const Choice& top, const Choice& left,
                      const Choice& bottom, const Choice& right) {
        titleLabel->text = title;
        centerButton->SetAction(center.text, center.action);
        topButton->SetAction(top.text, top.action);
        leftButton->SetAction(left.text, left.action);
        bottomButton->SetAction(bottom.text, bottom.action);
        rightButton->SetAction(right.text, right.action);
    };
    auto to = [this](Dialog dialog) { return [this, dialog] { SwitchDialog(dialog); }; };
    auto adjust = [this](int pan, int tilt, int zoom, bool finely = false) {
        return [=, this] { Adjust(pan, tilt, zoom, finely); };
    };
    auto setArrows = [&](const char* title, bool finely) {
        set(title, {"OK", to(Dialog::Main)}, {"UP", adjust(0, -1, 0, finely)}, {"LEFT", adjust(-1, 0, 0, finely)},
            {"DOWN", adjust(0, 1, 0, finely)}, {"RIGHT", adjust(1, 0, 0, finely)});
    };
    switch (activeDialog_) {
        case Dialog::None:
            return set("", {}, {}, {}, {}, {});
        case Dialog::Main:
            return set("ADJUST CAMERA", {"OK", to(Dialog::None)}, {"RESET", to(Dialog::Reset)},
                       {"ZOOM", to(Dialog::Zoom)}, {"REFINE", to(Dialog::Refine)}, {"MOVE", to(Dialog::Move)});
        case Dialog::Move:
            return setArrows("MOVE", false);
        case Dialog::Refine:
            return setArrows("REFINE", true);
        case Dialog::Zoom:
            return set("ZOOM", {"OK", to(Dialog::Main)}, {"IN", adjust(0, 0, 1)}, {}, {"OUT", adjust(0, 0, -1)}, {});
        case Dialog::Reset:
            return set("RESET", {}, {"NO", to(Dialog::Main)}, {},
                       {"YES",
                        [this] {
                            Reset();
                            SwitchDialog(Dialog::Main);
                        }},
                       {});
    }
    throw std::out_of_range("activeDialog: there is no dialog " + std::to_string(int(activeDialog_)));
}

void FrameViewportAdjuster::DetectKeys() {
    using engine::Key;
    const engine::Input& input = engine::Inputs();
    if (input.WentDown(Key::Enter) || input.WentDown(Key::Joystick)) centerButton->Invoke();
    if (input.WentDown(Key::Up)) topButton->Invoke();
    if (input.WentDown(Key::Left)) leftButton->Invoke();
    if (input.WentDown(Key::Down)) bottomButton->Invoke();
    if (input.WentDown(Key::Right)) rightButton->Invoke();
}

void FrameViewportAdjuster::Adjust(int pan, int tilt, int zoom, bool finely) {
    CvDetectionManager::GetGameViewportController().Clear();  // the players are elsewhere now
    if (!adjustment) return;
    const float step = finely ? moveStep * 0.5f / adjustment->GetValue().z : moveStep;
    adjustment->AdjustValue({step * float(pan), step * float(tilt), (finely ? 0.5f : 1) * zoomStep * float(zoom)});
}

void FrameViewportAdjuster::Reset() {
    CvDetectionManager::GetGameViewportController().Clear();
    if (adjustment) adjustment->ResetValue();
}

void FrameViewportAdjuster::OnCaptureCameraFrame(const FrameInformation& picture) {
    engine::Node& image = previewImage->GetNode();
    previewImage->texture = picture.texture;
    BasicUtils::ResizeImageToFitParent(image, picture.texture->width, picture.texture->height,
                                       OutputImageFitMode::AspectFitToParent);
    image.scale =
        SceneObjectUtils::LocalScaleForMirrorAdvanced(image.scale, picture.shouldMirror, picture.shouldInvert);
}

}  // namespace Lumora
