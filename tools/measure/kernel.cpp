// Tasks, events and scene objects.
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/async/operators.h"
#include "engine/objects/library.h"
#include "tools/measure/figure.h"

using namespace engine;
using namespace std::chrono_literals;

namespace {

struct Mover : Component {
    void Fields(FieldList& f) override { FIELDS(f, target); }
    void OnUpdate() override {
        target->position.x += 0.01f;
        if (target->position.x > 10) target->position.x = 0;
    }
    Ref<Node> target;
};

struct Waiting : Owner {
    Task<> Tick() {
        for (;;) co_await NextFrame();
    }
    Task<int> Answer() { co_return 1; }
    Task<> AskOften(int times) {
        for (int i = 0; i < times; ++i) benchmark::DoNotOptimize(co_await Answer());
    }
};

// A template of 50 nodes, each with a component that refers to its parent.
std::string SceneText() {
    std::string text;
    for (int i = 0; i < 7; ++i) {
        const std::string row = "row" + std::to_string(i);
        text += "node " + row + " { Mover { target: root }\n";
        for (int k = 0; k < 6; ++k)
            text += "  node cell" + std::to_string(k) + " { position: [1 2 3]  Mover { target: " + row + " } }\n";
        text += "}\n";
    }
    return text;
}

struct SceneFolder {
    SceneFolder() : path(std::filesystem::temp_directory_path() / ("calyra-measure-" + std::to_string(getpid()))) {
        std::filesystem::create_directories(path);
        std::ofstream(path / "rows.scene") << SceneText();
    }
    ~SceneFolder() { std::filesystem::remove_all(path); }
    std::filesystem::path path;
};

const Figure frame("a frame of 5,000 components that each move a node through a Ref", 100us, [](auto& state) {
    FrameLoop loop;
    World world(loop);
    Node mover("mover");
    mover.Add<Mover>().target = mover;
    for (int i = 0; i < 5000; ++i) Instantiate(mover, world.Root());
    for (auto _ : state) loop.Run(0.016);
});

const Figure waiting("a waiting coroutine, each frame", 20ns, [](auto& state) {
    FrameLoop loop;
    Waiting owner;
    for (int i = 0; i < 1000; ++i) owner.Tick().Forget();
    for (auto _ : state) loop.Run(0.016);
    state.SetItemsProcessed(state.iterations() * 1000);
});

const Figure task("calling and awaiting a task that ends at once", 100ns, [](auto& state) {
    FrameLoop loop;
    Waiting owner;
    for (auto _ : state) owner.AskOften(1000).Forget();
    state.SetItemsProcessed(state.iterations() * 1000);
});

const Figure event("telling a handler of an event", 20ns, [](auto& state) {
    Owner owner;
    Event<int> event;
    int sum = 0;
    for (int i = 0; i < 100; ++i) event.Add(owner, [&](int value) { sum += value; });
    for (auto _ : state) event.Raise(1);
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * 100);
});

const Figure handler("adding a handler to an event with thousands of them, and removing it", 1us, [](auto& state) {
    constexpr int count = 10'000;
    Event<> event;
    for (auto _ : state) {
        std::vector<Owner> owners(count);
        for (Owner& owner : owners) event.Add(owner, [] {});
    }
    state.SetItemsProcessed(state.iterations() * count);
});

const Figure property("telling a subscriber of a property", 80ns, [](auto& state) {
    FrameLoop loop;
    Owner owner;
    Property<int> property;
    int sum = 0;
    for (int i = 0; i < 100; ++i) ForEach(owner, property.Values(), [&](int value) { sum += value; }).Forget();
    int value = 0;
    for (auto _ : state) property.Set(++value);
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * 100);
});

const Figure instantiate("instantiating a scene of 50 nodes", 50us, [](auto& state) {
    FrameLoop loop;
    World world(loop);
    SceneFolder folder;
    Library library(folder.path);
    const auto scene = library.Load<Node>("rows");
    for (auto _ : state) {
        Node& copy = Instantiate(*scene, world.Root());
        state.PauseTiming();
        copy.Destroy();
        loop.Run(0);
        state.ResumeTiming();
    }
});

const Figure load("reading that scene from its file", 1ms, [](auto& state) {
    FrameLoop loop;
    SceneFolder folder;
    for (auto _ : state) Library(folder.path).Load<Node>("rows");
});

}  // namespace

template struct engine::Registered<Mover>;
