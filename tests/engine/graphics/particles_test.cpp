#include "engine/graphics/particles.h"

#include <gtest/gtest.h>

using namespace engine;

// A steady rise from a box that stands on a turned node, and moves with it.
TEST(ParticlesTest, RiseEvenlyFromAnArea) {
    FrameLoop frames;
    World world(frames);
    Node source("source");
    source.rotation = {0, 0, 90};  // its y axis leads to the left
    auto& settings = source.Add<ParticleSystem>();
    settings.playOnAwake = settings.followsNode = true;
    settings.rate = 20;
    settings.area = {2, 0, 4};
    settings.way = {0, 1, 0};
    settings.speed = vec2(1);
    settings.lifetime = vec2(2);
    settings.slowing = 0;
    Node& node = Instantiate(source, world.Root());
    auto& particles = *node.Get<ParticleSystem>();
    struct Seen {
        size_t count;
        vec3 min, max;
    };
    auto look = [&] {
        DrawList list;
        particles.Draw(list);
        const Item& item = list.items.at(0);
        Seen seen{item.mesh->vertices.size() / 4, vec3(1e9f), vec3(-1e9f)};
        for (const Vertex& v : item.mesh->vertices) {
            const vec3 at = vec3(item.place * vec4(v.position, 1));
            seen.min = glm::min(seen.min, at);
            seen.max = glm::max(seen.max, at);
        }
        return seen;
    };
    frames.Run(.01);
    EXPECT_NEAR(float(look().count), 40, 1) << "as if it had played for long";
    for (int i = 0; i < 300; ++i) frames.Run(.01);
    node.position.x = 10;
    const Seen seen = look();
    EXPECT_NEAR(float(seen.count), 40, 2);
    EXPECT_TRUE(seen.min.x > 7.9f && seen.max.x < 10.1f && seen.min.x < 8.5f);
    EXPECT_TRUE(seen.min.y > -1.01f && seen.max.y < 1.01f && seen.min.z > -2.01f && seen.max.z < 2.01f);
    particles.Stop();
    for (int i = 0; i < 100; ++i) frames.Run(.01);
    EXPECT_NEAR(float(look().count), 20, 2) << "those in the air end their way";
}
