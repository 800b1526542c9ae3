#include "game/menus/celebration_modal_view.h"

namespace Durazi {

void CelebrationModalView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, loadingCircle, spinnerTransform, progressRotateSpeed);
}
void CelebrationModalView::OnUpdate() {
    if (loadingCircle->IsActive())
        spinnerTransform->rotation.z -= progressRotateSpeed * float(engine::Frames().Delta());
}

void CelebrationModalView::Deposit(int part) {
    if (part == 0) return;
    missing_ -= part;
    UpdateCountForUI(part);
}

engine::Task<bool> CelebrationModalView::Celebrate(engine::Ref<ViewManager> manager, int total,
                                                   engine::Task<bool> outcome,
                                                   ViewManager::TopLevelControlHandling controlOptions) {
    const engine::Task<> arrival = manager->PushModalView(*this, true, false, controlOptions);
    std::exception_ptr error;
    bool succeeded = false;
    try {
        succeeded = co_await outcome;
        if (succeeded) Deposit(-total);
        co_await arrival;
        loadingCircle->SetActive(false);
        if (succeeded) co_await RunAnimations();
    } catch (...) {
        error = std::current_exception();
    }
    Deposit(missing_);
    co_await manager->RemoveModalView(*this);
    GetNode().Destroy();  // also when the stack has refused it
    if (error) std::rethrow_exception(error);
    co_return succeeded;
}

}  // namespace Durazi
