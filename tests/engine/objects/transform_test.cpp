/*
 * Builds small node trees in a fresh World for each test and compares places, angles, sizes and
 * rectangles with values worked out by hand. Nodes are hung in the tree through Child, changed in
 * local or world terms and read back through other methods, with a small tolerance for float
 * rounding.
 */
#include <gtest/gtest.h>

#include <glm/gtc/quaternion.hpp>

#include "engine/base/random.h"
#include "engine/objects/scene.h"

using namespace engine;

static void ExpectNear(vec3 actual, vec3 expected, float tolerance = 1e-3f) {
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(actual[i], expected[i], tolerance)
            << "xyz"[i] << " of " << actual.x << " " << actual.y << " " << actual.z;
}
static void ExpectSame(quat a, quat b) {
    EXPECT_NEAR(std::abs(glm::dot(a, b)), 1, 1e-5);  // q and -q are the same rotation
}

class Transform : public testing::Test {
protected:
    FrameLoop frames;
    World world{frames};
    Node& Child(Node& parent, vec3 position, vec3 rotation = vec3(0), vec3 scale = vec3(1)) {
        Node& node = parent.AddChild("child");
        node.position = position;
        node.rotation = rotation;
        node.scale = scale;
        return node;
    }
};

TEST_F(Transform, TurnsAroundZThenXThenY) {
    // Each row tells where the three local axes end up. For {90, 0, 90} the Z turn takes x to y
    // and the X turn then takes y to z, so right is {0, 0, 1}; with X first it would be {0, 1, 0}.
    struct {
        vec3 degrees, right, up, forward;
    } cases[] = {
        {{0, 0, 90}, {0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, {{0, 90, 0}, {0, 0, -1}, {0, 1, 0}, {1, 0, 0}},
        {{90, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {{90, 0, 90}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}},
        {{0, 90, 90}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}},
    };
    for (auto& c : cases) {
        Node& node = Child(world.Root(), {1, 2, 3}, c.degrees);
        ExpectNear(node.LocalToWorld({1, 0, 0}), vec3(1, 2, 3) + c.right);
        ExpectNear(node.LocalToWorld({0, 1, 0}), vec3(1, 2, 3) + c.up);
        ExpectNear(node.LocalToWorld({0, 0, 1}), vec3(1, 2, 3) + c.forward);
    }
}

TEST_F(Transform, ReadsAnglesFromZeroUpTo360) {
    Node& node = Child(world.Root(), {}, {-10, 370, -90});
    ExpectNear(node.LocalEuler(), {350, 10, 270}, 0.01f);
    Random chance(1);
    for (int i = 0; i < 1000; ++i) {
        vec3 degrees(chance.Between(-4, 5) * 90, chance.Between(-400., 400.), chance.Between(-400., 400.));
        quat rotation = RotationFromEuler(degrees);
        vec3 read = EulerFromRotation(rotation);
        // At X angles of 90 or 270 the Y and Z turns share one axis, so many angles give the same
        // rotation. That is why rotations are compared here and not the angles that went in.
        ExpectSame(RotationFromEuler(read), rotation);
        // 360 itself is excluded, which needs care in float: a tiny negative angle plus 360 can
        // round to exactly 360.
        for (int axis = 0; axis < 3; ++axis) EXPECT_TRUE(read[axis] >= 0 && read[axis] < 360) << read[axis];
    }
}

TEST_F(Transform, WorldPlaceIsReadAsItWasSet) {
    // The negative side mirrors everything below, while equal sizes of 2 keep the chain free of
    // shear, so a world rotation and scale can still describe the node exactly.
    Node& mirrored = Child(world.Root(), {10, 0, 0}, {0, 90, 0}, {-2, 2, 2});
    Node& node = Child(Child(mirrored, {1, 2, 3}, {20, 30, 40}), {5, 6, 7}, {0, 0, 10});
    node.SetWorldPosition({1, 2, 3});
    node.SetWorldEuler({10, 20, 30});
    node.SetWorldScale({3, 4, 5});
    ExpectNear(node.WorldPosition(), {1, 2, 3});
    ExpectNear(node.WorldEuler(), {10, 20, 30}, 0.01f);
    ExpectNear(node.WorldScale(), {3, 4, 5});
    ExpectNear(node.WorldToLocal(node.LocalToWorld({7, 8, 9})), {7, 8, 9});
    ExpectNear(node.LocalToWorld({1, 0, 0}), vec3(1, 2, 3) + 3.f * (RotationFromEuler({10, 20, 30}) * vec3(1, 0, 0)));
}

TEST_F(Transform, AParentOfScaleZeroMakesNothingInfinite) {
    Node& node = Child(Child(world.Root(), {}, {}, vec3(0)), {1, 2, 3});
    // Undoing the parent's scale would mean 5 / 0. The position becomes 0 instead, and the scale
    // set next is taken as given.
    node.SetWorldPosition({5, 5, 5});
    node.SetWorldScale({2, 2, 2});
    ExpectNear(node.position, {0, 0, 0});
    ExpectNear(node.scale, {2, 2, 2});
}

TEST_F(Transform, AnotherParentKeepsTheChosenPlace) {
    Node& hand = Child(world.Root(), {5, 0, 0}, {0, 0, 90}, {2, 2, 2});
    Node& sword = Child(world.Root(), {1, 1, 0}, {0, 0, 30});
    sword.SetParent(hand);
    // By default the world place stays and the local values change: 30 - 90 degrees is stored as
    // 300, and scale 1 below 2 becomes 0.5. LocalPlace further down keeps exactly these numbers.
    ExpectNear(sword.WorldPosition(), {1, 1, 0});
    ExpectNear(sword.WorldEuler(), {0, 0, 30}, 0.01f);
    ExpectNear(sword.WorldScale(), {1, 1, 1});
    EXPECT_EQ(sword.Parent(), &hand);

    sword.SetParent(world.Root(), Keep::LocalPlace);
    ExpectNear(sword.scale, {.5f, .5f, .5f});
    ExpectNear(sword.rotation, {0, 0, 300}, 0.01f);
    EXPECT_THROW(hand.SetParent(hand), std::invalid_argument);
    EXPECT_THROW(hand.SetParent(Child(hand, {})), std::invalid_argument);
}

TEST_F(Transform, SiblingsCanBeReordered) {
    for (auto name : {"a", "b", "c", "d"}) world.Root().AddChild(name);
    auto& children = world.Root().Children();
    auto order = [&] {
        std::string names;
        for (auto& child : children) names += child->name;
        return names;
    };
    // The index counts after the node has been taken out: without a the list is bcd, and index 2
    // puts it before d. An index past the end, such as 99, means last.
    children[0]->SetSiblingIndex(2);
    EXPECT_EQ(order(), "bcad");
    children[3]->SetSiblingIndex(0);
    EXPECT_EQ(order(), "dbca");
    children[1]->SetSiblingIndex(99);
    EXPECT_EQ(order(), "dcab");
    EXPECT_EQ(children[3]->SiblingIndex(), 3u);
}

TEST_F(Transform, RectanglesFollowTheirAnchors) {
    Node& screen = Child(world.Root(), {});
    screen.size = {800, 600};

    Node& corner = Child(screen, {-10, -20, 0});  // hangs from the upper right corner
    // The anchor is the screen's corner at (400, 300). Adding the position gives (390, 280), which
    // the pivot makes the upper right corner of the rectangle; minus its size, the lower left is
    // (290, 230).
    corner.anchorMin = corner.anchorMax = corner.pivot = {1, 1};
    corner.size = {100, 50};
    auto corners = corner.WorldCorners();
    ExpectNear(corners[0], {290, 230, 0});
    ExpectNear(corners[1], {290, 280, 0});
    ExpectNear(corners[2], {390, 280, 0});
    ExpectNear(corners[3], {390, 230, 0});

    Node& bar = Child(screen, {});  // along the lower edge, 10 from the sides, 40 high
    bar.anchorMin = {0, 0};
    bar.anchorMax = {1, 0};
    bar.pivot = {.25f, 0};
    // The anchors span 800 by 0, so the area is 800 - 10 - 10 = 780 wide. The field size holds
    // only the difference to that span: 780 - 800 = -20, and later 400 - 800 = -400.
    bar.SetOffsets({10, 0}, {-10, 40});
    EXPECT_EQ(bar.Area().Size(), vec2(780, 40));
    EXPECT_EQ(bar.size, vec2(-20, 40));
    ExpectNear(bar.WorldCorners()[0], {-390, -300, 0});
    ExpectNear(bar.WorldCorners()[2], {390, -260, 0});
    EXPECT_EQ(bar.OffsetMin(), vec2(10, 0));
    EXPECT_EQ(bar.OffsetMax(), vec2(-10, 40));
    bar.SetAreaSize({400, 40});
    EXPECT_EQ(bar.size, vec2(-400, 40));
}
