/*
 * Checks the path from tracked body points to things on the screen. A controller reads a node's
 * position, relative to another node if asked, sends it through its transformers in list order and
 * hands the result to its destinations, once per frame of the loop. Derived nodes, a history
 * tracker, a movement detector and tweens build on the same nodes. Most results depend on state
 * from earlier frames, so the steps within a test cannot be reordered.
 */
#include "game/tracking/motion/motion_node.h"

#include <gtest/gtest.h>

#include "engine/ui/canvas.h"
#include "game/tracking/motion/motion_history.h"

using namespace Lumora;
using engine::vec2, engine::vec3;

static void ExpectNear(vec3 value, vec3 expected, float error = 1e-4f) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(value[i], expected[i], error) << "xyz"[i];
}

namespace {

struct MotionNodes : testing::Test {
    engine::FrameLoop loop;
    engine::World world{loop};
    MotionNode& wrist = AddNode<MotionNode>("wrist");
    MotionNode& chest = AddNode<MotionNode>("chest");
    // The tweens run on behalf of this owner. It is declared last and therefore goes first, while
    // the nodes still exist.
    engine::Owner host;

    template <class T>
    T& AddNode(const char* name) {
        // Adds by the registered class, which returns the base type, hence the cast.
        return static_cast<T&>(world.Root().AddChild(name).Add(engine::ClassOf<T>()));
    }
    // A part as a designer's file makes it.
    template <class T, class List>
    static T& Append(List& list) {
        // Ownership passes to the list. The reference points at the part itself, not at its place
        // in the list, so it stays valid when further parts are appended.
        T* part = static_cast<T*>(engine::ClassOf<T>().Make().release());
        list.emplace_back(part);
        return *part;
    }
    template <class T>
    static vec3 Through(T& transformer, vec3 value) {
        // Calls through the base class. Time is not passed in: smoothing transformers take it from
        // the frame loop, so run the loop before calling them.
        return static_cast<ValueTransformer&>(transformer).Transform(value, 1, UpdateMode::FrameStep);
    }
};

}  // namespace

TEST(NormalizedCoordinates, BeginWhereTheyAreToldTo) {
    using enum NormalizedCoordinatesOrigin;
    // The point lies a quarter into the frame on both axes. Origins on the right measure from
    // there, 1 - 0.25 = 0.75, and those in the middle subtract a half. From the top y counts
    // downward, from the centre and the bottom upward: 0.5 - 0.25 = 0.25 and 1 - 0.25 = 0.75.
    const vec2 point(320, 180), frame(1280, 720);
    const struct {
        NormalizedCoordinatesOrigin origin;
        vec2 normalized, min;
    } cases[] = {{TopLeft, {0.25, 0.25}, {0, 0}},        {TopMid, {-0.25, 0.25}, {-0.5, 0}},
                 {TopRight, {0.75, 0.25}, {0, 0}},       {CenterLeft, {0.25, 0.25}, {0, -0.5}},
                 {CenterMid, {-0.25, 0.25}, {-.5, -.5}}, {CenterRight, {0.75, 0.25}, {0, -0.5}},
                 {BottomLeft, {0.25, 0.75}, {0, 0}},     {BottomMid, {-0.25, 0.75}, {-0.5, 0}},
                 {BottomRight, {0.75, 0.75}, {0, 0}}};
    for (auto& [origin, normalized, min] : cases) {
        EXPECT_EQ(NormalizedCoordinatesOriginMethods::Remap(origin, point, frame, false), normalized);
        EXPECT_EQ(vec2(NormalizedCoordinatesOriginMethods::Bounds(origin).min), min);
        EXPECT_EQ(vec2(NormalizedCoordinatesOriginMethods::Bounds(origin).max), min + 1.f);
    }
    // The flag divides x by the height too, which keeps the proportions: (0 - 640) / 720 =
    // -0.8889.
    EXPECT_NEAR(NormalizedCoordinatesOriginMethods::Remap(CenterMid, {0, 0}, frame, true).x, -0.8889, 1e-4);
}

TEST_F(MotionNodes, AnOffsetGoesThroughAChain) {
    auto& controller = AddNode<MotionNodeController>("controller");
    controller.node = wrist;
    controller.relativeNode = chest;
    controller.positionMode = MotionNodeController::PositionMode::RelativeToNode;
    controller.poseScaleCompensation = true;
    controller.valueTransformers.clear();
    Append<Multiplier>(controller.valueTransformers).multiplier = {10, 10, 1};
    Append<Absolute>(controller.valueTransformers).enabled = false;
    Zone& dead = Append<DeadZone>(controller.valueTransformers).deadZone;
    dead.shape = Zone::ZoneShape::Circle;
    dead.zoneRadius = 1;
    Zone& limits = Append<ClampZone>(controller.valueTransformers).clampZone;
    limits.shape = Zone::ZoneShape::RoundedRectangle;
    limits.zoneSize = {8, 4};
    limits.cornerRadius = 1;
    engine::Node& marker = world.Root().AddChild("marker");
    Append<PositionDestination>(controller.valueDestinations).targetObject = marker;
    Append<ScaleDestination>(controller.valueDestinations).enabled = false;

    wrist.poseScale = 0.5f;
    chest.normalizedPosition = {0.2, 0.1, 0};
    // The first offset becomes (0.02, 0.03) / 0.5 * 10 = (0.4, 0.6). It lies within the dead zone
    // but passes, as there is no earlier value to hold; the second, (0.6, -0.4), is held back. The
    // third, (6, 3), is first cut to the half size (4, 2) and then drawn onto the corner's arc
    // around (3, 1): 3 + 0.7071 and 1 + 0.7071. The fourth falls into the dead zone again and
    // repeats that.
    const std::pair<vec2, vec3> steps[] = {{{0.02, 0.03}, {0.4, 0.6, 0}},
                                           {{0.03, -0.02}, {0.4, 0.6, 0}},
                                           {{0.3, 0.15}, {3.7071, 1.7071, 0}},
                                           {{0.03, -0.02}, {3.7071, 1.7071, 0}}};
    for (auto& [offset, place] : steps) {
        wrist.normalizedPosition = chest.normalizedPosition + vec3(offset, 0);
        loop.Run(0.02);
        ExpectNear(marker.position, place);
    }
    // The last parenthesis holds the value after the final transformer.
    EXPECT_EQ(controller.DebugText().substr(controller.DebugText().rfind('(')),
              "(3.71, 1.71, 0.00)" + std::string(13, ' ') + "ClampZone" + std::string(21, ' ') + "\n");

    wrist.GetNode().SetActive(false);
    // Were the inactive node still read, the offset (-0.2, -0.1) would become (-4, -2), leave the
    // dead zone and move the marker.
    wrist.normalizedPosition = vec3(0);
    loop.Run(0.02);
    ExpectNear(marker.position, {3.7071, 1.7071, 0});
    controller.applyDefaultWhenNotDetecting = true;
    loop.Run(0.02);
    ExpectNear(marker.position, vec3(0));
}

TEST_F(MotionNodes, DerivedOnesFollowTheirNodes) {
    auto& beyond = AddNode<MotionExtensionNode>("beyond");
    auto& middle = AddNode<MotionWeightedNode>("middle");
    beyond.firstNode = chest;
    beyond.secondNode = wrist;
    beyond.ratio = 2;
    // The weight of 0 adds nothing to the result, but the reference to itself must not send the
    // update round in circles.
    middle.nodeConfigs = {{chest, 3}, {beyond, 1}, {middle, 0}};  // also on itself
    wrist.GetNode().SetWorldPosition({1, 2, 5});
    wrist.framePosition = {10, 0, 0};
    wrist.poseScale = 1;
    // Updates the nodes it depends on first: `beyond` gets its new place without a call of its
    // own.
    middle.TriggerUpdatePosition();
    ExpectNear(beyond.GetNode().WorldPosition(), {2, 4, 0});
    // The weights are 3 and 1, so x is (3 * 0 + 1 * 2) / 4 = 0.5. The wrist's depth of 5 does not
    // enter.
    ExpectNear(middle.GetNode().WorldPosition(), {0.5, 1, 0});
    EXPECT_EQ(middle.framePosition.x, 5);
    EXPECT_EQ(beyond.poseScale, 0.5f);

    wrist.GetNode().SetActive(false);
    middle.TriggerUpdatePosition();
    EXPECT_FALSE(beyond.GetNode().IsActive());
    // One source is left, so the weighted node carries on with the chest alone. It switches itself
    // off when that is gone as well.
    ExpectNear(middle.GetNode().WorldPosition(), vec3(0));
    EXPECT_FALSE(middle.AllNodesAvailable());
    chest.GetNode().SetActive(false);
    middle.TriggerUpdatePosition();
    EXPECT_FALSE(middle.GetNode().IsActive());
}

TEST_F(MotionNodes, Transformers) {
    Normalize normalize;
    // Too short to have a direction; dividing by its length would blow up noise.
    ExpectNear(Through(normalize, {0, 0, 1e-6f}), vec3(0));
    Magnitude magnitude;
    ExpectNear(Through(magnitude, {1, 0, 0}), vec3(0));
    magnitude.applicationVector = {2, 0};
    // The length, 2, is laid along the direction of the application vector, whose own length does
    // not multiply it. A value pointing the other way keeps its minus sign, as the next line
    // shows.
    ExpectNear(Through(magnitude, {0, 0, 2}), {2, 0, 0});
    ExpectNear(Through(magnitude, {-1, 0, 0}), {-1, 0, 0});
    CurveMultiplier curve;
    // 0.4375 is 1 - (1 - 0.25)^2. A negative value gets the same amount with its sign kept.
    ExpectNear(Through(curve, {0, -0.25, 0.25}), {0, -0.4375, 0.4375});
    RemapAxis axes;
    // Each entry names the source of that output axis: x reads z, while y and z both read x.
    axes.remapTo = {Axis::Z, Axis::X, Axis::X};
    ExpectNear(Through(axes, {1, 2, 3}), {3, 1, 1});
    DeadZone snap;
    snap.deadZoneBehavior = DeadZone::DeadZoneBehavior::SnapToCenter;
    snap.deadZone.maxValue = {1, 3};
    // The centre of the zone is (0, 1), halfway between the corners (-1, -1) and (1, 3). Inside, z
    // is dropped; in the next line y = 3.5 lies outside and the value passes whole.
    ExpectNear(Through(snap, {0.5, 2.5, 7}), {0, 1, 0});
    ExpectNear(Through(snap, {0.5, 3.5, 7}), {0.5, 3.5, 7});

    CurveSmoothing smoothing;
    smoothing.applyToAxis.y = false;
    loop.Run(1. / 60);
    // The first call only sets the starting point for the smoothing.
    ExpectNear(Through(smoothing, {0, 0, 0}), vec3(0));
    // y is exempt and arrives at once. x covers its full distance of 1 in this frame, z just
    // 0.4375 of its 0.5.
    ExpectNear(Through(smoothing, {1, 1, 0.5}), {1, 1, 0.4375});  // the farther, the faster
    OneEuroFilterSmoothing filter;
    ExpectNear(Through(filter, {0, 0, 0}), vec3(0));
    loop.Run(1. / 60);
    const float lagging = Through(filter, {0.01, 0, 0}).x;
    EXPECT_GT(lagging, 0);
    EXPECT_LT(lagging, 0.005);
    // Changed settings discard the filter's state, so the next value counts as a first one and
    // passes unfiltered.
    filter.beta = 8;  // begins anew
    EXPECT_EQ(Through(filter, {0.01, 0, 0}).x, 0.01f);
}

TEST_F(MotionNodes, Destinations) {
    engine::Node& target = world.Root().AddChild("target");
    RotationDestination rotation;
    rotation.targetObject = target;
    rotation.ApplyValue({10, 20, 30});
    // Moving sideways turns about the upright axis, so x and y trade places.
    ExpectNear(target.rotation, {20, 10, 30});
    rotation.rotationMode = OutputRotationMode::ProjectToSphere;
    rotation.referenceRadius = 1;
    rotation.forthMode = true;
    rotation.naturalMode = false;
    // On a sphere of radius 1 this x is the sine of 45 degrees.
    rotation.ApplyValue({std::sqrt(0.5f), 0, 0});
    ExpectNear(target.rotation, {0, 45, 0}, 1e-3f);
    rotation.naturalMode = true;
    rotation.ApplyValue({2, 0, 0});  // beside the sphere
    ExpectNear(target.rotation, {0, 45, 0}, 1e-3f);

    UiRectAnchorDestination anchor;
    anchor.targetObject = target;
    anchor.applyToAxis.y = false;
    anchor.ApplyValue(vec3(0.25));
    EXPECT_EQ(target.anchorMin, vec2(0.5));  // it is on no canvas
    world.Root().Add<engine::Canvas>();
    // Makes the two anchors differ, to show that both take the new x and keep their own y.
    target.anchorMax = {1, 1};
    anchor.ApplyValue(vec3(0.25));
    EXPECT_EQ(target.anchorMin, vec2(0.25, 0.5));
    EXPECT_EQ(target.anchorMax, vec2(0.25, 1));
}

TEST_F(MotionNodes, MovementsAreCounted) {
    auto& controller = AddNode<MotionNodeController>("controller");
    controller.node = wrist;
    controller.valueTransformers.clear();
    auto& tracker = AddNode<MotionNodeHistoryTracker>("tracker");
    tracker.motionNodeController = controller;
    engine::Node& node = world.Root().AddChild("detector");
    // Inactive until tracker and direction are set, so that the detector starts with both in
    // place.
    node.SetActive(false);
    auto& detector = node.Add<MotionNodeDirectionalMovementDetector>();
    detector.motionNodeHistoryTracker = tracker;
    // Not of unit length on purpose: the progress below still comes out as 0.25, the distance
    // travelled, and not as twice that.
    detector.direction = {2, 0};
    node.SetActive(true);
    std::vector<int> movements;
    double longest = 0;
    detector.captureDetection.Add(detector, [&](const auto& event) {
        // A movement reports in several frames under the same id, so the ids are compared as sets.
        if (event.current.hasEnoughMotion) movements.push_back(event.current.continuousDetectionId);
        longest = std::max(longest, event.current.motionProgress);
    });
    auto move = [&](float speed, double seconds) {
        // Without the margin move(0, 1.1) would take a twelfth step, because eleven additions of
        // 0.1 end just below 1.1.
        for (double passed = 0; passed < seconds - 1e-6; passed += 0.1) {
            wrist.normalizedPosition.x += speed * 0.1f;
            loop.Run(0.1);
        }
    };
    move(0, 0.5);
    move(0.5, 0.5);
    // Ten samples span nine intervals: 0.25 in 0.9 seconds, the pause included.
    EXPECT_NEAR(tracker.GetVelocity().x, 0.25 / 0.9, 1e-3);
    move(0, 1.1);
    // The way back runs against the direction and must not count; the next move forward gets id 2.
    move(-0.5, 0.5);
    EXPECT_EQ(std::set(movements.begin(), movements.end()), std::set{1});
    move(0.5, 0.5);
    EXPECT_EQ(std::set(movements.begin(), movements.end()), (std::set{1, 2}));
    EXPECT_NEAR(longest, 0.25, 1e-4);
}

TEST_F(MotionNodes, TweensEndWhereTheyShould) {
    engine::Node &target = wrist.GetNode(), &destination = world.Root().AddChild("turned").AddChild("destination");
    // The parent's quarter turn carries the local (0, 0, 2) to (2, 0, 0) in the world, so a tween
    // that mixed up local and world places would miss it.
    destination.Parent()->rotation = {0, 90, 0};
    destination.position = {0, 0, 2};
    using namespace MotionNodeTween;
    engine::TaskSource<> never;
    loop.Run(0.25);
    const Timing second{.delay = never.GetTask(), .duration = 1, .curve = EasingCurve::EaseInQuadratic};
    auto moving = MoveTransform(host, engine::Ref(target), engine::Ref(chest.GetNode()), engine::Ref(destination),
                                Parts{}, second);
    loop.Run(0.25);
    loop.Run(0.25);
    // Half the time squared is a quarter: 2 * 0.25 = 0.5 of the way and 90 * 0.25 = 22.5 degrees.
    ExpectNear(target.WorldPosition(), {0.5, 0, 0});
    ExpectNear(target.WorldEuler(), {0, 22.5, 0}, 1e-3f);
    // 1.25 seconds in total, past the end; the target must stop at the destination and not run
    // beyond.
    for (int i = 0; i < 3; ++i) loop.Run(0.25);
    EXPECT_TRUE(moving.IsDone());
    ExpectNear(target.WorldPosition(), {2, 0, 0});
    ExpectNear(target.WorldEuler(), {0, 90, 0}, 1e-3f);

    auto orbit = RotateTransformAround(host, target, chest.GetNode(), destination, 180, {.duration = 1});
    loop.Run(0.25);
    loop.Run(0.25);
    // Half of the 180 degrees around the origin takes (2, 0, 0) to (0, 0, -2). The target keeps
    // facing 90 degrees instead of turning along with the orbit.
    ExpectNear(target.WorldPosition(), {0, 0, -2});
    ExpectNear(target.WorldEuler(), {0, 90, 0}, 1e-3f);
    ZuziviCurve none;
    none.curveType = MotionNodeCurveType::None;
    // Without a curve the result is zero, whatever the two end points are.
    EXPECT_EQ(Tween(0, 0, 1, vec2(3), vec2(4), none), vec2(0));
}
