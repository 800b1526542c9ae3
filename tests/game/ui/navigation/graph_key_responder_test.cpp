#include "game/ui/navigation/graph_key_responder.h"

#include "engine/ui/button.h"
#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Halix::KeyboardNavigation;

// Three in a row, of which the middle one may take no part; `last` then stands in for it.
class GraphTest : public DesignedPage {
protected:
    static constexpr const char* page = R"(
        SimpleKeyboardNavigationManager {}
        GraphKeyResponder { fetchChildNodes: true  keepLastAcrossScene: true }
        node first  { Button {}  ButtonKeyResponder {}  KeyResponderGraphNode { rightNeighbour: middle  downNeighbour: lost } }
        node middle { Button {}  ButtonKeyResponder {}  KeyResponderGraphNode { rightNeighbour: last  fallbackNode: last } }
        node last   { Button {}  ButtonKeyResponder {}  KeyResponderGraphNode { leftNeighbour: first } }
        node lost   { Button { enabled: false }  ButtonKeyResponder {}  KeyResponderGraphNode { fallbackNode: found } }
        node found  { Button { enabled: false }  ButtonKeyResponder {}  KeyResponderGraphNode { fallbackNode: lost } })";
    GraphTest() {
        Open(page);
        Run(.1);
    }
    GraphKeyResponder& Graph() { return Find<GraphKeyResponder>("page"); }
};

TEST_F(GraphTest, LeadsToNeighboursAndWhoStandsInForThem) {
    EXPECT_EQ(Walk({Key::Left, Key::Right, Key::Right, Key::Left}), "first middle last first");
    Find<Button>("middle").SetEnabled(false);
    Graph().Activate(nullptr, true);
    EXPECT_EQ(Walk({Key::Right, Key::Left}), "last first");
    log.Clear();
    EXPECT_EQ(Walk({Key::Down}), "first") << "two that stand in for each other lead nowhere";
    EXPECT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(Graph().HandleNavigation(NavigationKey::Down).key, NavigationKey::Down);

    Graph().NavigateToGraphNode(nullptr, &Find<KeyResponderGraphNode>("middle"));
    EXPECT_EQ(Focus(), "last");
    Graph().resetOnFocus = true;
    Graph().SetInitialGraphNode(Find<KeyResponderGraphNode>("first"));
    EXPECT_EQ(&Graph().GainFocus(NavigationKey::Up), &Graph().GetNode());
    EXPECT_TRUE(Find<KeyResponder>("first").Focused());
}

TEST_F(GraphTest, LeavesAHiddenControlForOneThatIsThere) {
    Press(Key::Right);
    Find("middle").SetActive(false);
    Run(.1);
    EXPECT_EQ(Focus(), "last");
    Find("last").SetActive(false);
    Run(.1);
    EXPECT_EQ(Focus(), "first");
}

TEST_F(GraphTest, RemembersItsNodeAndPressesItsBackButton) {
    Press(Key::Right);
    Open(page);
    Run(.1);
    EXPECT_EQ(Focus(), "middle");
    std::string clicked;
    for (const char* name : {"middle", "last"}) Find<Button>(name).clicked.Add(world, [&, name] { clicked += name; });
    Press(Key::Escape);
    Graph().backButtonResponder = Find<KeyResponder>("last");
    Press(Key::Escape);
    Press(Key::Enter);
    EXPECT_EQ(clicked, "lastmiddle");
}

TEST_F(GraphTest, DoesNothingWithoutNodes) {
    Open("GraphKeyResponder {}");
    EXPECT_TRUE(Graph().Activate(nullptr, true));
    EXPECT_FALSE(Graph().HandleNavigation(NavigationKey::Up).IsDone());
    Graph().HandleEnter();
    Graph().HandleBack();
    Graph().GainFocus({});
    Graph().Deactivate(nullptr);
}
