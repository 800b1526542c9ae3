// The general badges that the game shows, and how they look. The keys of their texts begin with their names.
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
    EnumDictionary<Badge, BadgeImage> badgeImages;
    TextKey songBadgesDescription;
    void Fields(engine::FieldList& f) override;
    void Loaded() override;
};

}  // namespace Durazi
