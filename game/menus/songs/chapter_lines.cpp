#include "game/menus/songs/chapter_lines.h"

#include "engine/ui/text.h"
#include "game/menus/results/holders.h"
#include "game/playerdata/records/grade_texts.h"

template struct engine::Registered<Durazi::MusicCustomizationChapterCustomizationItem>;
template struct engine::Registered<Durazi::MusicCustomizationChapterCustomizationBlock>;

namespace Durazi {

using Item = MusicCustomizationChapterCustomizationItem;

// ---- one line

void Item::Fields(engine::FieldList& f) {
    FIELDS(f, spriteHolder, gradeHolder, simpleHolder, outlineHolder, achievementHolder, contentRoot, titleLabel,
           descriptionLabel);
}
void Item::ShowTexts(const std::string& title, const std::string& description) {
    titleLabel->text = TableNameMethods::GetLocalizedString(title);
    descriptionLabel->text = description;
}

Holder& Item::CreateHolder(const GoalConfig& goal, const BeatmapInfo* chart) {
    const auto add = [this](auto& holderTemplate) -> auto& {
        return engine::Instantiate(*holderTemplate, *contentRoot);
    };
    switch (goal.goalType) {
        case GoalType::MaxCombo:
        case GoalType::MissCount:
        case GoalType::BurnCalorie: {
            auto& holder = add(simpleHolder);
            holder.InitializeGoal(goal);
            return holder;
        }
        case GoalType::Grade: {
            auto& holder = add(gradeHolder);
            holder.InitializeGoal(goal.gradeConfig.grade);
            return holder;
        }
        case GoalType::FinishLife: {
            auto& holder = add(outlineHolder);
            holder.Initialize(goal.intValConfig.intValue);
            return holder;
        }
        case GoalType::FinishOnce: {
            auto& holder = add(spriteHolder);
            holder.Initialize(goal.spriteConfig);
            return holder;
        }
        case GoalType::FullCombo:
        case GoalType::AllPerfect: {
            auto& holder = add(achievementHolder);
            holder.Initialize(goal.goalType == GoalType::FullCombo ? SongBadge::FullCombo : SongBadge::AllPerfect,
                              chart);
            return holder;
        }
    }
    throw std::out_of_range("goalType");
}

Holder& Item::Initialize(const GoalConfig& goal, const BeatmapInfo* chart) {
    Holder& holder = CreateHolder(goal, chart);
    const int value = goal.intValConfig.intValue;
    const auto show = [this](const std::string& name, const std::string& description, const auto&... arguments) {
        ShowTexts("goal_" + name + "_title",
                  TableNameMethods::GetLocalizedString("goal_" + description + "_description", arguments...));
    };
    switch (goal.goalType) {
        case GoalType::MaxCombo:
            show("combo", "combo", value);
            break;
        case GoalType::Grade:
            show("grade", goal.gradeConfig.grade == GameStatsGrade::SPlus ? "grade" : "grade_sp",
                 GameStatsExtensions::ToDisplayPlusSignString(goal.gradeConfig.grade));
            break;
        case GoalType::MissCount:
            show("misses", value < 1 ? "misses_any" : "misses", value);
            break;
        case GoalType::BurnCalorie:
            show("calories", "calories", value);
            break;
        case GoalType::FinishLife:
            show("life", value < 100 ? "life" : "life_full", value);
            break;
        case GoalType::FinishOnce:
            show("finish_song", "finish_song");
            break;
        case GoalType::FullCombo:
            show("full_combo", "full_combo");
            break;
        case GoalType::AllPerfect:
            show("all_perfect", "all_perfect");
            break;
    }
    return holder;
}

void Item::InitGoalState(const GoalConfig& goal, const EndGameInfo& endGameInfo, const BeatmapInfo* chart) {
    const bool isDone = endGameInfo.goalStateByGoal.at(goal.goalType)->Type() == GoalStateType::Done;
    Initialize(goal, chart).SetDimState(!isDone);
}

void Item::Initialize(const ModConfig& modifier) {
    // What the line says of the modifier's value.
    enum class Says { Nothing, Less, More, Degrees };
    struct Line {
        const char* name;
        Says says;
    };
    static const std::map<ModType, Line> lines = {{ModType::LargeSlash, {"slash_harder", Says::Nothing}},
                                                  {ModType::LargeSlide, {"slide_harder", Says::Nothing}},
                                                  {ModType::SlowerSpeed, {"slower_notes", Says::Less}},
                                                  {ModType::FasterSpeed, {"faster_notes", Says::More}},
                                                  {ModType::LifeSystem, {"survival", Says::Nothing}},
                                                  {ModType::SmallerCatchNoteSize, {"smaller_notes", Says::Less}},
                                                  {ModType::LargerCatchNoteSize, {"bigger_notes", Says::More}},
                                                  {ModType::LongArm, {"long_arm", Says::More}},
                                                  {ModType::ShortArm, {"short_arm", Says::Less}},
                                                  {ModType::PoseReverseLeftRight, {"body_mirror", Says::Nothing}},
                                                  {ModType::PoseReverseUpDown, {"upside_down", Says::Nothing}},
                                                  {ModType::PoseHorizontalScale, {"fat_body", Says::Nothing}},
                                                  {ModType::PoseHorizontalRotation, {"body_rotation", Says::Degrees}},
                                                  {ModType::SlashSudden, {"sudden", Says::Nothing}}};
    const auto& [name, says] = lines.at(modifier.modType);

    auto& holder = engine::Instantiate(*spriteHolder, *contentRoot);
    if (modifier.modDataType() == ModConfig::ModDataType::SpriteFloat)
        holder.Initialize(modifier.spriteFloatConfig);
    else
        holder.Initialize(modifier.spriteConfig);
    const double value = double(modifier.spriteFloatConfig.floatValue);
    const auto percent = [](double part) { return std::to_string(std::lround(part * 100)) + "%"; };
    const std::string argument = says == Says::Less   ? percent(1 - value)
                                 : says == Says::More ? percent(value - 1)
                                                      : std::to_string(std::lrint(value));  // halves to even
    ShowTexts("mod_" + std::string(name) + "_title",
              TableNameMethods::GetLocalizedString("mod_" + std::string(name) + "_description", argument));
}

// ---- all of a chapter

void MusicCustomizationChapterCustomizationBlock::Fields(engine::FieldList& f) {
    FIELDS(f, itemTemplate, layoutGroupRoot);
}
void MusicCustomizationChapterCustomizationBlock::Initialize(std::span<const std::unique_ptr<GoalConfig>> goals,
                                                             const BeatmapInfo* chart) {
    for (auto& goal : goals) engine::Instantiate(*itemTemplate, *layoutGroupRoot).Initialize(*goal, chart);
}
void MusicCustomizationChapterCustomizationBlock::Initialize(std::span<const std::unique_ptr<ModConfig>> modifiers) {
    for (auto& modifier : modifiers) engine::Instantiate(*itemTemplate, *layoutGroupRoot).Initialize(*modifier);
}

}  // namespace Durazi
