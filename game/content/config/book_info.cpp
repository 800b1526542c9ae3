/*
 * Describes goals, modifiers, chapters and books to the engine's field list and adds the rules
 * that depend on their contents. Goals and modifiers map their type to the kind of settings that
 * goes with it, and a chapter without a picture falls back to its song's jacket. Loaded checks the
 * ids that link the chapters and throws when they do not hold together.
 */
#include "game/content/config/book_info.h"

#include <set>
#include <stdexcept>

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/graphics/texture.h"

template struct engine::Registered<Durazi::GoalConfig>;
template struct engine::Registered<Durazi::ModConfig>;
template struct engine::Registered<Durazi::ChapterModifierConfigs>;
template struct engine::Registered<Durazi::BookInfo>;

namespace Durazi {

void GoalConfig::SpriteConfig::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(sprite));
}
void GoalConfig::Fields(engine::FieldList& f) {
    FIELDS(f, goalType, spriteConfig, gradeConfig, intValConfig);
}

GoalConfig::GoalDataType GoalConfig::goalDataType() const {
    // There is no default case, so a compiler can point out a goal type that was added and not
    // handled. A value that matches no case ends at the warning.
    switch (goalType) {
        case GoalType::MaxCombo:
        case GoalType::MissCount:
        case GoalType::BurnCalorie:
        case GoalType::FinishLife:
            return GoalDataType::IntValue;
        case GoalType::Grade:
            return GoalDataType::Grade;
        case GoalType::FinishOnce:
            return GoalDataType::Sprite;
        case GoalType::FullCombo:
        case GoalType::AllPerfect:
            return GoalDataType::Empty;
    }
    engine::LogWarning("{0} not implemented.", goalType);
    return GoalDataType::Sprite;
}

void ModConfig::SpriteFloatConfig::Fields(engine::FieldList& f) {
    FIELDS(f, Optional(sprite), floatValue);
}
void ModConfig::Fields(engine::FieldList& f) {
    FIELDS(f, modType, spriteFloatConfig, spriteConfig);
}

ModConfig::ModDataType ModConfig::modDataType() const {
    switch (modType) {
        case ModType::LifeSystem:
        case ModType::PoseReverseLeftRight:
        case ModType::PoseReverseUpDown:
            return ModDataType::Sprite;
        default:
            break;
    }
    // Relies on the order of ModType: a modifier declared between these two gets SpriteFloat
    // without being named here, while an unlisted one outside them ends at the warning.
    if (modType >= ModType::LargeSlash && modType <= ModType::SlashSudden) return ModDataType::SpriteFloat;
    engine::LogWarning("{0} not implemented.", modType);
    return ModDataType::Sprite;
}

void BookInfo::ChapterInfo::Fields(engine::FieldList& f) {
    FIELDS(f, id, name, prerequisiteIds, Optional(backgroundImage), type, position, connectionAnchor, musicInfo,
           beatmapDifficulty, goalConfigs, modifiers);
}
engine::Asset<engine::Texture> BookInfo::ChapterInfo::BackgroundImage() const {
    // musicInfo is used when the chapter has no image of its own, and must then not be null.
    return backgroundImage ? backgroundImage : musicInfo->GetMusicJacket();
}

void BookInfo::Fields(engine::FieldList& f) {
    FIELDS(f, bookId, Optional(bookCover), relativeLatitude, titleLocalizedKey, starRequirement, hasExpiry, expiry,
           difficulty, chapters);
}
void BookInfo::Loaded() {
    for (auto& chapter : chapters) {  // without those that had a mistake, which was reported
        std::erase(chapter.goalConfigs, nullptr);
        std::erase(chapter.modifiers, nullptr);
    }
    // The views point into the chapters' own id strings, so chapters must not change while the set
    // is in use.
    std::set<std::string_view> ids;
    for (auto& chapter : chapters)
        if (!ids.insert(chapter.id).second) throw std::runtime_error("two chapters have the id '" + chapter.id + "'");
    // Needs its own pass once the ids are complete, as a chapter may require one that stands later
    // in the list.
    for (auto& chapter : chapters)
        for (auto& id : chapter.prerequisiteIds)
            if (!ids.contains(id))
                throw std::runtime_error("chapter '" + chapter.id + "' needs '" + id + "', which is no chapter");
}
bool BookInfo::IsExpired() const {
    // The comparison includes equality, so the book counts as expired from the very tick of
    // expiry.
    return engine::CurrentClock().LocalTicks() >= expiry.ticks;
}

}  // namespace Durazi
