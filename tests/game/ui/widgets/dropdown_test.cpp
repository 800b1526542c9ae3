// A choice from a list, by keys and by the pointer's press elsewhere.
#include "game/ui/widgets/dropdown.h"
#include "engine/program/content.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "tests/game/ui/designed_page.h"

using namespace Durazi;
using engine::Key;

TEST_F(DesignedPage, DropdownHasAllKeysWhileItsListIsOpen) {
    engine::Library& library = libraries.emplace_back(engine::AssetFolder());
    engine::AddContent(library);
    world.Load(library.Load<engine::Node>("samples/controls")).Forget();
    Run(.1);
    engine::Node& canvas = world.Root().AddChild("canvas");
    canvas.Add<engine::Canvas>();
    auto& dropdown = Instantiate(*library.Load<Dropdown>("ui/dropdown"), canvas);
    dropdown.SetOptions({"Near", "Far", "Farther"});
    std::vector<int> chosen;
    dropdown.ValueChangedByUser.Add(world, [&](int value) { chosen.push_back(value); });
    const auto isOpen = [&] { return !canvas.GetInTree<DropdownList>().empty(); };
    const auto open = [&] {
        dropdown.button->clicked.Raise();
        Run(.1);
        EXPECT_TRUE(isOpen());
    };

    const std::string before = Focus();
    open();
    Press(Key::Down);
    Press(Key::Down);
    Press(Key::Enter);
    Run(.1);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(chosen, std::vector{2});
    EXPECT_EQ(dropdown.label->text, "Farther");
    EXPECT_EQ(Focus(), before);  // the page below has heard nothing

    open();
    Press(Key::Up);
    Press(Key::Escape);
    Run(.1);
    EXPECT_FALSE(isOpen());
    open();
    engine::SelectNode(nullptr);  // a press elsewhere
    Run(.1);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(dropdown.value, 2);
}
