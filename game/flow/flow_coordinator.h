// A flow leads through the menus: it opens their pages, listens to them, and decides what comes next. There is one for
// each kind of player; the root of the menus chooses it.
#pragma once
#include "game/content/config/gameplay_config.h"
#include "game/shell/view_manager.h"

namespace Durazi {

class SettingsView;

class FlowCoordinator : public engine::Component {
public:
    using SceneTransitionFunc = std::function<void(engine::Address<engine::Node>)>;  // leaves the menus for a scene
    // After a game it shows at once what the player saw before.
    virtual engine::Task<> Present(engine::Ref<ViewManager> viewManager, SceneTransitionFunc sceneTransitionFunc,
                                   bool restoreStates) = 0;
};

class AbstractFlowCoordinator : public FlowCoordinator {
public:
    engine::Asset<SettingsView> settingsViewTemplate;
    void Fields(engine::FieldList&) override;

    engine::Task<> Present(engine::Ref<ViewManager> viewManager, SceneTransitionFunc sceneTransitionFunc,
                           bool restoreStates) override;
    const engine::Ref<Durazi::ViewManager>& ViewManager() const { return viewManager_; }

    // The next scene plays the tutorial of this mode.
    static void PrepareForTutorial(const engine::Asset<GameModeInfo>& gameModeInfo);

protected:
    void HandleTutorialRequested(GameModeType gameModeType);
    void HideInBar(ControlConfig control) const;   // on all pages: what it leads to doesn't exist
    void EnterGame(const GameplayConfig& config);  // with its music instead of the menus'
    // Without the page before a song: both players get the difficulty that was chosen last.
    static GameplayConfig CreateGameplayConfigForDirectFreePlay(const engine::Asset<MusicInfo>& musicInfo,
                                                                const engine::Asset<GameModeInfo>& gameModeInfo);
    engine::Task<> ShowSongLockedDialog();

    // Null, and a line in the log, when there is no such page, or when another one is just on its way: no view is made
    // that the stack would refuse.
    template <class V>
    engine::Ref<V> NewView(const engine::Asset<V>& viewTemplate) {
        if (!CanOpen(viewTemplate != nullptr, engine::TypeName<V>())) return nullptr;
        return engine::Instantiate(*viewTemplate, viewManager_->GetNode());
    }

private:
    bool CanOpen(bool exists, std::string_view page) const;
    void HandleSettingsButton();

    engine::Ref<Durazi::ViewManager> viewManager_;
    SceneTransitionFunc sceneTransitionFunc_;
};

}  // namespace Durazi
