#include "game/ui/navigation/slider_key_responder.h"

#include <gtest/gtest.h>

#include "engine/objects/scene.h"
#include "engine/ui/slider.h"

using namespace Halix::KeyboardNavigation;

TEST(SliderKeyResponder, MovesItsSliderUntilItsEnd) {
    engine::FrameLoop loop;
    engine::World world{loop};
    auto& slider = world.Root().AddChild("volume").Add<engine::Slider>();
    auto& keys = slider.GetNode().Add<SliderKeyResponder>();
    const auto moves = [&](NavigationKey key) { return keys.HandleNavigation(key).IsDone(); };
    using enum NavigationKey;
    EXPECT_FALSE(moves(Left)) << "at its end the key is the page's";
    EXPECT_FALSE(moves(Up));
    EXPECT_TRUE(moves(Right));
    EXPECT_FLOAT_EQ(slider.value, 0.1f);
    slider.highest = 6;
    slider.step = 5;
    EXPECT_TRUE(moves(Right));
    EXPECT_FLOAT_EQ(slider.value, 5);
    slider.interactable = false;
    EXPECT_FALSE(moves(Left));
}
