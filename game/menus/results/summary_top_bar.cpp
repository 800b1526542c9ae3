#include "game/menus/results/summary_top_bar.h"

#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/shape.h"
#include "game/content/edition_behaviour.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"
#include "game/ui/navigation/key_responder.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"
#include "game/ui/widgets/carousel.h"

template struct engine::Registered<Durazi::SummaryMusicInfoDisplay>;
template struct engine::Registered<Durazi::SummaryTopLevelControlPanel>;
template struct engine::Registered<Durazi::SummaryTopView>;

namespace Durazi {

// ---- the song

void SummaryMusicInfoDisplay::Fields(engine::FieldList& f) {
    FIELDS(f, musicTitle, musicSubtitle, musicJacket, difficultyStars);
}
void SummaryMusicInfoDisplay::UpdateDetails(const EndGameInfo& endGameInfo) {
    const GameplayConfig& config = endGameInfo.gameplayConfig;
    if (auto* chart = config.GetBeatmapInfo(0)) UpdateDetails(*config.musicInfo, *chart, config.numOfPlayers);
}
void SummaryMusicInfoDisplay::UpdateDetails(const MusicInfo& musicInfo, const BeatmapInfo& beatmapInfo,
                                            int numOfPlayers) {
    const std::string& locale = Localization::Instance().selectedLocale.Get();
    musicTitle->text = musicInfo.GetLocalizedMusicName(locale);
    musicSubtitle->text = musicInfo.GetLocalizedArtistName(locale);
    musicJacket->sprite = musicInfo.GetMusicJacket(beatmapInfo.gameModeType);
    difficultyStars->GetNode().SetActive(numOfPlayers == 1);
    if (numOfPlayers == 1)
        difficultyStars->SetDifficultyLevel(beatmapInfo.beatmapDifficulty, beatmapInfo.beatmapDifficultyLevel);
}

// ---- the bar

void SummaryTopLevelControlPanel::Fields(engine::FieldList& f) {
    TopLevelControlPanel::Fields(f);
    FIELDS(f, retryButton, confirmButton, starCount, coinCount, starIcon, coinIcon, musicInfoSubUI,
           musicInfoSubUIControl, confirmButtonImage);
}
void SummaryTopLevelControlPanel::OnCreate() {
    if (EditionBehaviour::UseMarvaneBehaviour() || EditionBehaviour::UseBrevantTvBehaviour())
        confirmButtonImage->color = {0, 0, 0, .2f};
    retryButton.button->clicked.Add(*this, [this] {
        if (!Interactable()) return;
        VibrationManager::OnStartButtonClick();
        SfxManager::Instance()->PlayGameRetry();
        OnButton.Raise(ButtonKind::Retry);
    });
    confirmButton.button->clicked.Add(*this, [this] {
        if (!Interactable()) return;
        VibrationManager::OnCloseButtonClick();
        SfxManager::Instance()->PlayGeneralClick();
        OnButton.Raise(ButtonKind::Confirm);
    });
}

const TopLevelControlPanel::DismissableButton* SummaryTopLevelControlPanel::ButtonOf(ControlConfig control) const {
    switch (control) {
        case ControlConfig::StarCount:
            return &starCount;
        case ControlConfig::CoinCount:
            return &coinCount;
        case ControlConfig::Confirm:
            return &confirmButton;
        case ControlConfig::Retry:
            return &retryButton;
        default:
            return nullptr;
    }
}
DismissableControl* SummaryTopLevelControlPanel::GetDismissableControl(ControlConfig controlIdentifier) const {
    if (controlIdentifier == ControlConfig::SummaryMusicInfo) return musicInfoSubUIControl.Get();
    const DismissableButton* button = ButtonOf(controlIdentifier);
    return button ? button->control.Get() : nullptr;
}
Halix::KeyboardNavigation::KeyResponder* SummaryTopLevelControlPanel::GetKeyResponder(ControlConfig control) const {
    const DismissableButton* button = ButtonOf(control);
    return button ? button->keyResponder.Get() : nullptr;
}

// ---- the same as a view

void SummaryTopView::Fields(engine::FieldList& f) {
    SimpleCanvasView::Fields(f);
    FIELDS(f, musicInfoSubUI, retryButton, nextButton, allowButtonTriggers);
}
void SummaryTopView::OnCreate() {
    SimpleCanvasView::OnCreate();
    retryButton->clicked.Add(*this, [this] { HandleRetryButton(); });
    nextButton->clicked.Add(*this, [this] { HandleNextButton(); });
}
engine::Task<> SummaryTopView::Present(bool animate) {
    musicInfoSubUI->UpdateDetails(*endGameInfo_);
    return SimpleCanvasView::Present(animate);
}
void SummaryTopView::OnUpdate() {
    using Halix::KeyboardNavigation::WentDown;
    if (WentDown(engine::Key::Enter) || WentDown(engine::Key::Joystick))
        HandleRetryButton();
    else if (WentDown(engine::Key::Escape))
        HandleNextButton();
}
void SummaryTopView::HandleRetryButton() {
    if (!allowButtonTriggers) return;
    VibrationManager::OnStartButtonClick();
    SfxManager::Instance()->PlayGameRetry();
    if (retryButtonClicked) retryButtonClicked();
}
void SummaryTopView::HandleNextButton() {
    if (!allowButtonTriggers) return;
    VibrationManager::OnCloseButtonClick();
    SfxManager::Instance()->PlayGeneralClick();
    if (nextButtonClicked_) nextButtonClicked_();
}

}  // namespace Durazi
