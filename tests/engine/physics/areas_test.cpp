/*
 * Checks which colliders an Area reports, and when. The fixture listens to both events of one
 * area: Inside is told in every physics step for each collider that meets it, Left once when the
 * contact ends. Steps advances the world by fixed steps and returns how often Inside was told,
 * while exits keeps counting until a test resets it.
 */
#include "engine/physics/areas.h"

#include <gtest/gtest.h>

#include "engine/objects/world.h"

using namespace engine;

namespace {

struct Areas : testing::Test {
    FrameLoop frames;
    World world{frames};
    Area& area = world.Root().AddChild("area").Add<Area>();
    Owner listener;
    int steps = 0, exits = 0;
    std::string lastTag;

    Areas() {
        area.Inside.Add(listener, [this](Collider& collider) {
            ++steps;
            lastTag = collider.GetNode().tag;
        });
        area.Left.Add(listener, [this](Collider&) { ++exits; });
    }
    Collider& AddCollider(vec3 position) {
        Node& node = world.Root().AddChild("hand");
        node.tag = "hand";
        node.position = position;
        return node.Add<Collider>();
    }
    int Steps(int count) {  // how many of them told that a collider is inside
        steps = 0;
        for (int i = 0; i < count; ++i) frames.Run(FrameLoop::fixedStep);
        return steps;
    }
};

TEST_F(Areas, FormsMeetWhereTheyAreSeen) {
    struct Case {
        const char* what;
        Collider::Form area, collider;
        vec3 position, rotation, scale;  // of the collider
        bool meets;
    };
    using enum Collider::Form;
    // The numbers fit circles of radius 0.5 and boxes with sides of 1. Circles meet up to a
    // distance of 1, or 1.5 once one has scale 2. A box turned by 45 degrees reaches 0.71 instead
    // of 0.5, so it meets the circle at 1.15, as 0.5 + 0.71 = 1.21.
    const Case cases[]{
        {"circles that overlap", Circle, Circle, {.9f, 0, 0}, {}, vec3(1), true},
        {"depth does not count", Circle, Circle, {.9f, 0, 50}, {}, vec3(1), true},
        {"circles apart", Circle, Circle, {1.1f, 0, 0}, {}, vec3(1), false},
        {"a circle that has grown", Circle, Circle, {1.1f, 0, 0}, {}, vec3(2), true},
        {"a turned box reaches further with its corner", Circle, Box, {1.15f, 0, 0}, {0, 0, 45}, vec3(1), true},
        {"the same box upright", Circle, Box, {1.15f, 0, 0}, {}, vec3(1), false},
        {"an edge through a box", Box, Edge, {-2, 0, 0}, {}, vec3(4), true},
        {"an edge past a box", Box, Edge, {-2, 0, 0}, {0, 0, 45}, vec3(4), false},
    };
    Collider& collider = AddCollider({5, 5, 0});
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        area.form = c.area;
        collider.form = c.collider;
        Node& node = collider.GetNode();
        node.position = c.position;
        node.rotation = c.rotation;
        node.scale = c.scale;
        EXPECT_EQ(Steps(3), c.meets ? 3 : 0);
        node.position = {50, 50, 0};
        EXPECT_EQ(Steps(1), 0);
        // Resets the count for the next case. A collider that was never inside must not be told as
        // having left.
        EXPECT_EQ(std::exchange(exits, 0), c.meets ? 1 : 0);
    }
    EXPECT_EQ(lastTag, "hand");
}

TEST_F(Areas, WhateverEndsAContactIsTold) {
    // The area is switched off in the last entry because nothing switches it on again.
    const std::pair<const char*, std::function<void(Collider&)>> ends[]{
        {"moved away", [](Collider& c) { c.GetNode().position.x = 9; }},
        {"switched off", [](Collider& c) { c.SetEnabled(false); }},
        {"deactivated", [](Collider& c) { c.GetNode().SetActive(false); }},
        {"destroyed", [](Collider& c) { c.GetNode().Destroy(); }},
        {"the area was deactivated", [this](Collider&) { area.GetNode().SetActive(false); }},
    };
    for (auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        Collider& collider = AddCollider({});
        AddCollider({9, 9, 0});  // never meets the area
        ASSERT_EQ(Steps(2), 2);
        ASSERT_EQ(exits, 0);
        end(collider);
        Steps(1);  // destruction comes at its end
        EXPECT_EQ(Steps(1), 0);
        EXPECT_EQ(std::exchange(exits, 0), 1);
    }
}

TEST_F(Areas, HandlersMaySwitchCollidersOff) {
    Collider &first = AddCollider({}), &second = AddCollider({});
    // Runs after the fixture's handler, which has then counted the first contact. The other
    // collider is off before its turn, so Inside is told once, yet both contacts end with Left.
    area.Inside.Add(listener, [&](Collider&) {
        first.GetNode().SetActive(false);
        second.GetNode().SetActive(false);
    });
    EXPECT_EQ(Steps(2), 1);
    EXPECT_EQ(exits, 2);
}

}  // namespace
