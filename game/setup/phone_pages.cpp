#include "game/setup/phone_pages.h"

#include "engine/animation/feedback.h"
#include "engine/ui/button.h"
#include "game/tracking/framing/phone_tilt.h"

template struct engine::Registered<Durazi::SetupSelectableTile>;
template struct engine::Registered<Durazi::TiltingModelController>;
template struct engine::Registered<Durazi::TiltStateMonitor>;

namespace Durazi {

void SetupSelectableTile::Fields(engine::FieldList& f) {
    FIELDS(f, outline, button);
}
void SetupSelectableTile::OnCreate() {
    button->clicked.Add(*this, [this] { Clicked.Raise(); });
}
void SetupSelectableTile::SetSelected(bool aSelected) {
    selected_ = aSelected;
    UpdateAll();
}

void TiltingModelController::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(gyroSetupController), Optional(phoneModel), Optional(scaleMarker), Optional(idleFeedbacks),
           Optional(tiltUpFeedbacks), Optional(tiltDownFeedbacks), Optional(tickFeedbacks));
}
void TiltingModelController::OnCreate() {
    if (!gyroSetupController) return;
    gyroSetupController->StateUpdated.Add(*this, [this](const Lumora::GyroSetupState& state) {
        if (IsActiveAndEnabled()) Show(state);
    });
}

void TiltingModelController::Show(const Lumora::GyroSetupState& state) {
    if (phoneModel) state.RotatePhoneToMatchWorldPhone(*phoneModel);
    if (scaleMarker) {
        scaleMarker->SetActive(true);
        scaleMarker->rotation = {(state.minYAngle + state.maxYAngle) / 2, 0, 0};
    }
    // In the order of the instructions.
    const engine::Ref<engine::FeedbackSequence> all[]{idleFeedbacks, tiltUpFeedbacks, tiltDownFeedbacks, tickFeedbacks};
    if (auto& feedbacks = all[int(state.ComputeGyroSetupInstructionType())]) feedbacks->Play().Forget();
}

}  // namespace Durazi
