// How new gems come to the counter of the bar, and that it is right whatever happens on the way.
#include "game/menus/shop/gems_celebration_modal_view.h"

#include <gtest/gtest.h>

#include "game/playerdata/player_data_manager.h"
#include "tests/game/shell/view_stack.h"

using namespace Durazi;

namespace {

struct GemsCelebration : ViewStack {
    GemsCelebration() {
        player.playerCoinCount.Set(500);
        ForEach(player, player.playerCoinCount.Changes(), [this](int count) {
            steps.push_back(count - last);
            last = count;
            lastStep = loop.Time();
        }).Forget();
    }
    // The gems are in the account already when it begins.
    engine::Task<bool> Begin(int gems) {
        view = Instantiate(*library.Load<GemsCelebrationModalView>("menus/shop/flying_gems"), manager->GetNode());
        engine::TaskSource<engine::vec3> from;
        from.Set(engine::vec3(300, 200, 0));
        return view->PresentWithManager(*manager, gems, from.GetTask(), outcome.GetTask());
    }

    PlayerDataManager& player = *PlayerDataManager::Instance();
    engine::Ref<GemsCelebrationModalView> view;
    engine::TaskSource<bool> outcome;
    std::vector<int> steps;
    int last = 500;
    double lastStep = 0;
};

}  // namespace

TEST_F(GemsCelebration, AddsWhatEachGemBrings) {
    for (auto& [gems, flying, brings] :
         {std::tuple(45, 6, std::vector{7, 8, 7, 8, 7, 8}), {7, 2, {3, 4}}, {1, 0, {1}}}) {
        SCOPED_TRACE(gems);
        outcome = {};
        steps.clear();
        const auto shown = Begin(gems);
        Run(.5);
        EXPECT_TRUE(steps.empty());
        outcome.Set(true);
        const double begin = loop.Time();
        while (!shown.IsDone() && loop.Time() < begin + 5) loop.Run(.01);
        ASSERT_EQ(steps.front(), -gems);
        EXPECT_EQ(std::vector(steps.begin() + 1, steps.end()), brings);
        if (flying > 0) EXPECT_NEAR(lastStep - begin, 1 + .05 * (flying - 1), .05);
        EXPECT_TRUE(shown.Result());
        EXPECT_EQ(last, 500);
        EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::Empty);
    }
}

TEST_F(GemsCelebration, LeavesTheCountRightWhenItFails) {
    const auto refused = Begin(45);
    outcome.Set(false);
    Run(2);
    EXPECT_FALSE(refused.Result());
    EXPECT_TRUE(steps.empty());

    outcome = {};
    const auto failed = Begin(45);
    outcome.Fail(std::make_exception_ptr(std::runtime_error("no connection")));
    Run(2);
    EXPECT_THROW(failed.Result(), std::runtime_error);
    EXPECT_EQ(manager->TopViewIdentifier(), ViewIdentifier::Empty);

    outcome = {};
    Begin(45).Forget();
    outcome.Set(true);
    Run(1.2);
    EXPECT_LT(last, 500);
    view->GetNode().Destroy();
    Run(.1);
    EXPECT_EQ(last, 500);
}

TEST_F(GemsCelebration, SendsAnEffectThatGrowsAndVanishes) {
    engine::Ref<GemParticlesConfig> effect =
        Instantiate(*library.Load<GemParticlesConfig>("menus/shop/gem_in_sparks"), manager->GetNode());
    effect->SetDestination({100, 50, 7}, {300, 250, 7});
    int arrivals = 0;
    effect->onReachDestination.Add(*effect, [&] { ++arrivals; });
    const float depth = effect->GetNode().WorldPosition().z;
    effect->PlayEntryAnimation().Forget();
    const auto run = [this](double seconds) {
        for (double end = loop.Time() + seconds; loop.Time() < end - .001;) loop.Run(.01);
    };
    run(.44);
    EXPECT_EQ(effect->GetNode().scale, effect->initialScale);
    run(70 / 120. - .44);
    EXPECT_NEAR(effect->GetNode().WorldPosition().x, 200, 6);
    EXPECT_EQ(arrivals, 0);
    run(70 / 120. + .03);
    EXPECT_EQ(arrivals, 1);
    EXPECT_NEAR(glm::distance(effect->GetNode().WorldPosition(), engine::vec3(300, 250, depth)), 0, .01);
    run(.55);
    EXPECT_FALSE(effect);
}
