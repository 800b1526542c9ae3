// The general badges that the game shows, how they look, and how their texts are called.
#pragma once
#include "game/core/enum_dictionary.h"
#include "game/core/string_table.h"
#include "game/playerdata/records/badge_progress.h"

namespace engine {
class Texture;
}

namespace Durazi {

class BadgeInfo final : public engine::Object {
public:
    struct BadgeImage {
        engine::Asset<engine::Texture> frame, icon;
        void Fields(engine::FieldList& f);
    };
    std::vector<Badge> badgesOrder;
    EnumDictionary<Badge, std::string> localizationKeyPrefixes;  // a desktop store knows the badges by these
    EnumDictionary<Badge, BadgeImage> badgeImages;
    TextKey songBadgesDescription;
    void Fields(engine::FieldList& f) override;
};

}  // namespace Durazi
