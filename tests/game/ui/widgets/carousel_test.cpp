#include "game/ui/widgets/carousel.h"

#include "game/content/config/game_configs_manager.h"
#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Durazi;

namespace {

struct NumberCell : SimpleCarouselCell<int> {
    void UpdateContent(const int& number) override {
        GetNode().name = (IsSelected() ? "*" : "") + std::to_string(number);
    }
};
using Numbers = SimpleCarouselView<int>;

struct CarouselTest : DesignedPage {
    Numbers* view = nullptr;
    std::string heard;

    CarouselTest() {
        Open(
            "Canvas {} node window { size: [300 50]  ScrollArea { horizontal: true  vertical: false }  node content {} "
            "}");
        auto cell = std::make_shared<Node>("cell");
        cell->size = {60, 50};
        cell->Add<NumberCell>().button = cell->Add<Button>();
        view = &Find("content").Add<Numbers>();
        view->cell = cell;
        view->across = view->endless = true;
        view->SelectionChanged.Add(world, [this](int index, const int& item) {
            heard += std::to_string(index) + ":" + std::to_string(item) + " ";
        });
    }
    std::string Seen() {
        LayOut(view->GetNode());
        std::map<float, std::string> cells;
        for (auto& child : view->GetNode().Children())
            if (child->IsActive()) cells[child->WorldPosition().x] = child->name;
        std::string names;
        for (auto& [x, name] : cells) names += name + " ";
        return names;
    }
};

}  // namespace

TEST_F(CarouselTest, GoesRoundByTheShorterWay) {
    view->SelectNextCell();  // nothing there yet
    view->UpdateData({10, 11, 12, 13, 14});
    view->SelectCell(4, false);
    EXPECT_EQ(Seen(), "12 13 *14 10 11 ");
    view->SelectNextCell();
    EXPECT_EQ(heard, "4:14 0:10 ");
    Run(.4);
    EXPECT_EQ(Seen(), "13 14 *10 11 12 ");
    const float before = view->Position();
    view->SelectNextCell();
    Run(.1);
    EXPECT_NEAR(view->Position(), before + .5, .5) << "not back round the whole ring";
    Run(.3);
    view->SelectPrevCell();
    view->SelectPrevCell();
    Run(.4);
    EXPECT_EQ(Seen(), "12 13 *14 10 11 ");
    heard.clear();
    view->SelectCell(4, true);
    view->CellOf(1)->Get<Button>()->clicked.Raise();
    EXPECT_EQ(heard, "1:11 ");
}

TEST_F(DesignedPage, StarsTellHowHardAChartIs) {
    WriteFileSafely(folder / "colors.data", "DifficultyStarsConfig { dimColor: #0000FF  hardColor: #FF0000 }");
    Open(
        "DifficultyStars { stars: [a b c]  config: colors } node a { Shape {} } node b { Shape {} } node c { Shape {} "
        "}");
    auto& stars = Find<DifficultyStars>("page");
    auto lit = [&](int level) {
        stars.SetDifficultyLevel(BeatmapDifficulty::Hard, level);
        std::string all;
        for (auto& star : stars.stars) all += star->color.r == 1 ? '*' : star->color.b == 1 ? '-' : '?';
        return all;
    };
    EXPECT_EQ(lit(0), "---");
    EXPECT_EQ(lit(2), "**-");
    log.Clear();
    EXPECT_EQ(lit(7), "***");
    EXPECT_EQ(log.Texts(), std::vector<std::string>{"Not enough stars to display level."});
    EXPECT_THROW(stars.SetDifficultyLevel(BeatmapDifficulty(5), 1), std::out_of_range);
}
