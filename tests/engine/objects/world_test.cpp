/*
 * Checks when a World calls the hooks of its components and when it destroys them. The components
 * append words to the shared string trace, the tests advance time with frames.Run, and the order
 * of the words is the result. Taken returns the trace and empties it, so each comparison covers
 * only what happened since the one before; tests that read trace directly see everything since
 * their start.
 */
#include "engine/objects/world.h"

#include <gtest/gtest.h>

#include "engine/async/operators.h"
#include "engine/base/log.h"

using namespace engine;

namespace {
std::string trace;

struct Actor : Component {
    std::string label = "actor";
    Ref<Actor> friendly;
    std::vector<Ref<Node>> nodes;
    void Fields(FieldList& f) override { FIELDS(f, label, friendly, nodes); }
    void Initialize(std::string text) {
        label = std::move(text);
        Say("init");
    }
    void Say(const char* what) { trace += label + "." + what + " "; }
    void OnCreate() override { Say("create"); }
    void OnEnable() override { Say("enable"); }
    void OnStart() override { Say("start"); }
    void OnUpdate() override { Say("update"); }
    void OnDisable() override { Say("disable"); }
    void OnDestroy() override { Say("destroy"); }
};
struct Early : Component {
    static constexpr int callOrder = -1;
    void OnUpdate() override { trace += "early "; }
};
struct Failing : Component {
    Ref<Actor> friendly;
    void OnUpdate() override { friendly->Say("hello"); }
};
// Has everything that could outlive it: a coroutine with a local object, an event handler, an owned part.
struct Part : Object {
    Task<> Run(std::string* text) {
        Guard guard{text};
        co_await Seconds(100);
    }
    struct Guard {
        std::string* text;
        ~Guard() { trace += *text + " "; }
    };
};
struct Busy : Component {
    // Declared before parts, so C++ destroys it after them and the guard in a Part's coroutine can
    // still read it. Being on the heap, it would be freed memory for a guard that ran too late.
    std::string text = "a text long enough to live on the heap";
    std::vector<std::unique_ptr<Part>> parts;
    Event<> rung;
    void Fields(FieldList& f) override { FIELDS(f, parts); }
    void OnStart() override {
        parts.push_back(std::make_unique<Part>());
        parts[0]->Run(&text).Forget();
        Wait().Forget();
        rung.Add(*this, [this] { trace += text; });
    }
    Task<int> Wait() {
        Part::Guard guard{&text};
        co_await Seconds(100);
        co_return 1;
    }
    // Marks the moment for the guards: one that ends after this hook writes "end", one that ended
    // earlier would have written the long text.
    void OnDestroy() override { text = "end"; }
};
}  // namespace

class WorldTest : public testing::Test {
protected:
    // The trace outlives the fixture, and the world of the preceding test may still have written
    // to it while being destroyed.
    WorldTest() { trace.clear(); }
    std::string Taken() { return std::exchange(trace, {}); }
    FrameLoop frames;
    // Needs frames, which is therefore declared above it and destroyed after it. It is held by
    // pointer so that a test can end the world early; root dangles from then on.
    std::unique_ptr<World> world = std::make_unique<World>(frames);
    Node& root = world->Root();
};

TEST_F(WorldTest, CreatesInitializesAndStartsInOneFrame) {
    Node original("template");
    // The template belongs to no world, so adding an Actor to it calls no hooks. The single create
    // in the trace comes from the copy.
    original.Add<Actor>();
    struct Maker : Component {
        const Node* original = nullptr;
        void OnUpdate() override {
            // OnCreate and OnEnable run inside Instantiate, still with the label "actor". OnStart
            // waits until later in the frame, so it already sees what Initialize has set.
            if (original) Instantiate(*original, GetNode()).Get<Actor>()->Initialize("a");
            original = nullptr;
        }
    };
    root.AddChild("maker").Add<Maker>().original = &original;
    frames.Run(0.001);
    EXPECT_EQ(Taken(), "actor.create actor.enable a.init a.start ");  // before the frame's late update
    frames.Run(0.001);
    EXPECT_EQ(Taken(), "a.update ");
}

TEST_F(WorldTest, CallsOnlyWhatIsActiveInTheOrderOfTheClasses) {
    Node& node = root.AddChild("node");
    Actor& actor = node.Add<Actor>();
    root.AddChild("other").Add<Early>();
    Node& sleeping = root.AddChild("sleeping");
    sleeping.SetActive(false);
    sleeping.Add<Actor>().label = "late";
    frames.Run(0.001);
    // The sleeping Actor has not even been created yet; that waits for its first activation. Early
    // comes before Actor, though it was added later, because its callOrder is -1.
    EXPECT_EQ(Taken(), "actor.create actor.enable actor.start early actor.update ");
    actor.SetEnabled(false);
    sleeping.SetActive(true);
    frames.Run(0.001);
    EXPECT_EQ(Taken(), "actor.disable late.create late.enable late.start early late.update ");
    actor.SetEnabled(true);
    node.SetActive(false);
    node.Destroy();
    frames.Run(0.001);
    // Enabling again does not start again. Destroy takes effect only after the frame's updates,
    // and as the node is already inactive, no second disable precedes it.
    EXPECT_EQ(Taken(), "actor.enable actor.disable early late.update actor.destroy ");
}

TEST_F(WorldTest, InstantiatingPointsInnerReferencesToTheCopies) {
    Node outside("outside");
    Node original("template");
    Actor& first = original.AddChild("first").Add<Actor>();
    Actor& second = original.AddChild("second").Add<Actor>();
    first.friendly = second;
    // One reference of each kind: to a node inside the template, to the template itself and to a
    // node outside. The first two must lead to the copies, the third must stay as it is.
    first.nodes = {second.GetNode(), original, outside};
    second.SetEnabled(false);

    Node& copy = Instantiate(original, root);
    Actor& copied = *copy.Child("first")->Get<Actor>();
    EXPECT_EQ(copied.friendly.Get(), copy.Child("second")->Get<Actor>());
    EXPECT_FALSE(copied.friendly->IsEnabled());
    EXPECT_EQ(copied.nodes[0].Get(), copy.Child("second"));
    EXPECT_EQ(copied.nodes[1].Get(), &copy);
    EXPECT_EQ(copied.nodes[2].Get(), &outside);
    EXPECT_EQ(first.friendly.Get(), &second);
}

TEST_F(WorldTest, AnErrorEndsOnlyItsCallbackAndIsToldOnceUntilThatWorksAgain) {
    LogCapture log;
    auto& failing = root.AddChild("menu").AddChild("panel").Add<Failing>();
    root.AddChild("x").Add<Early>();
    // The reference is empty, so OnUpdate throws in all three frames. Early still runs each time,
    // and the log gets the message once.
    for (int i = 0; i < 3; ++i) frames.Run(0.001);
    EXPECT_EQ(trace, "early early early ");
    const std::string error = "Failing on menu/panel, OnUpdate: used an absent Actor";
    EXPECT_EQ(log.Texts(), std::vector{error});

    Actor friendly;
    failing.friendly = friendly;
    // One frame without an error is enough for the same message to be logged again when the
    // reference is emptied.
    frames.Run(0.001);
    failing.friendly = nullptr;
    frames.Run(0.001);
    EXPECT_EQ(log.Texts(), (std::vector{error, error}));
}

TEST_F(WorldTest, EverythingThatAnObjectOwnsEndsWhileItsMembersLive) {
    Busy& busy = root.AddChild("busy").Add<Busy>();
    frames.Run(0.001);
    Ref<Busy> ref = busy;
    Ref<Part> part = *busy.parts[0];
    // The third guard: OnStart has already left one in the Part's coroutine and one in its own
    // call of Wait.
    Task<int> waiting = busy.Wait();
    busy.GetNode().Destroy();
    EXPECT_TRUE(ref);
    frames.Run(0.001);
    EXPECT_EQ(trace, "end end end ");
    EXPECT_FALSE(ref || part);
    frames.Run(0.001);
    EXPECT_EQ(waiting.Status(), Outcome::Cancelled);
}

TEST_F(WorldTest, ScenesReplaceEachOtherButNotWhatIsKept) {
    auto scene = std::make_shared<Node>("scene");
    scene->AddChild("inner").Add<Actor>().label = "new";
    Node& old = root.AddChild("old");
    old.Add<Actor>().label = "old";
    old.AddChild("service").Add<Actor>().label = "service";
    old.Child("service")->KeepAcrossScenes();
    frames.Run(0.001);
    Taken();

    // The second load cancels the first, and the call with null throws without disturbing it. The
    // old scene still gets its updates in the next frame and is replaced afterwards; the new one
    // starts a frame later.
    auto first = world->Load(scene), second = world->Load(scene);
    EXPECT_THROW(world->Load(nullptr).Forget(), std::invalid_argument);
    frames.Run(0.001);
    EXPECT_EQ(Taken(), "old.update service.update old.disable old.destroy new.create new.enable ");
    frames.Run(0.001);
    EXPECT_EQ(first.Status(), Outcome::Cancelled);
    ASSERT_EQ(second.Status(), Outcome::Done);
    EXPECT_EQ(second.Result()->name, "scene");
    EXPECT_EQ(root.Children().size(), 2u);
    EXPECT_EQ(Taken(), "new.start service.update new.update ");
    world.reset();
    EXPECT_EQ(Taken(), "new.disable new.destroy service.disable service.destroy ");
}

TEST_F(WorldTest, HooksMayChangeTheTreeAroundThem) {
    struct Mover : Component {  // leaves its parent as soon as it is created
        // The list of children shrinks while the new copy is being walked. Its sibling b must
        // still get its hooks, as the trace shows.
        void OnCreate() override { GetNode().SetParent(GetNode().GetWorld()->Root()); }
    };
    struct Avenger : Component {  // takes everything with it, and wants to live on
        void OnDestroy() override {
            // Relies on Destroy not removing nodes from the list at once, since the loop is still
            // walking it. These nodes must be gone by the end of the same frame, along with the
            // child added here.
            for (auto& child : GetNode().GetWorld()->Root().Children()) child->Destroy();
            GetNode().AddChild("another");
            GetNode().SetActive(true);
        }
        void OnUpdate() override {}
    };
    Node original("template");
    original.AddChild("a").Add<Mover>();
    original.AddChild("b").Add<Actor>();
    Node& copy = Instantiate(original, root);
    EXPECT_EQ(Taken(), "actor.create actor.enable ");
    EXPECT_EQ(copy.Children().size(), 1u);
    copy.AddChild("c").Add<Avenger>();
    frames.Run(0.001);
    copy.Child("c")->Destroy();
    frames.Run(0.001);
    EXPECT_TRUE(root.Children().empty());
    frames.Run(0.001);
}
