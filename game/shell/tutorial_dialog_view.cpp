#include "game/shell/tutorial_dialog_view.h"

#include "engine/ui/button.h"
#include "engine/ui/canvas.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/ui/widgets/video_player.h"

template struct engine::Registered<Durazi::TutorialDialogView>;

namespace Durazi {

void TutorialDialogView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, catchTutorialButton, slashTutorialButton, closeButton, catchVideoPlayer, slashVideoPlayer,
           dialogCanvasGroup);
}
void TutorialDialogView::OnCreate() {
    SimpleCanvasView::OnCreate();
    closeButton->clicked.Add(*this, [this] { OnBackButton(); });
    for (const auto& [button, mode] :
         {std::pair(catchTutorialButton, GameModeType::Catch), std::pair(slashTutorialButton, GameModeType::Slash)})
        button->clicked.Add(*this, [this, mode] {
            VibrationManager::OnButtonClick();
            SfxManager::Instance()->PlayGeneralClickWeak();
            OnTutorialButton.Raise(mode);
        });
    dialogCanvasGroup->alpha = 0;
}
void TutorialDialogView::Initialize() {
    for (auto& player : {catchVideoPlayer, slashVideoPlayer})
        for (auto* event : {&player->prepareCompleted, &player->errorReceived})
            event->Add(*this, [this] { OnVideoPlayerPrepareCompleted.Raise(); });
}
engine::Task<> TutorialDialogView::Present(bool animate) {
    dialogCanvasGroup->alpha = 1;
    return SimpleCanvasView::Present(animate);
}
void TutorialDialogView::OnBackButton() {
    if (!IsActive()) return;
    VibrationManager::OnCloseButtonClick();
    SfxManager::Instance()->PlayGeneralClose();
    PopModalSelf().Forget();
}

}  // namespace Durazi
