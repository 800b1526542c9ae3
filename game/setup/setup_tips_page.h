// Short hints for placing the camera and the players, as designers list them.
#pragma once
#include "engine/graphics/texture.h"
#include "engine/objects/scene.h"
#include "game/core/string_table.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Durazi {

enum class SetupTipsPageItemDeviceType { All, Mobile };  // Mobile: for phones and tablets only

struct SetupTipsPageItemConfig {
    engine::Asset<engine::Texture> sprite;
    TextKey descriptionLocalizationKey;
    SetupTipsPageItemDeviceType deviceType = SetupTipsPageItemDeviceType::All;
    void Fields(engine::FieldList&);
};

class SetupTipsPageItem final : public engine::Component {
public:
    engine::Ref<engine::Image> iconImage;
    engine::Ref<engine::Text> description;
    void SetConfig(const SetupTipsPageItemConfig& aConfig);
    void Fields(engine::FieldList&) override;
};

class SetupTipsPageController final : public engine::Component {
public:
    std::vector<SetupTipsPageItemConfig> configs;
    engine::Ref<engine::Node> setupItemsContainer;
    engine::Asset<SetupTipsPageItem> setupItemTemplate;
    void Fields(engine::FieldList&) override;
    void OnCreate() override;
};

}  // namespace Durazi
