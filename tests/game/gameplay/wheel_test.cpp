#include "game/gameplay/wheel.h"

#include <gtest/gtest.h>

#include "engine/objects/world.h"
#include "game/gameplay/game_life_cycle.h"
#include "game/gameplay/game_time.h"

using namespace engine;
using namespace Durazi;

TEST(Wheel, IsShownAroundItsNotes) {
    FrameLoop frames;
    World world(frames);
    Node& node = world.Root().AddChild("inactive");
    node.SetActive(false);
    auto& activation = node.Add<WheelActivationController>();
    auto& beatmaps = node.Add<BeatmapController>();
    auto& life = node.Add<GameLifeCycleController>();
    activation.Initialize(node.Add<GameTimeController>(), beatmaps, life);

    struct Case {
        std::vector<float> notes;
        std::vector<std::pair<double, double>> active;  // without their ends
    };
    const Case cases[]{
        {{10, 13}, {{8, 13.5}}}, {{10, 15}, {{8, 10.5}, {13, 15.5}}}, {{15, 10}, {{8, 10.5}, {13, 15.5}}}, {{}, {}}};
    for (auto& c : cases) {
        auto beatmap = std::make_shared<PreparedBeatmap>();
        for (float start : c.notes) {
            beatmap->noteList.push_back(std::make_shared<NoteItem>());
            beatmap->noteList.back()->noteType = NoteItemType::Wheel;
            beatmap->noteList.back()->startTimestamp = start;
        }
        beatmaps.BeatmapLoaded.Raise(beatmap);
        for (double time = 0; time < 20; time += 0.25) {
            const bool expected =
                std::ranges::any_of(c.active, [&](auto& span) { return span.first < time && time < span.second; });
            EXPECT_EQ(activation.CheckActivation(time), expected) << "at " << time;
        }
    }
}
