#include "game/playerdata/badge_info.h"

#include "engine/graphics/texture.h"

template struct engine::Registered<Durazi::BadgeInfo>;

namespace Durazi {

void BadgeInfo::BadgeImage::Fields(engine::FieldList& f) {
    FIELDS(f, frame, icon);
}
void BadgeInfo::Fields(engine::FieldList& f) {
    FIELDS(f, badgesOrder, badgeImages, songBadgesDescription);
}
void BadgeInfo::Loaded() {
    const auto& texts = engine::Content().Load<StringTable>("text/badges_en")->texts;
    for (const Badge badge : badgesOrder) {
        const std::string name(engine::EnumName(badge));
        if (!badgeImages[badge].frame) throw std::runtime_error(name + " has no picture");
        for (const std::string& key : {name + "_title", name + "_description"})
            if (!texts.contains(key)) throw std::runtime_error("text/badges_en has no '" + key + "'");
    }
}

}  // namespace Durazi
