#include "game/playerdata/badge_info.h"

#include "engine/graphics/texture.h"

template struct engine::Registered<Durazi::BadgeInfo>;

namespace Durazi {

void BadgeInfo::BadgeImage::Fields(engine::FieldList& f) {
    FIELDS(f, frame, icon);
}
void BadgeInfo::Fields(engine::FieldList& f) {
    FIELDS(f, badgesOrder, localizationKeyPrefixes, badgeImages, songBadgesDescription);
}

}  // namespace Durazi
