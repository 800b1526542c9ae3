// The sample page is steered as its pictures promise.
#include "engine/program/browser.h"
#include "engine/program/content.h"
#include "game/ui/widgets/game_buttons.h"
#include "tests/game/ui/designed_page.h"

using namespace engine;

// Walks through the page by keys from the button that has the focus at first. Each name in the
// expected text is the button reached by the key at the same place in the list.
TEST_F(DesignedPage, ArrowKeysLeadThroughTheSampleMenu) {
    Library& library = libraries.emplace_back(AssetFolder());
    AddContent(library);
    ShowScene(library, world, "samples/menu");
    Run(1);
    EXPECT_EQ(Focus(), "onePlayer");
    EXPECT_EQ(Walk({Key::Right, Key::Right, Key::Down, Key::Left, Key::Up, Key::Left}),
              "twoPlayers leaderboard skins twoPlayers slashButton catchButton");
    Press(Key::Enter);
    Run(.3);
    // Up led to slashButton before Enter. Now catchButton is selected, and the way up from the
    // lower row ends there.
    EXPECT_EQ(Walk({Key::Down, Key::Left, Key::Up}), "twoPlayers onePlayer catchButton") << "which is selected now";
}
