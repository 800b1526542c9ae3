#include "game/core/animation_utils.h"

#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

using namespace engine;
using namespace Durazi;

struct Animations : testing::Test {
    ~Animations() override { EndProgram(); }
    FrameLoop loop;
    World world{loop};
    Node& node = world.Root().AddChild("hint");
};

TEST_F(Animations, BlinkingRunsToAndFro) {
    auto& image = node.Add<Image>();
    image.color = {1, 0.5f, 0, 1};
    auto& blink = node.Add<BlinkingAnimator>();
    blink.duration = 0.5f;
    for (float alpha : {1.f, 0.5f, 0.f, 0.5f, 1.f, 0.5f}) {
        blink.OnUpdate();
        EXPECT_FLOAT_EQ(image.color.a, alpha) << loop.Time();
        loop.Run(0.25);
    }
    EXPECT_EQ(image.color.g, 0.5f);
    blink.SetDuration(1);
    blink.OnUpdate();
    EXPECT_EQ(image.color.a, 1);
}

TEST_F(Animations, HintsFadeInAndOut) {
    auto& text = node.Add<Text>();
    auto& background = node.AddChild("background").Add<CanvasGroup>();
    text.color.a = background.alpha = 0;
    node.SetActive(false);
    CancelSource stop;
    auto show = AnimationUtils::ShowHintMessage(text, background, false, stop.GetTask(), 0.5f);
    EXPECT_TRUE(node.IsActive());
    loop.Run(0.25);
    EXPECT_GT(text.color.a, 0);
    EXPECT_LT(background.alpha, 1);
    loop.Run(0.25);
    EXPECT_EQ(text.color.a, 1);
    EXPECT_EQ(background.alpha, 1);
    EXPECT_TRUE(show.IsDone());

    AnimationUtils::HideHintMessage(text, background, true, stop.GetTask(), 0.5f).Forget();
    EXPECT_EQ(text.color.a, 0);
    loop.Run(0.01);
    EXPECT_FALSE(node.IsActive());

    auto cancelled = AnimationUtils::ShowHintMessage(text, nullptr, false, stop.GetTask(), 0.5f);
    loop.Run(0.25);
    float reached = text.color.a;
    stop.Set();
    loop.Run(0.25);
    EXPECT_EQ(text.color.a, reached);
    EXPECT_EQ(cancelled.Status(), Outcome::Cancelled);
}

TEST_F(Animations, NumbersCountAndObjectsSwipeIn) {
    auto& text = node.Add<Text>();
    AnimationUtils::DOTextInt(text, 0, 40, 0.5f, [](int n) { return std::to_string(n) + " gems"; });
    AnimationUtils::SwipeAnimation(node);
    EXPECT_EQ(node.scale.x, 0);
    loop.Run(0.25);
    EXPECT_EQ(text.text, "30 gems");  // the usual easing slows down
    loop.Run(0.25);
    EXPECT_EQ(text.text, "40 gems");
    EXPECT_EQ(node.scale.x, 1);
}

TEST_F(Animations, StepsFadeAndColor) {
    auto& image = node.Add<Image>();
    auto& sequence = node.Add<FeedbackSequence>();
    auto fade = std::make_unique<FadeStep>();
    fade->target = node;
    fade->from = 0;
    auto color = std::make_unique<ColorStep>();
    color->target = image;
    color->to = vec4(1, 0, 0, 0.5f);
    sequence.steps.push_back(std::move(fade));
    sequence.steps.push_back(std::move(color));
    sequence.Play({.animate = false}).Forget();
    EXPECT_EQ(image.color, vec4(1, 0, 0, 0.5f));
    sequence.Play({.animate = false, .reversed = true}).Forget();
    EXPECT_EQ(image.color.a, 0);
}
