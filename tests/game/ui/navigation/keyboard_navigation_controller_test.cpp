#include "game/ui/navigation/keyboard_navigation_controller.h"

#include "engine/ui/button.h"
#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Halix::KeyboardNavigation;
using Navigation = KeyboardNavigationController;

class NavigationKeysTest : public DesignedPage {
protected:
    NavigationKeysTest() {
        world.Root().Add<Navigation>().OnKey.Add(world, [this](Navigation::Key key) {
            heard += Format("{0} {1}, ", EnumName(key), std::round(frames.UnscaledTime() * 100) / 100);
        });
    }
    std::string heard;
};

TEST_F(NavigationKeysTest, RepeatHeldArrowsEvenWhileTheGameStands) {
    frames.timeScale = 0;
    Inputs().Press(Key::Down);
    Run(1, .1);
    Inputs().Release(Key::Down);
    Run(1, .1);
    EXPECT_EQ(heard, "Down 0.1, Down 0.6, Down 0.8, Down 1, ");
}

TEST_F(NavigationKeysTest, CountOnceAFrameAndInOrder) {
    for (const Key key : {Key::Right, Key::Left, Key::KeypadEnter, Key::Enter, Key::Joystick, Key::Escape})
        Inputs().Press(key);
    Run(.4, .1);
    EXPECT_EQ(heard, "Escape 0.1, Enter 0.1, Left 0.1, Right 0.1, ");
}

TEST_F(NavigationKeysTest, GoToThePageThatIsThere) {
    Node& page = Open(R"(
        SimpleKeyboardNavigationManager {}
        GroupKeyResponder { fetchChildResponders: true }
        node A { Button {}  ButtonKeyResponder {} }
        node B { Button {}  ButtonKeyResponder {} })");
    int clicks = 0;
    Find<Button>("B").clicked.Add(world, [&] { ++clicks; });
    Press(Key::Right);
    EXPECT_EQ(Focus(), "B");
    Press(Key::Enter);
    auto& manager = Find<SimpleKeyboardNavigationManager>("page");
    manager.SetEnabled(false);
    EXPECT_FALSE(page.Get<KeyResponder>()->Activated());
    Press(Key::Enter);
    EXPECT_EQ(clicks, 1);
    manager.SetEnabled(true);
    Press(Key::Left);
    EXPECT_EQ(Focus(), "A");
}
