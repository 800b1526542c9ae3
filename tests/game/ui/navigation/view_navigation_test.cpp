#include "game/ui/navigation/view_navigation.h"

#include "tests/game/ui/designed_page.h"

using namespace engine;
using namespace Halix::KeyboardNavigation;
using Durazi::CollapsibleGroupKeyResponder;

using ViewNavigationTest = DesignedPage;

TEST_F(ViewNavigationTest, GetsIntoAPanelOnlyWhileItIsOpen) {
    Open(R"(SimpleKeyboardNavigationManager {}
            GroupKeyResponder { axis: Vertical  fetchChildResponders: true }
            node group { CollapsibleGroupKeyResponder { primaryKeyResponder: list  collapsibleKeyResponder: panel })" +
         Buttons({"list", "panel"}) + "}" + Buttons({"below"}));
    auto& group = Find<CollapsibleGroupKeyResponder>("group");
    EXPECT_EQ(Walk({Key::Down, Key::Up}), "below list");
    group.SetExpanded(true);
    EXPECT_EQ(Walk({Key::Down, Key::Up, Key::Down, Key::Down, Key::Up}), "panel list panel below panel");
    group.SetExpanded(false);
    EXPECT_EQ(Focus(), "list");
}

namespace {
struct Dialog : Component {
    int answer = 0;
    struct Responder : Durazi::KeyboardNavigation::AbstractCustomKeyResponder<Dialog> {
        NavigationResult HandleNavigation(NavigationKey key) override { return key; }
        void HandleEnter() override { host->answer = 1; }
        void HandleBack() override { host->answer = -1; }
    };
};
}  // namespace

TEST_F(ViewNavigationTest, ViewsWriteTheirOwnResponders) {
    auto& dialog = world.Root().Add<Dialog>();
    KeyResponder& responder = Dialog::Responder::Create<Dialog::Responder>(dialog);
    EXPECT_TRUE(responder.Activate(nullptr, true));
    responder.HandleEnter();
    EXPECT_EQ(dialog.answer, 1);
}
