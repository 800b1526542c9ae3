#include "game/ui/widgets/background_globe.h"

#include <gmock/gmock.h>

#include "engine/objects/library.h"

using namespace engine;
using namespace Durazi;

namespace {

class GlobeTest : public testing::Test {
protected:
    GlobeTest() {
        Node source("globe");
        auto& settings = source.Add<BackgroundGlobe>();
        for (int i = 0; i < 2; ++i) {
            auto slice = std::make_shared<Node>("slice"), air = std::make_shared<Node>("air");
            slice->Add<BackgroundGlobeSlice>().offset = 5;
            air->Add<BackgroundGlobeParticleSystem>();
            settings.presets.push_back({});
            settings.presets.back().sliceTemplate = {slice, slice->Get<BackgroundGlobeSlice>()};
            settings.presets.back().environmentTemplate = {air, air->Get<BackgroundGlobeParticleSystem>()};
        }
        settings.presetIndex = 0;
        globe = Instantiate(source, world.Root()).Get<BackgroundGlobe>();
        frames.Run(0);
    }
    std::vector<int> Indices() const {
        std::vector<int> indices;
        for (auto& slice : globe->Slices()) {
            indices.push_back(slice.sliceIndex);
            EXPECT_EQ(slice.sliceInstance->GetNode().rotation.y, float(-30 * slice.sliceIndex - 5));
        }
        return indices;
    }
    std::set<const Node*> Parts() const {
        std::set<const Node*> all;
        for (auto& child : globe->GetNode().Children()) all.insert(child.get());
        return all;
    }

    FrameLoop frames;
    World world{frames};
    Ref<BackgroundGlobe> globe;
};

TEST_F(GlobeTest, TurnsWithoutMakingSlices) {
    const auto parts = Parts();
    EXPECT_EQ(parts.size(), 6u);
    struct Case {
        float longitude;
        int first;
    };
    for (const Case& c : {Case{0, -2}, {365, 10}, {-.5f, -3}, {35, -1}, {-3600, -122}}) {
        globe->SetLongitude(c.longitude);
        EXPECT_THAT(Indices(), testing::ElementsAre(c.first, c.first + 1, c.first + 2, c.first + 3, c.first + 4));
    }
    EXPECT_EQ(Parts(), parts);
}

TEST_F(GlobeTest, ALookThatComesBackInTimeIsNotMadeAnew) {
    const auto first = Parts();
    globe->SetPresetIndex(1);
    for (int i = 0; i < 10; ++i) frames.Run(.1);
    EXPECT_EQ(Parts().size(), 12u) << "the old one ends its way";
    globe->SetPresetIndex(0);
    for (int i = 0; i < 21; ++i) frames.Run(.1);
    EXPECT_EQ(Parts(), first);
}

TEST(LatLongTest, TrackersGoOnFromWhereThePlaceStands) {
    FrameLoop frames;
    World world(frames);
    Property<vec2> place(vec2(10, 20)), wheel(vec2(0, 100)), road(vec2(0, 7));
    LatLongTracker tracker(place);
    tracker.BindFrom(wheel, {0, .05f});
    EXPECT_EQ(place.Get(), vec2(10, 20));
    wheel.Set({5, 140});
    EXPECT_EQ(place.Get(), vec2(10, 22));
    tracker.BindFrom(road);
    wheel.Set({0, 0});
    road.Set({0, 8});
    EXPECT_EQ(place.Get(), vec2(10, 23)) << "the wheel no longer moves it";
    tracker.Unbind();
    road.Set({0, 0});
    EXPECT_EQ(place.Get(), vec2(10, 23));
}

}  // namespace
