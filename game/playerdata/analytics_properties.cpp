/*
 * Describes the game's records as key-value properties, which the analytics events then send. Each
 * overload of GetAnalyticsProperties takes one kind of record and builds a fresh list, without
 * keeping any state. The larger ones are put together from the smaller: a gameplay config merges
 * its song, chart, book and chapter, and a chapter merges its goals and modifiers. Since merged
 * lists share one flat set of keys, songs, charts, books, chapters, goals and modifiers each put a
 * prefix of their own before theirs.
 */
#include "game/playerdata/analytics_properties.h"

#include "game/playerdata/records/grade_texts.h"
#include "game/playerdata/shop.h"

namespace Durazi::AnalyticsExtensions {

using GameStatsExtensions::ToDisplayPlusSignString;

// ---- songs and charts

Properties GetAnalyticsProperties(const MusicInfo& musicInfo) {
    // The names are the default ones, not those of the player's language, so a song is reported
    // alike for all players.
    return {{"music_id", musicInfo.id},
            {"music_name", musicInfo.defaultMusicName.localizedString},
            {"music_artist_name", musicInfo.defaultArtistName.localizedString},
            {"music_bpm", musicInfo.musicBpm},
            {"music_is_tutorial", musicInfo.IsTutorial()}};
}
Properties GetAnalyticsProperties(const BeatmapInfo& beatmapInfo) {
    // The difficulty goes out twice, as the name of its class and as the level within the chart's
    // own data.
    return {{"beatmap_id", beatmapInfo.id},
            {"beatmap_difficulty", NameOf(beatmapInfo.beatmapDifficulty)},
            {"beatmap_difficulty_level", beatmapInfo.beatmapDifficultyLevel},
            {"beatmap_game_mode_type", NameOf(beatmapInfo.gameModeType)}};
}

// ---- books

Properties GetAnalyticsProperties(const BookInfo& bookInfo) {
    // The expiry is sent even when the book has none, so read it together with book_has_expiry.
    return {{"book_id", bookInfo.bookId},
            {"book_title_key", bookInfo.titleLocalizedKey.key},
            {"book_star_requirement", bookInfo.starRequirement},
            {"book_has_expiry", bookInfo.hasExpiry},
            {"book_expiry", bookInfo.expiry},
            {"book_difficulty", NameOf(bookInfo.difficulty)},
            {"book_chapter_count", int(bookInfo.chapters.size())}};
}
Properties GetAnalyticsProperties(const BookInfo::ChapterInfo& chapterInfo) {
    // A chapter may have no song. The key is there all the same, with empty Properties as its
    // value. Both branches are spelled as Properties because the conditional operator needs one
    // common type.
    Properties properties{
        {"chapter_id", chapterInfo.id},
        {"chapter_name", chapterInfo.name},
        {"chapter_type", NameOf(chapterInfo.type)},
        {"chapter_music_info_id", chapterInfo.musicInfo ? Properties(chapterInfo.musicInfo->id) : Properties()},
        {"chapter_beatmap_difficulty", NameOf(chapterInfo.beatmapDifficulty)}};
    // The pointers in both lists are followed without a check, so neither list may hold a null.
    for (auto& goal : chapterInfo.goalConfigs) properties.Merge(GetAnalyticsProperties(*goal));
    for (auto& modifier : chapterInfo.modifiers) properties.Merge(GetAnalyticsProperties(*modifier));
    return properties;
}
Properties GetAnalyticsProperties(const GoalConfig& goalConfig) {
    using enum GoalConfig::GoalDataType;
    // The type is part of the key and not a value. For a goal type named X, goal_X is true, and a
    // number for it goes under goal_X_int_val. A chapter with several goals of different types can
    // so keep them side by side.
    const std::string stem = "goal_" + NameOf(goalConfig.goalType);
    Properties properties{{stem, true}};
    switch (goalConfig.goalDataType()) {
        case Sprite:
        // These two kinds have no value to report, so the key with true is all there is.
        case Empty:
            return properties;
        case Grade:
            properties.Add(stem + "_grade", ToDisplayPlusSignString(goalConfig.gradeConfig.grade));
            return properties;
        case IntValue:
            properties.Add(stem + "_int_val", goalConfig.intValConfig.intValue);
            return properties;
    }
    // There is no default above, so a compiler that warns about unhandled enumerators points here
    // when a kind is added. Until it has a case, it throws.
    throw std::out_of_range("goalDataType");
}
Properties GetAnalyticsProperties(const ModConfig& modConfig) {
    using enum ModConfig::ModDataType;
    // Built like the goals, with its own prefix, so a goal and a modifier of the same name don't
    // collide.
    const std::string stem = "mod_" + NameOf(modConfig.modType);
    Properties properties{{stem, true}};
    switch (modConfig.modDataType()) {
        case Sprite:
            return properties;
        case SpriteFloat:
            properties.Add(stem + "_float_val", modConfig.spriteFloatConfig.floatValue);
            return properties;
    }
    throw std::out_of_range("modDataType");
}

// ---- plays

// A play that ended before its first note has no grade.
static std::string GradeText(GameStatsGrade grade) {
    // None is caught here, so ToDisplayPlusSignString is asked only for real grades.
    return grade == GameStatsGrade::None ? "None" : ToDisplayPlusSignString(grade);
}
Properties GetAnalyticsProperties(const GameplayConfig& gameplayConfig) {
    // The song must be set, as it is followed without a check. The chart, book and chapter below
    // may be missing, and then their keys are missing too.
    Properties properties = GetAnalyticsProperties(*gameplayConfig.musicInfo);
    // Only the chart at index 0 is described, whatever the number of players.
    if (auto* chart = gameplayConfig.GetBeatmapInfo(0)) properties.Merge(GetAnalyticsProperties(*chart));
    if (gameplayConfig.bookInfo) properties.Merge(GetAnalyticsProperties(*gameplayConfig.bookInfo));
    if (gameplayConfig.chapterInfo) properties.Merge(GetAnalyticsProperties(*gameplayConfig.chapterInfo));
    properties.Set("num_of_players", gameplayConfig.numOfPlayers);
    return properties;
}
Properties GetAnalyticsProperties(const GameStats& stats) {
    // A badge that wasn't earned is reported as false, so its key is there for each play.
    const auto has = [&](SongBadge badge) { return stats.badges.Contains(badge); };
    // These keys have no common prefix, so check for equal names before merging them with another
    // record.
    return {{"max_combo", stats.maxCombo},
            {"accuracy", stats.accuracy},
            {"grade", GradeText(stats.grade)},
            {"hit", stats.hit},
            {"miss", stats.miss},
            {"miss_weight", stats.missWeight},
            {"total_notes", stats.totalNotes},
            {"total_weight", stats.totalWeight},
            {"perfect", stats.perfect},
            {"perfect_weight", stats.perfectWeight},
            {"good", stats.good},
            {"good_weight", stats.goodWeight},
            {"perfect_percent", stats.perfectPercent},
            {"good_percent", stats.goodPercent},
            {"calories", stats.calories},
            {"life", stats.life},
            {"achieved_tier1_combo", has(SongBadge::Tier1)},
            {"achieved_tier2_combo", has(SongBadge::Tier2)},
            {"achieved_full_combo", has(SongBadge::FullCombo)},
            {"achieved_all_perfect", has(SongBadge::AllPerfect)},
            {"achieved_clear", has(SongBadge::Clear)}};
}

// ---- goods

Properties GetAnalyticsProperties(const ShopItem& shopItem, int price) {
    // Only the currency comes from the item's own price. The amount is the parameter, so it can
    // differ from the one stored in the item.
    return {{"template_type", NameOf(shopItem.templateType())},
            {"price_type", NameOf(shopItem.price.currency)},
            {"price_count", price},
            {"item_id", shopItem.ItemId()}};
}

}  // namespace Durazi::AnalyticsExtensions
