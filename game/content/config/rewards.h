// What rewards look like: pictures by count, gem rewards and badges of the experience path.
#pragma once
#include "engine/graphics/texture.h"
#include "game/core/enum_dictionary.h"
#include "game/core/string_table.h"

namespace Durazi {

enum class RewardIdentifier { Gem = 1 };

class RewardDefinition final : public engine::Object {
public:
    struct CountableSprite {
        int count = 0;
        engine::Asset<engine::Texture> sprite;
        void Fields(engine::FieldList& f) { FIELDS(f, count, sprite); }
    };
    struct SpriteConfig {
        engine::Asset<engine::Texture> sprite;
        std::vector<CountableSprite> countableSprites;  // by ascending count
        void Fields(engine::FieldList& f) { FIELDS(f, Optional(sprite), countableSprites); }
    };

    SpriteConfig defaultSpriteConfig, bigSpriteConfig;
    TextKey descriptionLocalizationKey;
    bool showCount = false;

    engine::Asset<engine::Texture> GetSprite(int count, bool useBigSprite) const;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

class RewardConfig final : public engine::Object {
public:
    struct GemsRewardDefinition {
        std::string id;
        int count = 0;
        engine::Asset<engine::Texture> sprite;
        void Fields(engine::FieldList& f) { FIELDS(f, id, count, sprite); }
    };
    struct BadgeConfig {
        int startLevel = 0;
        engine::Asset<engine::Texture> badge, miniBadge;
        void Fields(engine::FieldList& f) { FIELDS(f, startLevel, badge, miniBadge); }
    };
    struct ExpPathLocalConfig {
        TextKey gemsCountRewardTitle;
        std::vector<GemsRewardDefinition> gemsRewardDefinitions;
        std::vector<BadgeConfig> badgeConfigs;  // from the highest start level down

        const GemsRewardDefinition* ResolveGemsReward(std::string_view id) const;  // null when unknown
        engine::Asset<engine::Texture> ResolveBadge(int level) const;
        engine::Asset<engine::Texture> ResolveMiniBadge(int level) const;
        void Fields(engine::FieldList& f) { FIELDS(f, gemsCountRewardTitle, gemsRewardDefinitions, badgeConfigs); }

    private:
        const BadgeConfig* BadgeOf(int level) const;
    };

    EnumDictionary<RewardIdentifier, engine::Asset<RewardDefinition>> rewardDefinitions;
    ExpPathLocalConfig expPath;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

}  // namespace Durazi
