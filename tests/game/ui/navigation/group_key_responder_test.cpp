#include "game/ui/navigation/group_key_responder.h"

#include "engine/ui/button.h"
#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Halix::KeyboardNavigation;

static std::string Page(const std::string& rest) {
    return "SimpleKeyboardNavigationManager {} " + rest;
}

using GroupTest = DesignedPage;

TEST_F(GroupTest, LeadTheFocusThroughNestedListsAndGrids) {
    Open(Page("GroupKeyResponder { axis: Vertical  fetchChildResponders: true }" + Buttons({"A"}) +
              "node row { GroupKeyResponder { fetchChildResponders: true }" + Buttons({"B1", "B2", "B3"}) +
              "} node grid { GridKeyResponder { numColumns: 3  fetchChildResponders: true }" +
              Buttons({"g0", "g1", "g2", "g3", "g4", "g5", "g6"}) + "}"));
    const Key up = Key::Up, down = Key::Down, left = Key::Left, right = Key::Right;
    EXPECT_EQ(Walk({down, right, down, right, right, right, down, down, up, up, up, up}),
              "B1 B2 g0 g1 g2 g3 g6 g6 g3 g0 B2 A");
    Find<GridKeyResponder>("grid").edgeBehavior = GridKeyResponder::WrapBehavior::NoWrap;
    EXPECT_EQ(Walk({down, down, right, right, right, down, down, left, left, left}), "B2 g0 g1 g2 g2 g5 g5 g4 g3 g3");
}

TEST_F(GroupTest, EnterAtTheSideThatTheFocusComesFrom) {
    Open(Page("GroupKeyResponder { fetchChildResponders: true }" + Buttons({"A"}) +
              "node row { GroupKeyResponder { fetchChildResponders: true  initialActiveIndex: 1 }" +
              Buttons({"B1", "B2", "B3"}) + "}" + Buttons({"C"})));
    EXPECT_EQ(Walk({Key::Right, Key::Right, Key::Right, Key::Right, Key::Left}), "B1 B2 B3 C B3");
    auto& row = Find<GroupKeyResponder>("row");
    row.resetOnFocus = false;
    EXPECT_EQ(Walk({Key::Left, Key::Left, Key::Left, Key::Right}), "B2 B1 A B1") << "it stays where it was";
}

TEST_F(GroupTest, BeginWithTheRememberedChild) {
    const std::string page = Page("GroupKeyResponder { fetchChildResponders: true  keepLastAcrossScene: true }");
    Open(page + Buttons({"A", "B", "C"}));
    std::string heard;
    auto& group = Find<GroupKeyResponder>("page");
    group.ActiveIndexUpdated.Add(world, [&](int index) { heard += std::to_string(index); });
    Press(Key::Right);
    group.NavigateToResponder(nullptr, Find<KeyResponder>("C"));
    EXPECT_EQ(Focus(), "C");
    Press(Key::Left);
    EXPECT_EQ(heard, "0121");

    Open(page + Buttons({"A", "B", "C"}));
    Run(.1);
    EXPECT_EQ(Focus(), "B");
    auto& again = Find<GroupKeyResponder>("page");
    again.Deactivate(nullptr);
    Find<Button>("B").SetEnabled(false);
    again.Activate(nullptr, true);
    EXPECT_EQ(Focus(), "C") << "the next one";
}

TEST_F(GroupTest, TellWhenTheFocusHasNoPlace) {
    Open(Page("node Menu { GroupKeyResponder { fetchChildResponders: true  initialActiveIndex: 2 }" +
              Buttons({"A", "B"}) + "node C { Button { enabled: false }  ButtonKeyResponder {} } }"));
    log.Clear();
    auto& menu = Find<GroupKeyResponder>("Menu");
    EXPECT_TRUE(menu.Activate(nullptr, true));
    EXPECT_EQ(log.Lines(),
              (std::vector<LogLine>{{LogLevel::Error, "Menu 2 3"},
                                    {LogLevel::Warning, "activeIndex wrapping around. Focus state broken."}}));
    EXPECT_EQ(Focus(), "A");

    menu.ReinitializeResponders({});
    EXPECT_FALSE(menu.Activate(nullptr, true));
    EXPECT_FALSE(menu.HandleNavigation(NavigationKey::Down).IsDone());
    EXPECT_EQ(&menu.GainFocus(NavigationKey::Down), &menu.GetNode());
    menu.HandleEnter();
    menu.HandleBack();
    menu.LoseFocus();
}

// Pages hide what can't be done any more, and lists lose rows.
TEST_F(GroupTest, PassHiddenAndDestroyedControlsBy) {
    Open(Page("GroupKeyResponder { fetchChildResponders: true }" + Buttons({"A", "B", "C", "D"})));
    Run(.1);
    Find("B").SetActive(false);
    EXPECT_EQ(Walk({Key::Right, Key::Left, Key::Right}), "C A C");
    Find("C").Destroy();
    Run(.1);
    EXPECT_EQ(Focus(), "D");
    Find("D").SetActive(false);
    Run(.1);
    EXPECT_EQ(Focus(), "A");

    Open(Page("GroupKeyResponder { fetchChildResponders: true }" + Buttons({"A"}) +
              "node row { GroupKeyResponder { fetchChildResponders: true }" + Buttons({"B1", "B2"}) + "}" +
              Buttons({"C"})));
    Run(.1);
    for (const char* name : {"B1", "B2"}) Find(name).SetActive(false);
    EXPECT_EQ(Walk({Key::Right, Key::Left}), "C A") << "a row of which nothing is left";
}
