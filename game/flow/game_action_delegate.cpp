#include "game/flow/game_action_delegate.h"

#include "game/content/config/game_configs_manager.h"
#include "game/flow/flow_coordinator.h"
#include "game/flow/main_coordinator.h"
#include "game/shell/scene_transition_controller.h"
#include "game/shell/scene_transition_data_passer.h"
#include "game/tracking/camera/camera_guard.h"

namespace Durazi {

using Delegate = QuinceIntegrationManager::GameActionDelegate;

void Delegate::InitializeBeforeSceneLoad() {
    const auto game = std::make_shared<GameActionDelegate>();
    Halix::Platform::GameActionDelegate::instance = game;
    Halix::CameraGuard::CameraGuardController::cameraGuardActionDelegate =
        std::make_shared<Halix::CameraGuard::CameraGuardActionDelegateAdapter>(game, nullptr);
}

// ---- where the player is

// Null outside of the flows that show pages.
static const AbstractFlowCoordinator* ActiveFlow() {
    if (!MainCoordinator::ActiveInstance) return nullptr;
    return dynamic_cast<AbstractFlowCoordinator*>(MainCoordinator::ActiveInstance->ActiveCoordinator.Get());
}
static ViewIdentifier TopOf(const AbstractFlowCoordinator& flow) {
    const auto& views = flow.ViewManager();
    return views && !views->IsEmpty() ? views->TopViewIdentifier() : ViewIdentifier::Empty;
}
static bool IsInitial(ViewIdentifier view) {
    return view == ViewIdentifier::WelcomeScreen || view == ViewIdentifier::OnBoardingGameModeSelection ||
           view == ViewIdentifier::Empty;
}

static std::string ActiveSceneName() {
    const auto& passer = SceneTransitionDataPasser::Instance();
    if (!passer) return {};
    for (auto& node : passer->GetNode().GetWorld()->Root().Children())
        if (!node->keep && node->source) return *node->source;
    return {};
}

bool Delegate::IsInitialScreen() {
    if (!MainCoordinator::ActiveInstance) return false;
    const auto* flow = ActiveFlow();
    return !flow || IsInitial(TopOf(*flow));
}

std::string Delegate::GetActiveScreenName() {
    if (!MainCoordinator::ActiveInstance) return ActiveSceneName();
    if (!MainCoordinator::ActiveInstance->ActiveCoordinator) return "welcome-screen";
    const auto* flow = ActiveFlow();
    return flow ? GetScreenName(TopOf(*flow)) : "unknown-state";
}
std::string Delegate::GetScreenName(ViewIdentifier viewIdentifier) {
    using enum ViewIdentifier;
    static const std::map<ViewIdentifier, const char*> names{
        {Empty, "empty"},
        {WelcomeScreen, "welcome-screen"},
        {MusicSelection, "music-selection"},
        {MusicCustomization, "music-customization"},
        {GameSummary, "game-summary"},
        {OnBoardingGameModeSelection, "onboarding-game-mode-selection"},
        {SettingsRoot, "settings-root"},
        {SettingsCredits, "settings-credits"},
        {SettingsCalibration, "settings-calibration"},
        {SettingsGameplay, "settings-gameplay"},
        {SettingsPerformance, "settings-performance"},
        {SettingsLanguageSelection, "settings-language-selection"},
        {SettingsSetupTips, "settings-setup-tips"},
        {GameModeIntroDialog, "game-mode-intro-dialog"}};
    const auto found = names.find(viewIdentifier);
    return found == names.end() ? "unknown-screen" : found->second;
}

// ---- the way back

void Delegate::BackToInitialScreen() {
    const auto* flow = ActiveFlow();
    if (flow && !IsInitial(TopOf(*flow))) return flow->ViewManager()->TopView().OnBackButton();
    if (loading_ && !loading_->IsDone()) return;
    // From wherever the player comes, the menus begin with the welcome screen.
    SceneTransitionDataPasser::Instance()->lastType = SceneTransitionType::None;
    loading_ = SceneLoaderUtils::LoadSceneAsync(GameConfigsManager::Instance()->mainSceneName);
}

}  // namespace Durazi
