#include "game/menus/results/holders.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/program/content.h"
#include "engine/ui/canvas.h"
#include "engine/ui/shape.h"
#include "engine/ui/text.h"
#include "game/content/beatmap/parsed_beatmap.h"

using namespace Durazi;

namespace {

struct Holders : testing::Test {
    engine::LogCapture log;
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
    template <class T>
    T& Make(const std::string& name) {
        return Instantiate(*library.Load<T>("menus/progression/" + name), world.Root());
    }
    static std::string Lines(const DuoLineHolder& holder) {
        if (holder.duoTextCanvas->IsEnabled()) return holder.duoTopText->text + "/" + holder.duoBottomText->text;
        return holder.singleTextCanvas->IsEnabled() ? holder.singleText->text : "";
    }
};

}  // namespace

TEST_F(Holders, ShowGradesFromAnEmptySlotToTheBest) {
    using enum GameStatsGrade;
    auto& holder = Make<GradeHolder>("grade_holder");
    struct Case {
        GameStatsGrade grade;
        std::string shown;  // "!": with the frame of the best
    };
    for (auto& [grade, shown] :
         std::initializer_list<Case>{{F, ""}, {D, ""}, {C, "C"}, {BPlus, "B+"}, {S, "S"}, {SPlus, "S+!"}, {A, "A"}}) {
        holder.SetGradeHolder(grade, true);
        std::string text;
        if (holder.gradeCanvas->IsEnabled()) text = holder.gradeText->text;
        if (holder.gradeCanvas->IsEnabled() && holder.plusSignCanvas->IsEnabled()) text += "+";
        if (holder.outlineCanvas->IsEnabled()) text += "!";
        EXPECT_EQ(text, shown);
        EXPECT_NE(holder.bottomLayerCanvas->IsEnabled(), grade == SPlus);
        EXPECT_EQ(holder.gradeText->colors.IsEmpty(), grade < S);
    }
    holder.SetDimState(true);
    EXPECT_FLOAT_EQ(holder.holderCanvasGroup->alpha, .5f);
    holder.SetDefaultState();
    EXPECT_FALSE(holder.gradeCanvas->IsEnabled());
}

TEST_F(Holders, ShowGoalsAndResults) {
    auto& holder = Make<SimpleHolder>("goal_holder");
    GameStats stats;
    stats.maxCombo = 7;
    stats.miss = 3;
    stats.calories = 12.9f;
    const auto show = [&](GoalType type, int value) {
        GoalConfig goal;
        goal.goalType = type;
        goal.intValConfig.intValue = value;
        holder.InitializeGoal(goal);
        const std::string text = Lines(holder);
        holder.InitializeGoalResult(goal, stats);
        return text + " " + Lines(holder);
    };
    EXPECT_EQ(show(GoalType::MaxCombo, 100), "100/COMBO 7/COMBO");
    const auto few = holder.badgeBackground->color;
    show(GoalType::MaxCombo, 101);
    EXPECT_NE(holder.badgeBackground->color, few);
    EXPECT_EQ(show(GoalType::MissCount, 5), "5/MAX 3");
    EXPECT_EQ(show(GoalType::BurnCalorie, 20), "20/KCAL 12/KCAL");
    EXPECT_EQ(show(GoalType::FinishOnce, 0), " ");
    EXPECT_EQ(log.Texts().back(), "FinishOnce goal type not implemented for simple holder.");

    auto& life = Make<OutlineHolder>("life_holder");
    life.Initialize(50);
    EXPECT_EQ(Lines(life), "50%/LIFE");
}

TEST_F(Holders, ShowAchievements) {
    auto& holder = Make<AchievementHolder>("achievement_holder");
    auto notes = std::make_shared<ParsedBeatmap>();
    notes->parsedNoteItems.resize(500);
    BeatmapInfo chart;
    chart.baseBeatmap = notes;
    struct Case {
        SongBadge badge;
        std::string text;
    };
    for (auto& [badge, text] : std::initializer_list<Case>{{SongBadge::Tier1, "166/Combo"},
                                                           {SongBadge::Tier2, "333/Combo"},
                                                           {SongBadge::FullCombo, "Full Combo"},
                                                           {SongBadge::AllPerfect, "All Perfect"},
                                                           {SongBadge::Clear, "Clear"}}) {
        holder.SetAchievementHolder(badge, &chart, badge == SongBadge::FullCombo);
        EXPECT_EQ(Lines(holder), text);
        EXPECT_EQ(holder.bottomLayer->showsColors, badge == SongBadge::FullCombo);
    }
    EXPECT_THROW(holder.Initialize(SongBadge::GradeA, &chart), std::out_of_range);
}
