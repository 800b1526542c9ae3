#include "game/ui/transition.h"

#include <gtest/gtest.h>

#include "engine/animation/feedback.h"
#include "engine/objects/world.h"

using namespace engine;
using namespace Durazi;

namespace {

struct Views : TransitionalController {
    using TransitionalController::WrapTransitionBehavior;
    bool IsBusy() const { return isInTransition; }
};
Task<> WaitASecond(const Owner&) {
    co_await Seconds(1);
}
Task<> Fail(const Owner&) {
    co_await NextFrame();
    throw std::runtime_error("no view");
}

TEST(Transitions, OneAtATimeAndFreeAgainAfterErrors) {
    FrameLoop frames;
    World world(frames);
    auto& views = world.Root().Add<Views>();
    int runs = 0;
    auto wait = [&] {
        ++runs;
        return WaitASecond(views);
    };
    const Task<> first = views.WrapTransitionBehavior(wait), dropped = views.WrapTransitionBehavior(wait);
    EXPECT_FALSE(first.IsDone());
    EXPECT_EQ(dropped.Status(), Outcome::Done);
    EXPECT_EQ(runs, 1);
    for (int i = 0; i < 12; ++i) frames.Run(0.1);
    EXPECT_EQ(first.Status(), Outcome::Done);
    EXPECT_FALSE(views.IsBusy());

    const Task<> failing = views.WrapTransitionBehavior([&] { return Fail(views); });
    EXPECT_TRUE(views.IsBusy());
    frames.Run(0.1);
    EXPECT_EQ(failing.Status(), Outcome::Failed);
    EXPECT_FALSE(views.IsBusy());
    EXPECT_THROW(failing.Result(), std::runtime_error);
}

TEST(Transitions, PresentersShowAndHideTheirObject) {
    FrameLoop frames;
    World world(frames);
    Node& target = world.Root().AddChild("target");
    target.SetActive(false);
    auto& presenter = world.Root().Add<ItemPresenter>();
    auto& feedbacks = world.Root().Add<FeedbackSequence>();
    auto step = std::make_unique<MoveStep>();
    step->target = target;
    step->to = vec3(1);
    step->duration = 0.5f;
    feedbacks.steps.push_back(std::move(step));
    feedbacks.Initialize();
    presenter.targetObject = target;
    presenter.presentFeedbacks = presenter.dismissFeedbacks = feedbacks;

    const Task<> shown = presenter.ActivateAndPresentItem();
    EXPECT_TRUE(target.IsActive());
    EXPECT_FALSE(shown.IsDone());
    EXPECT_TRUE(presenter.DismissAndDeactivateItem().IsDone()) << "dropped, since it still presents";
    EXPECT_FALSE(target.IsActive());
    for (int i = 0; i < 10; ++i) frames.Run(0.1);
    EXPECT_TRUE(shown.IsDone());
    EXPECT_EQ(target.position, vec3(1));

    // What arrived by a film leaves by it, backwards.
    target.SetActive(true);
    const Task<> gone = presenter.DismissAndDeactivateItem();
    for (float before = 1; !gone.IsDone(); before = target.position.x) {
        frames.Run(0.1);
        EXPECT_LT(target.position.x, before);
    }
    EXPECT_FALSE(target.IsActive());
    presenter.disableFeedbacks = true;
    EXPECT_TRUE(presenter.ActivateAndPresentItem().IsDone());
    EXPECT_TRUE(target.IsActive());
}

}  // namespace
