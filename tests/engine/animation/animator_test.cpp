#include "engine/animation/animator.h"

#include <gtest/gtest.h>

#include "engine/graphics/particles.h"

using namespace engine;

TEST(Animators, PlayTheClipOfATriggerAtTheirSpeed) {
    FrameLoop loop;
    World world(loop);
    Node& ring = world.Root().AddChild("ring");
    auto& look = ring.AddChild("look").Add<ShapeRenderer>();

    auto clip = std::make_shared<AnimationClip>();
    clip->tracks = {
        {.target = "ring", .value = AnimationTrack::Value::TurnZ, .curve = {{0, 0, {}, {}}, {2, 90, {}, {}}}},
        {.target = "ring/look", .value = AnimationTrack::Value::Alpha, .curve = {{0, 1, {}, {}}, {1, 0, {}, {}}}}};
    auto& animator = world.Root().Add<Animator>();
    animator.states = {{.trigger = "Turn", .clip = clip, .speedParameter = "tempo"}};
    EXPECT_EQ(clip->Length(), 2);

    animator.SetTrigger("Unknown");
    animator.SetTrigger("Turn");
    loop.Run(.25);
    loop.Run(.25);
    loop.Run(.25);
    loop.Run(.25);
    EXPECT_NEAR(ring.rotation.z, 45, 1e-3);
    EXPECT_NEAR(look.color.a, 0, 1e-3);
    animator.speed = 0;
    loop.Run(.25);
    EXPECT_NEAR(ring.rotation.z, 45, 1e-3);
    animator.speed = 2;
    animator.SetFloat("tempo", 2);
    loop.Run(.25);
    EXPECT_NEAR(ring.rotation.z, 90, 1e-3);
    ring.rotation.z = 10;  // the clip is over
    loop.Run(.25);
    EXPECT_EQ(ring.rotation.z, 10);
}

TEST(Particles, FlyInBurstsAndGoOut) {
    FrameLoop loop;
    World world(loop);
    auto& system = world.Root().Add<ParticleSystem>();
    system.bursts = {{.time = 0, .minCount = 5, .maxCount = 5}, {.time = .2f, .minCount = 3, .maxCount = 3}};
    system.lifetime = {.3f, .3f};
    auto count = [&] {
        DrawList list;
        system.Draw(list);
        return list.items.empty() ? 0 : list.items[0].mesh->vertices.size() / 4;
    };
    EXPECT_EQ(count(), 0u);
    system.Play();
    std::vector<size_t> counts;
    for (int i = 0; i < 6; ++i) {
        loop.Run(.1);
        counts.push_back(count());
    }
    EXPECT_EQ(counts, (std::vector<size_t>{5, 8, 8, 3, 0, 0}));
}
