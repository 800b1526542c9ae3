// Books of chapters: songs to play with goals to reach and modifiers that change the play.
#pragma once
#include "game/content/config/music_info.h"
#include "game/content/game_stats_grade.h"

namespace Durazi {

enum class GoalType { MaxCombo, Grade, MissCount, BurnCalorie, FinishLife, FinishOnce, FullCombo = 7, AllPerfect };

class GoalConfig : public engine::Object {
public:
    enum class GoalDataType { Sprite, Empty, Grade, IntValue };
    struct SpriteConfig {
        engine::Asset<engine::Texture> sprite;
        void Fields(engine::FieldList& f);
    };
    struct GradeConfig {
        GameStatsGrade grade = GameStatsGrade::None;
        void Fields(engine::FieldList& f) { FIELDS(f, grade); }
    };
    struct IntValConfig {
        int intValue = 0;
        void Fields(engine::FieldList& f) { FIELDS(f, intValue); }
    };

    GoalType goalType = GoalType::MaxCombo;
    SpriteConfig spriteConfig;  // which of the three counts follows from the type
    GradeConfig gradeConfig;
    IntValConfig intValConfig;

    GoalDataType goalDataType() const;
    void Fields(engine::FieldList&) override;
};

enum class ModType {
    LargeSlash,
    LargeSlide,
    SlowerSpeed,
    FasterSpeed,
    LifeSystem,
    SmallerCatchNoteSize,
    LargerCatchNoteSize,
    LongArm,
    ShortArm,
    PoseReverseLeftRight,
    PoseReverseUpDown,
    PoseHorizontalScale,
    PoseHorizontalRotation,
    SlashSudden,
    NextValue  // end marker
};

class ModConfig : public engine::Object {
public:
    enum class ModDataType { Sprite, SpriteFloat };
    struct SpriteFloatConfig {
        engine::Asset<engine::Texture> sprite;
        float floatValue = 0;
        void Fields(engine::FieldList& f);
    };

    ModType modType = ModType::LargeSlash;
    SpriteFloatConfig spriteFloatConfig;  // which of the two counts follows from the type
    GoalConfig::SpriteConfig spriteConfig;

    ModDataType modDataType() const;
    void Fields(engine::FieldList&) override;
};

// The presets of the chapter editor.
class ChapterModifierConfigs : public engine::Object {
public:
    enum class Modifier {
        LargeSlash15,
        LargeSlide15,
        Speed04,
        Speed05,
        Speed06,
        Speed07,
        Speed08,
        Speed09,
        Speed10,
        Speed11,
        Speed12,
        Speed13,
        Speed14,
        Speed15,
        Speed16,
        Speed18,
        Speed20,
        LifeSystem,
        CatchNodeSize04,
        CatchNodeSize06,
        CatchNodeSize08,
        CatchNodeSize10,
        CatchNodeSize12,
        CatchNodeSize14,
        CatchNodeSize16,
        CatchNodeSize18,
        CatchNodeSize20,
        NextValue  // end marker
    };
};

class BookInfo : public engine::Object {
public:
    struct ChapterInfo {
        enum class ChapterType { Normal, Special, Question };
        enum class ConnectionAnchor { Center, CornerOrMidEdge, Corner, MidEdge };

        std::string id, name;
        std::vector<std::string> prerequisiteIds;
        engine::Asset<engine::Texture> backgroundImage;  // may be absent
        ChapterType type = ChapterType::Normal;
        engine::vec2 position{0};  // in the chapter graph
        ConnectionAnchor connectionAnchor = ConnectionAnchor::Center;
        engine::Asset<MusicInfo> musicInfo;
        BeatmapDifficulty beatmapDifficulty = BeatmapDifficulty::Easy;
        std::vector<std::unique_ptr<GoalConfig>> goalConfigs;
        std::vector<std::unique_ptr<ModConfig>> modifiers;

        engine::Asset<engine::Texture> BackgroundImage() const;  // its own, or the song's cover
        void Fields(engine::FieldList& f);
    };

    std::string bookId;
    engine::Asset<engine::Texture> bookCover;
    float relativeLatitude = 0;  // on the globe of the book views
    TextKey titleLocalizedKey;
    int starRequirement = 0;
    bool hasExpiry = false;
    UDateTime expiry;  // in the device's local time
    BeatmapDifficulty difficulty = BeatmapDifficulty::Easy;
    std::vector<ChapterInfo> chapters;

    bool IsExpired() const;  // whoever asks looks at hasExpiry first
    bool IsLocked() const;
    void Fields(engine::FieldList&) override;
    void Loaded() override;
};

}  // namespace Durazi
