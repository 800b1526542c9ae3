// The dressing room: how both players look, and the world around them, for each mode. The page changes a model of all
// that, which is saved when the player leaves.
#pragma once
#include "engine/animation/easing.h"
#include "game/content/config/skins.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view.h"
#include "game/ui/widgets/game_buttons.h"

namespace Durazi {

class GameplaySettingsPanelContainerKeyResponder;
class SkinsSettingsModeSpecificPanel;

class SkinsSettingsView final : public SimpleCanvasView {
public:
    // What is offered. Pages know hats, faces and scenes by their places in these lists.
    struct SkinsSettingsConfigs {
        engine::Asset<GameplaySceneConfig> gameplaySceneConfig;
        engine::Asset<AvatarConfig> avatarConfig;
        engine::Asset<HatSkinConfig> hatSkinConfig;
        engine::Asset<FaceSkinConfig> faceSkinConfig;
        void Fields(engine::FieldList& f) {
            FIELDS(f, gameplaySceneConfig, avatarConfig, hatSkinConfig, faceSkinConfig);
        }
        const std::vector<HatSkinType>& Hats() const { return hatSkinConfig->typesInSelection; }
        const std::vector<FaceSkinType>& Faces() const { return faceSkinConfig->typesInSelection; }
        const std::vector<SlashSceneType>& SlashScenes() const {
            return gameplaySceneConfig->GetSlashSceneTypesInSelection();
        }
        const std::vector<CatchSceneType>& CatchScenes() const {
            return gameplaySceneConfig->GetCatchSceneTypesInSelection();
        }
    };
    template <class Type>
    static int IndexFromEnumType(Type value, const std::vector<Type>& offered) {  // 0: it isn't offered any more
        const auto found = std::ranges::find(offered, value);
        return found == offered.end() ? 0 : int(found - offered.begin());
    }
    template <class Type>
    static Type EnumTypeFromIndex(int index, const std::vector<Type>& offered) {  // short lists are shown repeatedly
        return offered.at(size_t(index) % offered.size());
    }

    class ViewModel {
    public:
        enum class PlayerIdentity { Player1, Player2 };

        ViewModel(PlayerDataManager& playerDataManager, const SkinsSettingsConfigs& configs);
        void Commit(PlayerDataManager& playerDataManager, const SkinsSettingsConfigs& configs) const;

        SelectedGameMode& selectedGameModeProperty;  // that of all menus
        engine::Property<PlayerIdentity> playerIdentityProperty;
        engine::Property<AvatarType> avatarTypeP1Property;
        engine::Property<int> hatSkinTypeP1Property, faceSkinTypeP1Property;
        engine::Property<AvatarType> avatarTypeP2Property;
        engine::Property<int> hatSkinTypeP2Property, faceSkinTypeP2Property;

        engine::Property<int> catchDisplayP1Property, catchDisplayP2Property;
        engine::Property<int> catchBackgroundStyleProperty;  // 1: the scene replaces that of the chart
        engine::Property<int> catchSceneTypeProperty;
        engine::Property<float> catchBackgroundBrightnessProperty;
        engine::Property<int> slashDisplayP1Property, slashDisplayP2Property;
        engine::Property<int> slashBackgroundStyleProperty, slashSceneTypeProperty;
        engine::Property<float> slashBackgroundBrightnessProperty;
        engine::Property<int> slashPlayerViewConfigProperty;

        engine::Property<int>& GetBackgroundStyleProperty(GameModeType gameModeType);
        engine::Property<int>& GetSceneTypeProperty(GameModeType gameModeType);
        engine::Property<float>& GetBackgroundBrightnessProperty(GameModeType gameModeType);
        engine::Property<int>& GetPlayer1DisplayProperty(GameModeType gameModeType);
        engine::Property<int>& GetPlayer2DisplayProperty(GameModeType gameModeType);
    };
    // The account has player 1's look; it changes only when the look does.
    static void CommitPlayer1(PlayerDataManager& playerDataManager, AvatarType avatar, HatSkinType hat,
                              FaceSkinType face);

    SkinsSettingsConfigs skinsSettingsConfigs;
    std::vector<engine::Ref<SkinsSettingsModeSpecificPanel>> panels;  // one for each mode
    engine::Ref<GameModeSelector> gameModeSelector;
    engine::Ref<engine::Node> panelContainerTransform;  // twice as wide as the page
    engine::Curve defaultAnimationCurve;
    float panelDuration = .35f;  // seconds from one panel to the other
    engine::Ref<GameplaySettingsPanelContainerKeyResponder> panelContainerKeyResponder;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnStart() override;

    ViewIdentifier Identifier() const override { return ViewIdentifier::SkinSelection; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }
    void ViewDidBecomeTopView(bool afterPush) override;
    void OnBackButton() override;

    static float ComputeAnchorMidX(GameModeType type);  // 0: the right half of the container is seen, 1: the left one
    void SetPanelPosition(float anchorMidX);

private:
    void FollowAccount();
    void Commit() const;
    double startViewTimestamp_ = 0;  // seconds
    std::unique_ptr<ViewModel> viewModel_;
    const Durazi::AudioChannelIndexer channelIndexer_ = std::make_shared<engine::Property<int>>(1);
};

}  // namespace Durazi
