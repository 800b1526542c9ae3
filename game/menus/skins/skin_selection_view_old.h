// A simpler dressing room for one player and one mode: character, world, hat and face over a stage that shows them.
#pragma once
#include "game/menus/skins/avatar_carousels.h"
#include "game/menus/skins/skin_selection_preview.h"

namespace Durazi {

class SkinSelectionViewOld final : public SimpleCanvasView {
public:
    engine::Asset<SkinSelectionPreviewManager> previewManagerTemplate;
    engine::Ref<engine::RawImage> previewRawImage;
    engine::Asset<AvatarConfig> avatarConfig;
    engine::Ref<ImageCarouselView> avatarScrollView;
    engine::Asset<GameplaySceneConfig> gameplaySceneConfig;
    engine::Ref<ImageCarouselView> sceneScrollView;
    engine::Asset<HatSkinConfig> hatSkinConfig;
    engine::Ref<ImageCarouselView> hatScrollView;
    engine::Asset<FaceSkinConfig> faceSkinConfig;
    engine::Ref<ImageCarouselView> faceScrollView;
    void Fields(engine::FieldList&) override;
    void OnDestroy() override;

    void Initialize(GameModeType gameModeType);  // once, before it is shown

    ViewIdentifier Identifier() const override { return ViewIdentifier::SkinSelection; }
    ControlConfig Controls() const override { return ControlConfig::Back; }
    Durazi::AudioChannelIndexer AudioChannelIndexer() override { return channelIndexer_; }
    void OnBackButton() override;

private:
    template <class Type, class Show>
    void BindCarousel(ImageCarouselView& carousel, const std::vector<Type>& types, std::vector<ImageCarouselItem> items,
                      Type& selected, Show show);
    template <class Type, class Items>
    void BindScenes(const std::vector<Type>& types, const Items& itemByType, Type& selected);

    AvatarType selectedAvatarType_{};
    SlashSceneType selectedSlashSceneType_{};
    CatchSceneType selectedCatchSceneType_{};
    HatSkinType selectedHatSkinType_{};
    FaceSkinType selectedFaceSkinType_{};
    engine::Ref<SkinSelectionPreviewManager> previewManager_;
    double startViewTimestamp_ = 0;  // seconds
    const Durazi::AudioChannelIndexer channelIndexer_ = std::make_shared<engine::Property<int>>(1);
};

}  // namespace Durazi
