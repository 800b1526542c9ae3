// Two carousels from which players choose their character: who it is, and below it, where there is a choice, what that
// person wears.
#pragma once
#include "game/menus/skins/skins_settings_panel.h"
#include "game/ui/widgets/carousel.h"

namespace Durazi {

// Keeps both carousels and the type of the player's avatar in step, whichever of them changes.
class SkinsSettingsCommonPanel::AvatarTypeSettingsHandler final : public engine::Owner {
public:
    // A type that no offered group has becomes the first group's first one.
    AvatarTypeSettingsHandler(const AvatarConfig& avatarConfig, engine::Property<AvatarType>& playerAvatarTypeProperty,
                              engine::Ref<ImageCarouselView> avatarGroupScrollView,
                              engine::Ref<ImageCarouselView> avatarOutfitScrollView);

    engine::Property<bool> shouldShowSubTypes;  // the chosen group has more than one type

private:
    struct AvatarGroupConfig {
        std::vector<AvatarType> subTypes;
        std::vector<ImageCarouselItem> subTypeItemData;
    };
    struct AvatarPair {
        int group = 0, outfit = 0;  // a cell of the outfits, which may be there more than once
        bool operator==(const AvatarPair&) const = default;
    };
    void AddGroup(const AvatarConfig& avatarConfig, const AvatarGroupConfigItem& group);
    AvatarType TypeOf(AvatarPair pair) const;
    AvatarPair FindPair(AvatarType type) const;
    void HandlePlayerAvatarTypeChange(AvatarType type);
    void HandleSelectionChange(AvatarPair pair);
    void ShowPair(AvatarPair pair);

    std::vector<AvatarGroupConfig> avatarGroupConfigs_;
    std::map<AvatarType, AvatarPair> avatarTypeToPairs_;
    engine::Property<AvatarType>& playerAvatarTypeProperty_;
    AvatarPair pair_;
    engine::Ref<ImageCarouselView> avatarGroupScrollView_, avatarOutfitScrollView_;
};

class SkinsSettingsAvatarGroupCarouselCell final : public ImageCarouselCell {
public:
    static constexpr float shearLeftPadding = -50, shearRightPadding = -50;

    struct AvatarGroupItemData final : ImageCarouselItemData {
        bool useExteriorBorder = false;  // there are outfits below
    };
    engine::Ref<engine::RectMask> borderMask;
    engine::Ref<engine::Node> exteriorBorder;
    void Fields(engine::FieldList&) override;
    void UpdateContent(const ImageCarouselItem& itemData) override;
};

class SkinsSettingsAvatarOutfitCarouselCell final : public SimpleCarouselCell<ImageCarouselItem> {
public:
    engine::Ref<engine::Image> image;
    void Fields(engine::FieldList&) override;
    void UpdateContent(const ImageCarouselItem& itemData) override;
};

// Carousels go round, so they need some cells: shorter lists are shown repeatedly.
constexpr size_t minItemsInScrollView = 3;
std::vector<ImageCarouselItem> RepeatToFill(std::vector<ImageCarouselItem> items);
ImageCarouselItem MakeItem(engine::Asset<engine::Texture> sprite);
void ShowCell(ImageCarouselView& carousel, int index);  // at once, unless it is on its way there

}  // namespace Durazi
