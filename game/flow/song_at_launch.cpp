#include "game/flow/song_at_launch.h"

#include "engine/program/launch.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/plain_text.h"

namespace Durazi {

using EnumExtension::ValueNamed;
template <class E>
static E ValueOf(const engine::LaunchOption& option, E otherwise) {
    return option ? ValueNamed<E>(option.Text()) : otherwise;
}

static engine::LaunchOption song("--song", "NAME", "plays a song at once, for example lanterns-up");
static engine::LaunchOption chapter("--chapter", "NAME",
                                    "plays a chapter of a book at once, for example night-shift-3");
static engine::LaunchOption mode("--mode", "MODE", "with --song: slash (the default) or catch",
                                 [](const std::string& name) { ValueNamed<GameModeType>(name); });
static engine::LaunchOption difficulty("--difficulty", "LEVEL", "with --song: easy, normal (the default) or hard",
                                       [](const std::string& name) { ValueNamed<BeatmapDifficulty>(name); });
static engine::LaunchOption players("--players", "N", "with --song or --chapter: 1 or 2",
                                    [](const std::string& number) {
                                        if (number != "1" && number != "2")
                                            throw std::invalid_argument("one or two can play, not " + number);
                                    });

static engine::Asset<MusicInfo> SongNamed(const std::string& id) {
    const auto songs = engine::Content().Load<BasicAddressableConfig>("config/basic")->musicMenuData.allMusicInfos;
    std::string known;
    for (auto& info : songs) {
        if (info->id == id) return info;
        known += (known.empty() ? "" : ", ") + info->id;
    }
    throw std::invalid_argument("there is no song '" + id + "', but these: " + known);
}

// Finds a chapter and its book, and answers the mode in which that is played.
static GameModeType ChooseChapter(const std::string& id, GameplayConfig& config) {
    const auto basic = engine::Content().Load<BasicAddressableConfig>("config/basic");
    const auto& books = basic->bookCollectionConfig;
    std::string known;
    for (auto [gameMode, ofMode] :
         {std::pair(GameModeType::Slash, &books.slashBooks), {GameModeType::Catch, &books.catchBooks}})
        for (auto& book : *ofMode)
            for (auto& info : book->chapters) {
                if (info.id == id) {
                    config.bookInfo = book;
                    config.chapterInfo = &info;
                    return gameMode;
                }
                known += (known.empty() ? "" : ", ") + info.id;
            }
    throw std::invalid_argument("there is no chapter '" + id + "', but these: " + known);
}

std::optional<GameplayConfig> GameplayConfigAtLaunch() {
    if (!song && !chapter) return {};
    GameplayConfig config;
    const auto gameMode = chapter ? ChooseChapter(chapter.Text(), config) : ValueOf(mode, GameModeType::Slash);
    const auto level = chapter ? config.chapterInfo->beatmapDifficulty : ValueOf(difficulty, BeatmapDifficulty::Normal);
    config.musicInfo = chapter ? config.chapterInfo->musicInfo : SongNamed(song.Text());
    config.gameModeInfo = engine::Content().Load<GameModeInfo>(gameMode == GameModeType::Catch ? "config/catch_mode"
                                                                                               : "config/slash_mode");
    config.beatmapInfoId = config.musicInfo->BeatmapInfoIdWithFilter(gameMode, level);
    config.beatmapInfoIdP2 = config.beatmapInfoId;
    config.numOfPlayers = players ? int(players.Number()) : 1;
    if (config.beatmapInfoId.empty())
        throw std::invalid_argument(engine::Format("'{0}' has no {1} chart for the mode {2}", config.musicInfo->id,
                                                   engine::EnumName(level), engine::EnumName(gameMode)));
    return config;
}

}  // namespace Durazi
