/*
 * Starts an effect that repeats at an interval and follows the text that the sample shows about
 * it, noted every tenth of a second. The first half stops the run by the button and starts
 * another; the second lets a run of limited length end by itself. The list of texts is the whole
 * proof, so its length depends on how many tenths are watched.
 */
#include "game/devtools/samples/effects_samples.h"

#include <gtest/gtest.h>

#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "game/gameplay/note_effects.h"

using namespace Durazi;

TEST(EffectPerformance, PlaysOneEffectAtATime) {
    engine::FrameLoop loop;
    engine::World world(loop);
    engine::Node& node = world.Root().AddChild("sample");
    node.SetActive(false);
    auto& sample = node.Add<EffectPerformanceTesting>();
    sample.stopButton = world.Root().AddChild("stop").Add<engine::Button>();
    sample.debugText = world.Root().AddChild("text").Add<engine::Text>();
    sample.triggerInterval = 0.5f;
    node.SetActive(true);
    engine::Ref<SingleEffectPlayer> effect = world.Root().AddChild("effect").Add<SingleEffectPlayer>();

    std::vector<std::string> told;  // every tenth of a second
    auto watch = [&](int tenths) {
        for (int i = 0; i < tenths; ++i) {
            // The text is noted before the frame runs, so the first entry is what Trigger has
            // written at once.
            told.push_back(sample.debugText->text);
            loop.Run(0.1);
        }
    };
    sample.Trigger(effect).Forget();
    watch(2);
    sample.stopButton->clicked.Raise();
    watch(1);
    sample.Trigger(effect).Forget();
    watch(11);
    const std::string one = "Playing...(1)", two = "Playing...(2)", three = "Playing...(3)", four = "Playing...(4)";
    // Two entries until the stop, one empty, then eleven of the second run. An interval of 0.5
    // seconds makes five entries for each number. The second run begins with 2, as the count goes
    // on after so short a pause.
    EXPECT_EQ(told, (std::vector<std::string>{one, one, "", two, two, two, two, two, three, three, three, three, three,
                                              four}));

    sample.Stop();
    // The two frames make 0.6 seconds, longer than the interval; after this pause the count begins
    // with 1 again.
    loop.Run(0.3);
    loop.Run(0.3);
    sample.triggerNumber = 2;
    sample.Trigger(effect).Forget();
    sample.Trigger(effect).Forget();  // not while one is played
    told.clear();
    watch(11);
    // With a limit of two the run ends after two intervals, and the text is empty from the
    // eleventh entry on.
    EXPECT_EQ(told, (std::vector<std::string>{one, one, one, one, one, two, two, two, two, two, ""}));
}
