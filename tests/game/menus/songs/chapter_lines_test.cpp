// What players read of a chapter's goals and rules.
#include "game/menus/songs/chapter_lines.h"

#include <gtest/gtest.h>

#include "engine/program/content.h"
#include "engine/ui/text.h"
#include "game/menus/results/holders.h"

using namespace Durazi;

namespace {

struct ChapterLines : testing::Test {
    ChapterLines() { engine::AddContent(library); }
    auto& NewLine() {
        return engine::Instantiate(*library.Load<MusicCustomizationChapterCustomizationItem>("menus/home/chapter_line"),
                                   world.Root());
    }
    template <class Config>
    std::string Texts(const Config& config) {
        auto& line = NewLine();
        if constexpr (std::is_same_v<Config, GoalConfig>)
            line.Initialize(config, nullptr);
        else
            line.Initialize(config);
        return line.titleLabel->text + ": " + line.descriptionLabel->text;
    }

    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
};

}  // namespace

TEST_F(ChapterLines, NameGoalsWithTheirValues) {
    using enum GoalType;
    for (auto [type, value, text] : {std::tuple(MaxCombo, 40, "Combo: 40 notes in a row"),
                                     {MissCount, 0, "Misses: Don't miss a note"},
                                     {MissCount, 3, "Misses: 3 at most"},
                                     {BurnCalorie, 10, "Calories: Burn 10 kcal"},
                                     {FinishLife, 99, "Life: Finish with 99% or more"},
                                     {FinishLife, 100, "Life: Finish with all of it"},
                                     {FinishOnce, 0, "Finish: Play to the end"},
                                     {FullCombo, 0, "Full combo: Hit every note"}}) {
        GoalConfig goal;
        goal.goalType = type;
        goal.intValConfig.intValue = value;
        EXPECT_EQ(Texts(goal), text);
    }
    GoalConfig grade;
    grade.goalType = Grade;
    grade.gradeConfig.grade = GameStatsGrade::APlus;
    EXPECT_EQ(Texts(grade), "Grade: Reach A+ or better");
    grade.gradeConfig.grade = GameStatsGrade::SPlus;
    EXPECT_EQ(Texts(grade), "Grade: Reach S+");
}

TEST_F(ChapterLines, TellHowMuchTheRulesChange) {
    using enum ModType;
    for (auto [type, value, text] : {std::tuple(FasterSpeed, 1.4f, "Fast notes: 40% faster"),
                                     {SlowerSpeed, 0.8f, "Slow notes: 20% slower"},
                                     {LargerCatchNoteSize, 1.2f, "Large notes: 20% larger"},
                                     {PoseHorizontalRotation, 2.5f, "Turned: By 2°"},
                                     {PoseHorizontalRotation, 3.5f, "Turned: By 4°"},
                                     {LifeSystem, 0, "Survival: Misses cost life"}}) {
        ModConfig modifier;
        modifier.modType = type;
        modifier.spriteFloatConfig.floatValue = value;
        EXPECT_EQ(Texts(modifier), text);
    }
}

TEST_F(ChapterLines, DimGoalsThatWereNotMet) {
    EndGameInfo play;
    const auto& goals = library.Load<BookInfo>("books/night_shift")->chapters.at(2).goalConfigs;
    for (auto& goal : goals) play.goalStateByGoal[goal->goalType] = GoalState::CreateState(*goal);
    play.goalStateByGoal[GoalType::FinishLife]->SetType(GoalStateType::Done);
    auto &life = NewLine(), &perfect = NewLine();
    life.InitGoalState(*goals[0], play, nullptr);
    perfect.InitGoalState(*goals[1], play, nullptr);
    EXPECT_EQ(life.GetNode().GetInTree<Holder>().at(0)->holderCanvasGroup->alpha, 1);
    EXPECT_EQ(perfect.GetNode().GetInTree<Holder>().at(0)->holderCanvasGroup->alpha, 0.5f);
    EXPECT_EQ(life.GetNode().GetInTree<OutlineHolder>().at(0)->duoTopText->text, "50%");
}
