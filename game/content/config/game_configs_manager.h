// The basic configuration: the song catalogue, the books and the rewards, and which songs are offered now.
#pragma once
#include <set>

#include "game/content/config/book_info.h"
#include "game/content/config/rewards.h"
#include "game/core/singleton.h"

namespace Durazi {

struct MusicMenuConfig {
    std::vector<std::string> releasedMusicCollection, brevantTvMusicCollection,
        marvaneFullMusicCollection;            // in menu order
    std::vector<std::string> defaultUnlocked;  // for every player
    std::string tutorialMusicInfoId;
    std::vector<engine::Asset<MusicInfo>> allMusicInfos;

    const std::vector<std::string>& GetSelectedMusicIds() const;  // of this edition
    const std::vector<std::string>& GetIncludedMusicIdArray() const { return GetSelectedMusicIds(); }
    std::set<std::string> GetIncludedMusicIdSet() const;
    std::set<std::string> GetDefaultUnlockedMusicIds() const;
    engine::Asset<MusicInfo> ResolveMusicInfo(const std::string& musicId) const;  // throws for an unknown one
    bool TryResolveMusicInfo(const std::string& musicId, engine::Asset<MusicInfo>& musicInfo) const;
    engine::Asset<MusicInfo> GetTutorial() const { return ResolveMusicInfo(tutorialMusicInfoId); }
    std::vector<engine::Asset<MusicInfo>> GetAvailableMusicInfos() const;

    void Fields(engine::FieldList& f);

private:
    mutable std::map<std::string, engine::Asset<MusicInfo>, std::less<>> musicInfoMap_;  // made on first use
};

struct BookCollectionConfig {
    std::vector<engine::Asset<BookInfo>> catchBooks, slashBooks;
    engine::Asset<BookInfo> catchOnBoardingBook, slashOnBoardingBook;

    const std::vector<engine::Asset<BookInfo>>& GetActiveBooks(GameModeType gameModeType,
                                                               const std::set<std::string>& unlockedBookIds) const;
    engine::Asset<BookInfo> GetTutorialBook(GameModeType gameModeType) const;
    void Fields(engine::FieldList& f) {
        FIELDS(f, catchBooks, slashBooks, Optional(catchOnBoardingBook), Optional(slashOnBoardingBook));
    }
};

class BasicAddressableConfig final : public engine::Object {
public:
    MusicMenuConfig musicMenuData;
    BookCollectionConfig bookCollectionConfig;
    engine::Asset<RewardConfig> rewardConfig;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

class GameConfigsManager final : public Singleton<GameConfigsManager> {
public:
    bool autoLoadDependencies = false;
    std::string mainSceneName;
    engine::Address<BasicAddressableConfig> basicConfigAddress;
    // What must be there before the menus: groups of content, and scenes.
    std::vector<engine::Address<engine::Object>> dependencyMarkers, dependencyScenes;
    engine::Asset<GameModeInfo> catchModeInfo, slashModeInfo;

    MusicMenuConfig musicMenuData;  // these three are empty until the configuration is loaded
    BookCollectionConfig bookCollectionConfig;
    engine::Asset<RewardConfig> rewardConfig;

    engine::Task<> LoadDependencies();
    engine::Task<>
    LoadDependenciesIfNeeded();  // ends at once when a load runs or succeeded; a failed one is tried again
    std::vector<std::string> DependentKeys() const;
    engine::Stream<engine::Asset<RewardConfig>> RewardConfigProperty() const;
    engine::Asset<GameModeInfo> GetGameModeInfo(GameModeType gameModeType) const;

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    enum class LoadState { None, Started, Failed };
    LoadState loadState_ = LoadState::None;
    engine::Asset<BasicAddressableConfig> basicConfig_;
    engine::Property<engine::Asset<RewardConfig>> rewardConfigProperty_;
};

class DifficultyStarsConfig final : public engine::Object {
public:
    engine::vec4 dimColor{0}, easyColor{0}, normalColor{0}, hardColor{0};  // dim: of unlit stars
    engine::vec4 GetColor(BeatmapDifficulty difficulty) const;
    void Fields(engine::FieldList& f) override { FIELDS(f, dimColor, easyColor, normalColor, hardColor); }
};

// How many shards the next song box costs, by the number of boxes opened so far.
struct SongUnlockConfig {
    struct Row {
        int requiredShards = 0, numBoxes = 0;
        void Fields(engine::FieldList& f) { FIELDS(f, requiredShards, numBoxes); }
    };
    std::vector<Row> configRows;
    int trailingRequiredShards = 0;

    int GetRequirement(int numOpenedBoxes) const;
    void Fields(engine::FieldList& f) { FIELDS(f, configRows, trailingRequiredShards); }
};

}  // namespace Durazi
