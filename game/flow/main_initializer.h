// Brings the menus up: the maker's film at the first start, the content that they need, then their root.
#pragma once
#include "engine/objects/scene.h"
#include "game/content/content_source.h"

namespace engine {
class Button;
class CanvasGroup;
class FeedbackSequence;
class SoundSource;
class Text;
}  // namespace engine
namespace Halix {
class HalixSplashScreen;
}

namespace Durazi {

class MainCoordinator;
class SceneTransitionController;
class VideoPlayer;

// Fills the screen while the root of the menus is loaded.
class InitialLoadingScreen final : public engine::Component {
public:
    engine::Ref<engine::Node> progressBar;  // its right anchor follows the progress
    engine::Ref<engine::FeedbackSequence> entryAnimator, dismissAnimator;
    float slowStartTime = 0;  // seconds that the bar takes at least
    void Fields(engine::FieldList&) override;
    void OnStart() override;
    void OnUpdate() override;

    engine::Task<engine::Asset<MainCoordinator>> LoadAsync(engine::Address<MainCoordinator> address);
    void Dismiss() { GetNode().Destroy(); }

private:
    double startTime_ = 0;
    bool isLoaded_ = false;
};

// Asks for the content that is missing, and gets it. Nothing else works before.
class InitialDownloadController final : public engine::Component {
public:
    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<engine::Text> confirmationDescriptionLabel, progressLabel;
    engine::Ref<engine::Button> confirmButton;
    engine::Ref<engine::Node> progressBar;
    engine::Ref<engine::FeedbackSequence> transitionAnimator;  // from the question to the progress
    void Fields(engine::FieldList&) override;
    void OnUpdate() override;

    engine::Task<> StartDownload(uint64_t totalSize, std::vector<std::string> dependencies);
    void Dismiss() { FadeOut().Forget(); }
    static uint64_t GetSizeInMb(uint64_t bytes);  // the nearest, at least 1

private:
    engine::Task<> FadeOut();
    std::unique_ptr<ContentDownload> download_;
    uint64_t totalSize_ = 0;  // bytes
};

class CalyraMainInitializer final : public engine::Component {
public:
    engine::Address<engine::Clip> backgroundMusic;           // a long piece: it is read beside the splash
    engine::Ref<engine::SoundSource> backgroundAudioSource;  // these four go to the root of the menus
    engine::Ref<engine::FeedbackSequence> backgroundVideoStarter;
    engine::Ref<VideoPlayer> backgroundVideoPlayer;
    engine::Ref<SceneTransitionController> sceneTransitionController;
    engine::Asset<InitialLoadingScreen> initialLoadingScreenTemplate;
    engine::Address<Halix::HalixSplashScreen> halixSplashScreenTemplate;
    int splashScreenTimeoutDuration = 9000;  // milliseconds
    engine::Address<MainCoordinator> mainCoordinatorAddress;
    std::vector<engine::Address<engine::Object>> dependencyMarkers;
    std::vector<engine::Address<engine::Node>> dependencyScenes;
    engine::Asset<InitialDownloadController> downloadControllerTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override { AsyncStart().Forget(); }

    std::vector<std::string> DependentKeys() const;
    static inline bool isWarmStart = false;  // the menus were open before

private:
    engine::Task<> AsyncStart();
    engine::Task<> UpdateAudioSettings();
    void TrackColdStart();
    engine::Task<> PlaySplash();
};

}  // namespace Durazi
