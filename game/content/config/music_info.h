// Songs, their charts, and the two ways to play them, as designers describe them.
#pragma once
#include <string>
#include <vector>

#include "engine/objects/lazy.h"
#include "game/content/game_mode.h"
#include "game/core/date_time.h"
#include "game/core/enum_dictionary.h"
#include "game/core/string_table.h"

namespace engine {
class Clip;
class Texture;
}  // namespace engine

namespace Durazi {

class BeatmapUnlockData;
class ParsedBeatmap;
class ParsedVisualBeatmap;
enum class SlashSceneType;
enum class CatchSceneType;

// One text for one locale.
struct CustomizedLocalizedString {
    std::string locale, localizedString;
    void Fields(engine::FieldList& f) { FIELDS(f, locale, localizedString); }
};
// The text for the locale, or else the fallback.
const std::string& PickLocalized(const std::vector<CustomizedLocalizedString>& texts, std::string_view locale,
                                 const std::string& fallback);

enum class TutorialScriptId {
    None,
    Catch1,
    Catch2,
    Slash1,
    Slash2,
    Catch3,
    Slash3,
    CatchAprilFool2023,
    SlashAprilFool2023
};

enum class Beatmapper { Birch, Hazel, Juniper, Willow, Yarrow, Sorrel, Fennel, Clover, Bramble, Heather };

// How the authors of the charts are called.
class BeatmapperConfig final : public engine::Object {
public:
    struct LocalizedStringConfig {
        std::string defaultString;
        std::vector<CustomizedLocalizedString> localizedStrings;
        void Fields(engine::FieldList& f) { FIELDS(f, defaultString, localizedStrings); }
    };
    EnumDictionary<Beatmapper, LocalizedStringConfig> beatmapperLocalizedStrings;
    const std::string& GetLocalizedBeatmapperString(std::string_view locale, Beatmapper beatmapper) const;
    void Fields(engine::FieldList&) override;
};

class GameModeInfo : public engine::Object {
public:
    GameModeType type = GameModeType::Slash;
    engine::Asset<engine::Texture> smallIcon;
    std::string gameModeName;
    engine::Address<engine::Node> gameScene;
    void Fields(engine::FieldList&) override;
};

class SceneColorPaletteLevelBasedGroup;

// One chart of a song.
class BeatmapInfo : public engine::Object {
public:
    std::string id;
    engine::Lazy<ParsedBeatmap> baseBeatmap;
    GameModeType gameModeType = GameModeType::Slash;
    SlashSceneType slashSceneType;  // the first world, unless the song names another one
    CatchSceneType catchSceneType;
    engine::Asset<SceneColorPaletteLevelBasedGroup> colorPaletteGroup;  // none: the scene's own
    engine::Lazy<ParsedVisualBeatmap> visualBeatmap;                    // may be absent
    BeatmapDifficulty beatmapDifficulty = BeatmapDifficulty::Easy;
    int beatmapDifficultyLevel = 0;
    bool isAvailable = true;
    float globalTimeOffset = 0;  // seconds, added to every note and cue
    Beatmapper beatmapper = Beatmapper::Birch;
    std::string overrideBeatmapper;  // shown instead of the beatmapper's name when not empty
    TutorialScriptId scriptId = TutorialScriptId::None;
    bool notIncludedInRating = false;

    BeatmapInfo();
    int GetMaxCombo() const;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

class MusicInfo : public engine::Object {
public:
    enum class SpecialTag { None, Tutorial, AprilFool2023, Random, UnlockAllSongs = 999 };
    struct TutorialConfig {
        TextKey titleLocalizationKey, contextLocalizationKey;
        void Fields(engine::FieldList& f) { FIELDS(f, titleLocalizationKey, contextLocalizationKey); }
    };

    std::string id;
    CustomizedLocalizedString defaultMusicName, defaultArtistName;
    std::vector<CustomizedLocalizedString> localizedMusicName, localizedArtistName;
    int musicBpm = 0;
    engine::Address<engine::Clip> musicShortAudioClipAddress, musicAudioClipAddress;
    engine::Address<engine::Texture> musicJacketAddress;
    bool overrideCatchJacket = false;
    engine::Address<engine::Texture> catchMusicJacketAddress;
    std::vector<std::unique_ptr<BeatmapInfo>> beatmapInfos;
    bool isExpiredAfter2025Apr = false;  // withdrawn, unless the player unlocked it
    SpecialTag specialTag = SpecialTag::None;
    TutorialConfig catchTutorialConfig, slashTutorialConfig;
    float musicVolume = 1, sfxVolume = 1;
    bool excludeFromMusicList = false;
    UDateTime availableStartTime;
    bool hasExpiry = false;
    UDateTime expiryTime;

    bool IsSpecial() const { return specialTag != SpecialTag::None; }
    bool IsTutorial() const { return specialTag == SpecialTag::Tutorial; }
    bool IsSingleBeatmapSong() const { return specialTag == SpecialTag::AprilFool2023; }
    bool IsRandom() const { return specialTag == SpecialTag::Random; }
    bool ShouldIncludeInMusicList() const;
    bool operator==(const MusicInfo& other) const;  // the same title and artist

    const engine::Address<engine::Texture>& JacketAddress(GameModeType gameModeType) const;
    engine::Asset<engine::Texture> GetMusicJacket(GameModeType gameModeType) const;
    engine::Asset<engine::Texture> GetMusicJacket() const;  // for the mode that is selected in the menus
    const std::string& GetLocalizedMusicName(std::string_view locale) const;
    const std::string& GetLocalizedArtistName(std::string_view locale) const;

    // Null when there is none. An empty id asks for the first chart.
    const BeatmapInfo* BeatmapInfoById(std::string_view id) const;
    std::string BeatmapInfoIdWithFilter(GameModeType gameModeType, BeatmapDifficulty difficulty) const;  // or empty
    // Of the next easier chart of the mode when there is none, else of the next harder one.
    std::string NearestBeatmapInfoId(GameModeType gameModeType, BeatmapDifficulty difficulty) const;
    const BeatmapInfo* NearestBeatmapInfo(GameModeType gameModeType, BeatmapDifficulty difficulty) const;  // or null
    // When no chart fits, the first one, whatever its mode.
    const BeatmapInfo* BeatmapInfoWithFilter(GameModeType gameModeType, BeatmapDifficulty difficulty) const;

    virtual engine::Task<engine::Asset<engine::Clip>> LoadMusic() const;
    virtual void UnloadMusic() const;

    bool IsAvailableAt(int64_t currTicks) const;
    bool IsUnlocked(const BeatmapUnlockData& beatmapUnlockData, GameModeType gameModeType = GameModeType::Slash) const;
    bool IsUnlocked(const BeatmapUnlockData& beatmapUnlockData, GameModeType gameModeType,
                    BeatmapDifficulty difficulty) const;
    bool IsLockedExpiredPopSong(const BeatmapUnlockData& beatmapUnlockData) const;

    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

// A song made at run time, whose music is in memory already.
class LocalMusicInfo : public MusicInfo {
public:
    engine::Asset<engine::Clip> localAudioClip;
    engine::Task<engine::Asset<engine::Clip>> LoadMusic() const override;
    void UnloadMusic() const override {}
};

}  // namespace Durazi
