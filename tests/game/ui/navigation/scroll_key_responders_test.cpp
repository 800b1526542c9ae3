#include "game/ui/navigation/scroll_key_responders.h"

#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Halix::KeyboardNavigation;

class ScrollRespondersTest : public DesignedPage {
protected:
    void OpenWindow(const std::string& responder, const std::string& content) {
        Open("Canvas {}  SimpleKeyboardNavigationManager { activeKeyResponder: window }" +
             Format("node window { size: [100 100]  ScrollArea {} {0}  node content { VerticalGroup {} {1} } }",
                    responder, content));
        LayOut(Find("window"));
        Run(.1);
    }
    float Position() { return Find<ScrollArea>("window").Position().y; }
};

TEST_F(ScrollRespondersTest, BringTheFocusToTheMiddle) {
    OpenWindow("ScrollRectResponder {}", R"(GroupKeyResponder { axis: Vertical  fetchChildResponders: true }
        node high   { size: [50 200]  Button {}  ButtonKeyResponder {} }
        node higher { size: [50 290]  Button {}  ButtonKeyResponder {} }
        node last   { size: [50 10]   Button {}  ButtonKeyResponder {} })");
    int scrolls = 0;
    auto& window = Find<ScrollRectResponder>("window");
    window.OnScroll.Add(world, [&] { ++scrolls; });
    EXPECT_EQ(Position(), 1);
    Press(Key::Down);
    Press(Key::Down);
    Run(.25);
    EXPECT_EQ(Position(), 0) << "the last one can't come to the middle";
    Press(Key::Up);
    Press(Key::Up);
    Run(.25);
    EXPECT_FLOAT_EQ(Position(), .875f);
    EXPECT_EQ(scrolls, 4);
    EXPECT_FALSE(window.HandleNavigation(NavigationKey::Up).IsDone());
    EXPECT_EQ(&window.GainFocus({}), &window.GetNode());
    EXPECT_EQ(scrolls, 4) << "it is there already";
    window.SetEnableHighlighting(false);
    EXPECT_FALSE(Find<KeyResponder>("last").EnableHighlighting());
}

TEST_F(ScrollRespondersTest, ScrollAPageStepByStep) {
    OpenWindow("SimpleScrollRectResponder {}", "node text { size: [50 500] }");
    int scrolls = 0;
    auto& window = Find<SimpleScrollRectResponder>("window");
    window.OnScroll.Add(world, [&] { ++scrolls; });
    for (const float expected : {.8f, .6f, .4f, .2f, 0.f, 0.f}) {
        Press(Key::Down);
        Run(.2);
        EXPECT_NEAR(Position(), expected, 1e-5);
    }
    EXPECT_EQ(scrolls, 5);
    EXPECT_TRUE(window.HandleNavigation(NavigationKey::Left).IsDone()) << "it uses up all arrows";
    frames.timeScale = 0;
    Press(Key::Up);
    Run(.08);
    Press(Key::Up);  // from where it is
    Run(.2);
    EXPECT_NEAR(Position(), .3f, .021f);
}
