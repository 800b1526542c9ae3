// The root of the menus. Each time that their scene opens, it shows the welcome screen, or the flow that fits the
// player with the pages that were open before a game. Every change of the scene goes through it.
#pragma once
#include "game/flow/flow_coordinator.h"

namespace engine {
class MixerGroup;
}

namespace Durazi {

class AppVersionNotSupportedDialogView;
class BrevantPrivacyNoticeDialogView;
class MainTopLevelControlPanel;
class OnDemandDownloadController;
class SceneTransitionController;
class VideoPlayer;
class WelcomeScreenView;

class MainCoordinator final : public engine::Component {
public:
    // What the start-up has begun already. Flags.
    struct BackgroundPlayStatus {
        static constexpr int None = 0, VideoPlaying = 1, MusicPlaying = 2, BlackVeilLifted = 4;
    };

    engine::Ref<ViewManager> viewManager;
    engine::Ref<MainTopLevelControlPanel> topLevelControlPanel;
    engine::Asset<WelcomeScreenView> welcomeScreenViewTemplate;
    engine::Ref<OnDemandDownloadController> onDemandDownloadController;
    engine::Asset<AppVersionNotSupportedDialogView> appVersionNotSupportedDialogTemplate;
    engine::Asset<BrevantPrivacyNoticeDialogView> privacyNoticeDialogViewTemplate;  // may be absent
    // Without one of the first two, those players get the main flow.
    engine::Asset<FlowCoordinator> onBoardingFlowCoordinatorTemplate, demoFlowCoordinatorTemplate,
        mainFlowCoordinatorTemplate;
    engine::Asset<engine::MixerGroup> welcomeMusicGroup;
    void Fields(engine::FieldList&) override;

    // Takes over the start-up's objects, before the menus start.
    void Initialize(int inputBackgroundPlayStatus,
                    engine::Ref<SceneTransitionController> existingSceneTransitionController,
                    engine::Ref<engine::SoundSource> existingBackgroundAudioSource,
                    engine::Ref<engine::FeedbackSequence> existingBackgroundVideoStarter,
                    engine::Ref<VideoPlayer> existingBackgroundVideoPlayer);
    engine::Event<> OnReady;  // the first page is there

    static inline engine::Ref<MainCoordinator> ActiveInstance;  // none outside of the menus
    engine::Ref<FlowCoordinator> ActiveCoordinator;             // the newest one

    void OnEnable() override { ActiveInstance = *this; }
    void OnDisable() override { ActiveInstance = nullptr; }
    void OnStart() override;

private:
    class MutedMusic;
    struct StartWay;

    engine::Task<> CheckUpdates();
    engine::Task<> CheckIfAccountLoggedInFromOtherDevice();  // which ends the game here

    engine::Task<> AsyncStart();
    engine::Task<> TellOfSavedProgress();
    engine::Task<engine::Ref<WelcomeScreenView>> Present();
    engine::Ref<WelcomeScreenView> CreateWelcomeView();
    engine::Task<> PresentFlowAgain();
    FlowCoordinator& CreateFlowCoordinator();

    engine::Task<> Start(engine::Ref<WelcomeScreenView> welcomeView, StartWay way);
    engine::Task<> StartFlow(engine::Ref<WelcomeScreenView> welcomeView, StartWay way);
    engine::Task<> ReturnToWelcome(engine::Ref<WelcomeScreenView> welcomeView);
    engine::Task<bool> ConfirmPrivacyNotice();
    engine::Task<bool> InitializeOnDemandResources();
    engine::Task<> ShowAppVersionNotSupportedDialog();
    engine::Task<> RestartAndFadeInWelcomeBgm(float duration);

    void LoadScene(engine::Address<engine::Node> scene);
    engine::Task<> LoadSceneAsync(engine::Address<engine::Node> scene);
    // False: it has failed, and the player was told. Nothing that goes wrong leaves him under the cover.
    engine::Task<bool> Try(engine::Task<> sequence, std::string failure);

    int backgroundPlayStatus_ = BackgroundPlayStatus::None;
    engine::Ref<SceneTransitionController> sceneTransitionController_;
    engine::Ref<engine::SoundSource> backgroundAudioSource_;
    engine::Ref<engine::FeedbackSequence> backgroundVideoStarter_;  // on the node of the film's canvas
    engine::Ref<VideoPlayer> backgroundVideoPlayer_;
};

}  // namespace Durazi
