// The pages on which new players choose their first mode, steered by keys.
#include "game/menus/home/mode_selection_views.h"

#include "engine/program/content.h"
#include "engine/ui/canvas.h"
#include "game/core/singleton_spawner.h"
#include "game/shell/view_manager.h"
#include "game/ui/navigation/keyboard_navigation_controller.h"

using namespace Durazi;
using Key = Halix::KeyboardNavigation::KeyboardNavigationController::Key;

namespace {

// Pages under the real view manager from the root template. Keys go straight to a page's
// responder, so these tests need no input device.
struct FirstMode : testing::Test {
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    // A member only for its place in the order: its initializer adds the built content after the
    // library exists and before the singletons and the manager are loaded from it. The value
    // itself is always true.
    const bool hasBuiltContent = (engine::AddContent(library), true);
    engine::World world{loop};
    engine::Node& services = Instantiate(*library.Load<engine::Node>("singletons/common"), world.Root());
    ViewManager& views =
        *Instantiate(*library.Load<engine::Node>("menus/root")->Child("viewManager"), world.Root()).Get<ViewManager>();
    std::string told;

    ~FirstMode() override { SingletonSpawner::KillAllSingletons(); }
    void Run(double seconds) {
        // Steps of 0.025 seconds, so the times used with the fades below come out as whole frames:
        // 0.05 is two and 0.125 is five.
        for (double time = 0; time < seconds - 1e-6; time += 0.025) loop.Run(0.025);
    }
    template <class V>
    V& Make(const char* name) {
        return Instantiate(*library.Load<V>(name), views.GetNode());
    }
    void Show(View& view) {
        views.PushView(view, false).Forget();
        Run(0.1);
    }
    // Passes all the keys without a frame between them, so a later key meets the page just as the
    // earlier one left it.
    static void Press(View& view, std::initializer_list<Key> keys) {
        for (Key key : keys) PassKey(key, *view.KeyResponder());
    }
    // Makes a handler that writes down its word. Whether the manager is in a transition is asked
    // when the event comes, not when the handler is made.
    auto Tell(std::string word) {
        return [this, word] { told += word + (views.IsInTransition() ? " while leaving, " : ", "); };
    }
};

}  // namespace

TEST_F(FirstMode, IsChosenByOneArrowKey) {
    auto& page = Make<OnBoardingGameModeSelectionV2View>("menus/home/first_mode_choice");
    page.CatchModeSelected.Add(page, Tell("catch"));
    page.SlashModeSelected.Add(page, Tell("slash"));
    page.BackButtonClicked.Add(page, Tell("back"));
    Show(page);
    // Up, Enter and Down do nothing here, while Left and Right choose at once. The first Escape
    // starts the way out before it raises its event, and the last two keys find the page leaving
    // and are ignored.
    Press(page, {Key::Up, Key::Enter, Key::Left, Key::Down, Key::Right, Key::Escape, Key::Left, Key::Escape});
    EXPECT_EQ(told, "catch, slash, back while leaving, ");
}

TEST_F(FirstMode, IsIntroducedOnAPageForEach) {
    SelectedGameMode mode{GameModeType::Catch};
    auto& page = Make<OnBoardingGameModeIntroductionView>("menus/home/first_mode");
    // Without a curve the fade runs evenly, so the values below can be worked out.
    page.animationCurve.clear();  // straight
    page.Initialize(mode, false);
    page.PlayButtonClicked.Add(page, Tell("play"));
    page.BackButtonClicked.Add(page, Tell("back"));
    Show(page);
    // Catch is the first page: Left has nowhere to go and must not wrap round to slash.
    Press(page, {Key::Left, Key::Up});
    EXPECT_EQ(mode.Get(), GameModeType::Catch);

    // The second Right is one too many and stays on slash.
    Press(page, {Key::Right, Key::Right});
    EXPECT_EQ(mode.Get(), GameModeType::Slash);
    Run(0.05);
    mode.Set(GameModeType::Slash);  // by its heading: that is no new way
    Run(0.05);
    // A fade takes 0.25 seconds, so 0.1 seconds give 0.1 / 0.25 = 0.4. Setting the same mode half
    // way must not start it anew, which would leave a lower value.
    EXPECT_NEAR(page.slashPanel->alpha, 0.4f, 1e-3f);
    Press(page, {Key::Left});
    // Half of a new fade, from where the panels stood: slash goes from 0.4 towards 0 and is at
    // 0.2, catch from 0.6 towards 1 and is at 0.8.
    Run(0.125);
    EXPECT_NEAR(page.slashPanel->alpha, 0.2f, 1e-3f) << "it goes on from where it was";
    EXPECT_NEAR(page.catchPanel->alpha, 0.8f, 1e-3f);
    EXPECT_FALSE(page.slashPanel->blocksRaycasts);

    // Enter raises play and Escape leaves; the second pair comes while the page is on its way out
    // and is dropped.
    Press(page, {Key::Enter, Key::Escape, Key::Enter, Key::Escape});
    EXPECT_EQ(told, "play, back, ");
}
