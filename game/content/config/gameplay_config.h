// What one play is: made by the menus, read by everything in the play, never changed in between.
#pragma once
#include "game/content/config/book_info.h"

namespace Durazi {

struct GameplayConfig {
    engine::Asset<MusicInfo> musicInfo;
    std::string beatmapInfoId, beatmapInfoIdP2;  // an empty one means the song's first chart
    engine::Asset<GameModeInfo> gameModeInfo;
    engine::Asset<BookInfo> bookInfo;                    // absent for a free play, as is the chapter
    const BookInfo::ChapterInfo* chapterInfo = nullptr;  // of that book
    int numOfPlayers = 1;

    const BeatmapInfo* GetBeatmapInfo(int playerIndex) const {
        return musicInfo->BeatmapInfoById(playerIndex == 0 ? beatmapInfoId : beatmapInfoIdP2);
    }
    bool IsTutorial() const { return musicInfo->IsTutorial(); }
    Durazi::GameModeType GameModeType() const { return gameModeInfo->type; }
    bool IsBookSystem() const { return bookInfo != nullptr; }
    std::span<const std::unique_ptr<ModConfig>> Modifiers() const {
        if (!chapterInfo) return {};
        return chapterInfo->modifiers;
    }
    void Fields(engine::FieldList& f) {  // a chapter is chosen at run time only
        FIELDS(f, musicInfo, beatmapInfoId, beatmapInfoIdP2, gameModeInfo, Optional(bookInfo), numOfPlayers);
    }
};

}  // namespace Durazi
