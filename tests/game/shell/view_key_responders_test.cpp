// How the focus reaches text fields and the bar.
#include "game/shell/view_key_responders.h"

#include "engine/objects/scene.h"
#include "engine/program/content.h"
#include "engine/ui/button.h"
#include "engine/ui/text_field.h"

using namespace Durazi;

namespace {

struct Page : testing::Test {
    engine::FrameLoop loop;
    engine::Library library{engine::AssetFolder()};
    engine::World world{loop};
};

// A bar that shows one control.
struct Bar final : TopLevelControls {
    engine::Ref<KeyResponder> back;
    KeyResponder* GetTopLevelControlKeyResponder(ControlConfig control) override {
        return control == ControlConfig::Back ? back.Get() : nullptr;
    }
};

}  // namespace

TEST_F(Page, TellsOnceThatTypingHasEnded) {
    auto& field = Instantiate(*library.Load<engine::Node>("ui/text_field"), world.Root());
    auto& responder = field.Add<InputFieldKeyResponder>();
    std::string told;
    responder.OnBeginEditing.Add(world, [&](auto&) { told += "b"; });
    responder.OnDoneEditing.Add(world, [&](auto&) { told += "d"; });

    responder.HandleEnter();
    responder.StartEditing("Kim");
    EXPECT_EQ(field.Get<engine::TextField>()->text, "Kim");
    EXPECT_EQ(told, "b");
    responder.inputField->SetEditing(false);
    EXPECT_EQ(told, "b");  // the key that ended it isn't the page's
    loop.Run(0.02);
    EXPECT_EQ(told, "bd");

    responder.Activate(nullptr, true);
    responder.HandleEnter();
    responder.Deactivate(nullptr);  // the page is left while somebody types
    for (int frame = 0; frame < 3; ++frame) loop.Run(0.02);
    EXPECT_EQ(told, "bdbd");
    EXPECT_FALSE(responder.inputField->IsEditing());
}

TEST_F(Page, ReachesAControlOfTheBarOnlyWhileItIsShown) {
    int pressed = 0;
    auto& button = world.Root().AddChild("back").Add<engine::Button>();
    button.clicked.Add(world, [&] { ++pressed; });
    Bar bar;
    Durazi::KeyboardNavigation::ViewManagerKeyboardNavigationContext context(bar);
    auto& proxy = world.Root().AddChild("proxy").Add<TopLevelControlProxyKeyResponder>();
    proxy.control = ControlConfig::Back;

    EXPECT_FALSE(proxy.Activate(nullptr, true));
    EXPECT_FALSE(proxy.Activate(&context, true));
    proxy.HandleEnter();
    EXPECT_EQ(pressed, 0);

    bar.back = button.GetNode().Add<Halix::KeyboardNavigation::ButtonKeyResponder>();
    EXPECT_TRUE(proxy.Activate(&context, false));
    EXPECT_EQ(&proxy.GainFocus({}), &button.GetNode());
    EXPECT_TRUE(bar.back->Focused());
    proxy.HandleEnter();
    EXPECT_EQ(pressed, 1);
    proxy.Deactivate(&context);
    EXPECT_FALSE(bar.back->Activated());
}
