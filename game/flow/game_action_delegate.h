// Answers the device around the game: where the player is, and how to get back to the first page.
#pragma once
#include "game/platform/delegates.h"
#include "game/shell/quince_integration_manager.h"
#include "game/shell/view_manager.h"

namespace Durazi {

class QuinceIntegrationManager::GameActionDelegate final : public Halix::Platform::GameActionDelegate {
public:
    // Once, when the program starts; the camera guard asks it too.
    static void InitializeBeforeSceneLoad();

    void StopPlayingGameIfNeeded() override { Requests().gameStopped.Set(true); }
    void ResumeStoppedGameIfNeeded() override { Requests().gameStopped.Set(false); }
    void DisableAllKeyboardControl() override { Requests().keyboardControlDisabled.Set(true); }
    void RestoreDisabledKeyboardControl() override { Requests().keyboardControlDisabled.Set(false); }

    void BackToInitialScreen() override;  // one page, or to the menus
    bool IsInitialScreen() override;
    std::string GetActiveScreenName() override;  // "music-selection"; in a song the name of its scene
    static std::string GetScreenName(ViewIdentifier viewIdentifier);

private:
    std::optional<engine::Task<engine::Ref<engine::Node>>> loading_;  // of the menus
};

}  // namespace Durazi
