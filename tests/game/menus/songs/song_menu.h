// The pages around a song, as designed, with songs made for the case.
#pragma once
#include "engine/base/log.h"
#include "engine/sound/sound.h"
#include "game/content/config/game_configs_manager.h"
#include "game/playerdata/player_data_manager.h"
#include "tests/game/shell/view_stack.h"

namespace Durazi {

struct SongMenu : ViewStack {
    SongMenu() {
        player.FactoryReset();
        player.appViewState.selectedGameMode.Set(GameModeType::Slash);
        manager->flashDialogView = library.Load<FlashDialogView>("shell/flash_message");
    }

    // With a chart in the lanes for each level, from easy to hard; 0: without that one.
    std::shared_ptr<MusicInfo> MakeSong(const std::string& id, std::vector<int> levels, bool isUnlocked = true,
                                        MusicInfo::SpecialTag tag = {}) {
        auto song = std::make_shared<MusicInfo>();
        song->id = song->defaultMusicName.localizedString = id;
        song->specialTag = tag;
        for (int i = 0; i < int(levels.size()); ++i) {
            if (levels[size_t(i)] == 0) continue;
            auto& chart = *song->beatmapInfos.emplace_back(std::make_unique<BeatmapInfo>());
            chart.id = std::to_string(i);
            chart.beatmapDifficulty = BeatmapDifficulty(i);
            chart.beatmapDifficultyLevel = levels[size_t(i)];
        }
        if (isUnlocked) Account().beatmapUnlockDataProperty.Get()->AddUnlockedSong(id);
        return song;
    }
    void PlayOnce(const std::string& id, float accuracy, GameStatsGrade grade) {
        PlayRecord play;
        play.gameStats.accuracy = accuracy;
        play.gameStats.grade = grade;
        auto& records = Account().playerSongRecordsDataProperty;
        records.Get()->UpdateOrCreateAllTimeBest(id, play);
        records.Set(records.Get());
    }
    BackendController& Account() { return player.BackendController(); }
    static std::string Heard() {  // since the last time
        static size_t told = 0;
        const auto& all = engine::Sounds().Journal();
        std::string names;
        for (told = std::min(told, all.size()); told < all.size(); ++told) names += all[told].clip + " ";
        return names;
    }

    engine::LogCapture log;
    PlayerDataManager& player = *PlayerDataManager::Instance();
};

}  // namespace Durazi
