// All choices of one mode on the skins page, and beside them a stage on which one sees them at once.
#pragma once
#include "engine/animation/easing.h"
#include "game/menus/skins/player_identity_selector.h"

namespace engine {
class RawImage;
class ScrollArea;
}  // namespace engine

namespace Durazi {

class CollapsibleLayoutGroup;
class GameplaySettingsLocalizedChoicesRow;
class GameplaySettingsNumericRow;
class ImageCarouselView;
class SkinSelectionPreviewManager;

class SkinsSettingsCommonPanel final : public engine::Component {
public:
    using ViewModel = SkinsSettingsView::ViewModel;
    using Configs = SkinsSettingsView::SkinsSettingsConfigs;
    class AvatarTypeSettingsHandler;

    static constexpr float scrollHintThreshold = .05f, scrollStep = .15f;  // parts of the whole way
    static constexpr float scrollDuration = .3f;                           // seconds

    SkinsSettingsCommonPanel();
    ~SkinsSettingsCommonPanel() override;

    engine::Ref<engine::ScrollArea> controlsScrollRect;
    engine::Ref<engine::Button> scrollDownIndicator;
    engine::Asset<SkinSelectionPreviewManager> previewManagerTemplate;
    engine::Ref<engine::RawImage> previewRawImage;
    engine::Ref<SkinsSettingsPlayerIdentitySelector> playerIdentitySelector;
    engine::Ref<ImageCarouselView> avatarGroupScrollView, avatarOutfitScrollView;
    engine::Ref<CollapsibleLayoutGroup> avatarLayoutGroup;
    engine::Ref<CollapsibleGroupKeyResponder> avatarGroupKeyResponder;
    engine::Ref<engine::CanvasGroup> avatarOutfitCanvasGroup;
    engine::Ref<ImageCarouselView> hatScrollView, faceScrollView;
    engine::Ref<GameplaySettingsLocalizedChoicesRow> playerDisplayRow, backgroundStyleRow;
    engine::Ref<ImageCarouselView> backgroundSceneScrollView;
    engine::Ref<GameplaySettingsNumericRow> backgroundBrightnessRow;
    engine::Curve defaultAnimationCurve;
    float expandDuration = .25f;  // seconds in which a carousel opens or closes below its row
    engine::Ref<CollapsibleLayoutGroup> backgroundSceneLayoutGroup;
    engine::Ref<CollapsibleGroupKeyResponder> backgroundGroupKeyResponder;
    engine::Ref<engine::CanvasGroup> backgroundSceneCanvasGroup;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

    void Bind(ViewModel& viewModel, const Configs& configs, GameModeType gameModeType);  // which outlive the panel

private:
    void CreatePreview(ViewModel& viewModel);
    template <class Type, class Items, class Show>
    void BindCarousel(const engine::Ref<ImageCarouselView>& carousel, const std::vector<Type>& types,
                      const Items& itemByType, engine::Property<int>& selected, Show show);
    void BindScenes(ViewModel& viewModel, const Configs& configs);
    template <class T>
    void Fold(const engine::Property<T>& isOpen, engine::Ref<CollapsibleLayoutGroup> room,
              engine::Ref<CollapsibleGroupKeyResponder> keys, engine::Ref<engine::CanvasGroup> controls);
    void HandleGameModeSelected(GameModeType mode);
    void UpdateRenderingSettingsAndLighting();
    void HandleScrollHintClicked();
    void HideScrollHintIfNeeded();

    GameModeType gameModeType_{};
    const SelectedGameMode* selectedGameMode_ = nullptr;
    engine::Ref<SkinSelectionPreviewManager> previewManager_;
    // Of the player whose look is being changed.
    std::unique_ptr<engine::Property<int>> playerDisplayProperty_, playerHatSkinTypeProperty_,
        playerFaceSkinTypeProperty_;
    std::unique_ptr<engine::Property<AvatarType>> playerAvatarTypeProperty_;
    std::unique_ptr<AvatarTypeSettingsHandler> avatarTypeSettingsHandler_;
};

// What one mode has for itself.
class SkinsSettingsModeSpecificPanel : public engine::Component {
public:
    using ViewModel = SkinsSettingsView::ViewModel;
    using Configs = SkinsSettingsView::SkinsSettingsConfigs;

    engine::Ref<SkinsSettingsCommonPanel> commonPanel;
    void Fields(engine::FieldList&) override;

    virtual Durazi::GameModeType GameModeType() const = 0;
    virtual void Initialize(ViewModel& viewModel, const Configs& configs) {
        commonPanel->Bind(viewModel, configs, GameModeType());
    }
};
class SkinsSettingsCatchPanel final : public SkinsSettingsModeSpecificPanel {
    Durazi::GameModeType GameModeType() const override { return Durazi::GameModeType::Catch; }
};
class SkinsSettingsSlashPanel final : public SkinsSettingsModeSpecificPanel {
public:
    engine::Ref<GameplaySettingsLocalizedChoicesRow> playerViewRow;
    void Fields(engine::FieldList&) override;

    Durazi::GameModeType GameModeType() const override { return Durazi::GameModeType::Slash; }
    void Initialize(ViewModel& viewModel, const Configs& configs) override;
};

}  // namespace Durazi
