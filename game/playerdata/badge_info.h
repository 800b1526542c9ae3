// The general badges that the game shows, and how their texts are called.
#pragma once
#include "game/core/enum_dictionary.h"
#include "game/playerdata/records/badge_progress.h"

namespace Durazi {

class BadgeInfo final : public engine::Object {
public:
    std::vector<Badge> badgesOrder;
    EnumDictionary<Badge, std::string> localizationKeyPrefixes;  // a desktop store knows the badges by these
    void Fields(engine::FieldList& f) override { FIELDS(f, badgesOrder, localizationKeyPrefixes); }
};

}  // namespace Durazi
