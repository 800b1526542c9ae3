#include "game/menus/skins/avatar_carousels.h"

#include "engine/ui/image.h"
#include "game/core/sfx_manager.h"
#include "game/core/vibration_manager.h"

template struct engine::Registered<Durazi::SkinsSettingsAvatarGroupCarouselCell>;
template struct engine::Registered<Durazi::SkinsSettingsAvatarOutfitCarouselCell>;

namespace Durazi {

std::vector<ImageCarouselItem> RepeatToFill(std::vector<ImageCarouselItem> items) {
    const size_t count = items.size();
    while (count > 0 && items.size() < minItemsInScrollView)
        for (size_t i = 0; i < count; ++i) items.push_back(items[i]);
    return items;
}
ImageCarouselItem MakeItem(engine::Asset<engine::Texture> sprite) {
    auto item = std::make_shared<ImageCarouselItemData>();
    item->sprite = std::move(sprite);
    return item;
}
void ShowCell(ImageCarouselView& carousel, int index) {
    if (carousel.context.selectedIndex != index) carousel.SelectCell(index, false);
}

// ---- group and outfit

using AvatarTypeSettingsHandler = SkinsSettingsCommonPanel::AvatarTypeSettingsHandler;
using GroupCell = SkinsSettingsAvatarGroupCarouselCell;

AvatarTypeSettingsHandler::AvatarTypeSettingsHandler(const AvatarConfig& avatarConfig,
                                                     engine::Property<AvatarType>& playerAvatarTypeProperty,
                                                     engine::Ref<ImageCarouselView> avatarGroupScrollView,
                                                     engine::Ref<ImageCarouselView> avatarOutfitScrollView)
    : playerAvatarTypeProperty_(playerAvatarTypeProperty),
      avatarGroupScrollView_(std::move(avatarGroupScrollView)),
      avatarOutfitScrollView_(std::move(avatarOutfitScrollView)) {
    std::vector<ImageCarouselItem> groups;
    for (const AvatarGroupType type : avatarConfig.avatarGroupTypesInSettings) {
        const AvatarGroupConfigItem& group = avatarConfig.groupItemByType[type];
        AddGroup(avatarConfig, group);
        auto item = std::make_shared<GroupCell::AvatarGroupItemData>();
        item->sprite = group.skinsSettingsImage;
        item->caption = group.localizedName;
        item->useExteriorBorder = group.subTypes.size() > 1;
        groups.push_back(std::move(item));
    }
    avatarGroupScrollView_->UpdateData(std::move(groups));
    ShowPair(FindPair(playerAvatarTypeProperty.Get()));
    avatarGroupScrollView_->SelectionChanged.Add(*this, [this](int index, const ImageCarouselItem&) {
        if (index != pair_.group) HandleSelectionChange({index, 0});
    });
    avatarOutfitScrollView_->SelectionChanged.Add(*this, [this](int index, const ImageCarouselItem&) {
        if (index != pair_.outfit) HandleSelectionChange({pair_.group, index});
    });
    ForEach(*this, playerAvatarTypeProperty.Changes(), [this](AvatarType type) {
        HandlePlayerAvatarTypeChange(type);
    }).Forget();
}

void AvatarTypeSettingsHandler::AddGroup(const AvatarConfig& avatarConfig, const AvatarGroupConfigItem& group) {
    AvatarGroupConfig config{group.subTypes, {}};
    for (const AvatarType type : group.subTypes) {
        const AvatarPair pair{int(avatarGroupConfigs_.size()), int(config.subTypeItemData.size())};
        if (!avatarTypeToPairs_.emplace(type, pair).second)
            throw std::invalid_argument(engine::Format("two groups have the avatar '{0}'", engine::EnumName(type)));
        config.subTypeItemData.push_back(MakeItem(avatarConfig.itemByType[type].settingsImage));
    }
    config.subTypeItemData = RepeatToFill(std::move(config.subTypeItemData));
    avatarGroupConfigs_.push_back(std::move(config));
}

AvatarType AvatarTypeSettingsHandler::TypeOf(AvatarPair pair) const {
    const auto& types = avatarGroupConfigs_.at(size_t(pair.group)).subTypes;
    return types.at(size_t(pair.outfit) % types.size());
}
AvatarTypeSettingsHandler::AvatarPair AvatarTypeSettingsHandler::FindPair(AvatarType type) const {
    const auto found = avatarTypeToPairs_.find(type);
    return found == avatarTypeToPairs_.end() ? AvatarPair() : found->second;
}

void AvatarTypeSettingsHandler::HandleSelectionChange(AvatarPair pair) {
    VibrationManager::OnItemScroll();
    SfxManager::Instance()->PlayGeneralScroll();
    ShowPair(pair);
}
void AvatarTypeSettingsHandler::HandlePlayerAvatarTypeChange(AvatarType type) {
    if (type != TypeOf(pair_)) ShowPair(FindPair(type));
}

// The carousels tell of their moves too, so the pair has to be known before they move.
void AvatarTypeSettingsHandler::ShowPair(AvatarPair pair) {
    pair_ = pair;
    const AvatarGroupConfig& group = avatarGroupConfigs_.at(size_t(pair.group));
    ShowCell(*avatarGroupScrollView_, pair.group);
    if (avatarOutfitScrollView_->Items() != group.subTypeItemData) {
        avatarOutfitScrollView_->UpdateData(group.subTypeItemData);
        avatarOutfitScrollView_->SelectCell(pair.outfit, false);
    }
    ShowCell(*avatarOutfitScrollView_, pair.outfit);
    const bool hasSubTypes = group.subTypes.size() > 1;
    if (shouldShowSubTypes.Get() != hasSubTypes) shouldShowSubTypes.Set(hasSubTypes);
    if (const AvatarType type = TypeOf(pair); type != playerAvatarTypeProperty_.Get())
        playerAvatarTypeProperty_.Set(type);
}

// ---- cells

void SkinsSettingsAvatarGroupCarouselCell::Fields(engine::FieldList& f) {
    ImageCarouselCell::Fields(f);
    FIELDS(f, borderMask, exteriorBorder);
}
void SkinsSettingsAvatarGroupCarouselCell::UpdateContent(const ImageCarouselItem& itemData) {
    ImageCarouselCell::UpdateContent(itemData);
    const auto* group = dynamic_cast<const AvatarGroupItemData*>(itemData.get());
    const bool useExteriorBorder = group && group->useExteriorBorder;
    borderMask->insets = {shearLeftPadding, useExteriorBorder ? 1 : 0, shearRightPadding, 0};
    exteriorBorder->SetActive(useExteriorBorder && IsSelected());
}

void SkinsSettingsAvatarOutfitCarouselCell::Fields(engine::FieldList& f) {
    SimpleCarouselCell::Fields(f);
    FIELDS(f, image);
}
void SkinsSettingsAvatarOutfitCarouselCell::UpdateContent(const ImageCarouselItem& itemData) {
    image->sprite = itemData->sprite;
}

}  // namespace Durazi
