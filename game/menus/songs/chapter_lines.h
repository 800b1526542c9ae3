// What a chapter asks for, and how it changes the play: a badge, a title and a line below it for each.
#pragma once
#include "game/gameplay/end_game_info.h"
#include "game/menus/songs/music_customization_blocks.h"

namespace engine {
class Text;
}

namespace Durazi {

class AchievementHolder;
class GradeHolder;
class Holder;
class OutlineHolder;
class SimpleHolder;
class SpriteHolder;

class MusicCustomizationChapterCustomizationItem final : public engine::Component {
public:
    engine::Asset<SpriteHolder> spriteHolder;
    engine::Asset<GradeHolder> gradeHolder;
    engine::Asset<SimpleHolder> simpleHolder;
    engine::Asset<OutlineHolder> outlineHolder;
    engine::Asset<AchievementHolder> achievementHolder;
    engine::Ref<engine::Node> contentRoot;  // of the badge
    engine::Ref<engine::Text> titleLabel, descriptionLabel;
    void Fields(engine::FieldList&) override;

    Holder& Initialize(const GoalConfig& goal, const BeatmapInfo* chart);
    void Initialize(const ModConfig& modifier);
    // Dimmed unless the play has met the goal.
    void InitGoalState(const GoalConfig& goal, const EndGameInfo& endGameInfo, const BeatmapInfo* chart);

private:
    Holder& CreateHolder(const GoalConfig& goal, const BeatmapInfo* chart);
    void ShowTexts(const std::string& title, const std::string& description);
};

class MusicCustomizationChapterCustomizationBlock final : public MusicCustomizationBlock {
public:
    engine::Asset<MusicCustomizationChapterCustomizationItem> itemTemplate;
    engine::Ref<engine::Node> layoutGroupRoot;
    void Fields(engine::FieldList&) override;

    void Initialize(std::span<const std::unique_ptr<GoalConfig>> goals, const BeatmapInfo* chart);
    void Initialize(std::span<const std::unique_ptr<ModConfig>> modifiers);
};

}  // namespace Durazi
