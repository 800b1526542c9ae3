// The pages around a song, as designed, with songs made for the case.
#pragma once
#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/program/content.h"
#include "engine/sound/sound.h"
#include "game/content/config/game_configs_manager.h"
#include "game/core/singleton_spawner.h"
#include "game/playerdata/player_data_manager.h"
#include "game/shell/view_manager.h"

// Base for tests of pages around a song: a world with the common singletons, a view manager and a
// player in slash mode whose songs and records each case makes itself.
class SongMenu : public testing::Test {
protected:
    SongMenu() {
        // Player data must start empty, or unlocked songs and records of an earlier case would
        // count here.
        player.FactoryReset();
        player.appViewState.selectedGameMode.Set(Durazi::GameModeType::Slash);
        engine::Node design("views");
        design.Add<Durazi::EmptyTopLevelControlPanel>();
        auto& views = design.Add<Durazi::ViewManager>();
        views.controlPanel = *design.Get<Durazi::EmptyTopLevelControlPanel>();
        views.flashDialogView = library.Load<Durazi::FlashDialogView>("shell/flash_message");
        // Keeps the manager of the copy in the world; design is only a template and ends with the
        // constructor.
        manager = Instantiate(design, world.Root()).Get<Durazi::ViewManager>();
    }
    ~SongMenu() override { Durazi::SingletonSpawner::KillAllSingletons(); }

    // With a chart in the lanes for each level, from easy to hard; 0: without that one.
    std::shared_ptr<Durazi::MusicInfo> MakeSong(const std::string& id, std::vector<int> levels, bool isUnlocked = true,
                                                Durazi::MusicInfo::SpecialTag tag = {}) {
        auto song = std::make_shared<Durazi::MusicInfo>();
        song->id = song->defaultMusicName.localizedString = id;
        song->specialTag = tag;
        // The place in the list is the difficulty, the value its level. {3, 0, 7} makes two
        // charts, with the ids "0" and "2": a gap doesn't move the later ones up.
        for (int i = 0; i < int(levels.size()); ++i) {
            if (levels[size_t(i)] == 0) continue;
            auto& chart = *song->beatmapInfos.emplace_back(std::make_unique<Durazi::BeatmapInfo>());
            chart.id = std::to_string(i);
            chart.beatmapDifficulty = Durazi::BeatmapDifficulty(i);
            chart.beatmapDifficultyLevel = levels[size_t(i)];
        }
        if (isUnlocked) Account().beatmapUnlockDataProperty.Get()->AddUnlockedSong(id);
        return song;
    }
    void PlayOnce(const std::string& id, float accuracy, Durazi::GameStatsGrade grade) {
        Durazi::PlayRecord play;
        play.gameStats.accuracy = accuracy;
        play.gameStats.grade = grade;
        auto& records = Account().playerSongRecordsDataProperty;
        records.Get()->UpdateOrCreateAllTimeBest(id, play);
        // The record was changed behind the pointer, which the property can't notice; the same
        // pointer is set again so that the change goes through the property too.
        records.Set(records.Get());
    }
    Durazi::BackendController& Account() { return player.BackendController(); }
    void Run(double seconds) {
        for (double time = 0; !engine::FrameLoop::Reached(time, seconds); time += .05) loop.Run(.05);
    }
    static std::string Heard() {  // since the last time
        // Static, so it lives on from case to case. If the journal has become shorter since, min
        // brings the mark back to its end: with 5 told and 2 entries left, it goes on from 2.
        static size_t told = 0;
        const auto& all = engine::Sounds().Journal();
        std::string names;
        for (told = std::min(told, all.size()); told < all.size(); ++told) names += all[told].clip + " ";
        return names;
    }

    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
    // The comma adds the built content first, since the singletons are loaded from the library on
    // the same line. The player below exists only after them.
    engine::Node& services =
        (AddContent(library), Instantiate(*library.Load<engine::Node>("singletons/common"), world.Root()));
    Durazi::PlayerDataManager& player = *Durazi::PlayerDataManager::Instance();
    engine::Ref<Durazi::ViewManager> manager;
};
