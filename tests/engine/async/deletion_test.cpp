// Objects with waiting coroutines die at random moments, also from inside those coroutines. What goes wrong here, the
// sanitizers see. Start with --gtest_random_seed=N to repeat a run.
#include <gtest/gtest.h>

#include "engine/async/operators.h"
#include "engine/async/pool.h"
#include "engine/base/random.h"

using namespace engine;

namespace {

struct Creature;

struct Zoo {
    explicit Zoo(uint64_t seed) : chance(seed) {}
    int Pick(int end) { return chance.Between(0, end); }
    void Kill(int index);
    void Create(int index);

    Random chance;
    std::array<std::unique_ptr<Creature>, 20> creatures;
    Property<int> weather{0};
    Event<int> noise;
    std::vector<Task<int>> tasks;
    int deaths = 0;
};

struct Creature : Owner {
    explicit Creature(Zoo& zoo) : zoo(zoo) {}
    ~Creature() override { EndOwned(); }  // while the members are there
    void Start();
    Task<int> Wander(int depth);
    Task<> WaitSomehow(int depth);

    Zoo& zoo;
    std::string name = "a name that needs the heap, really";
    Property<std::string> mood{"a mood that needs the heap as well"};
    std::shared_ptr<int> life = std::make_shared<int>(0);
    TaskSource<int> answer;
    CancelSource stop;
};

void Zoo::Kill(int index) {
    if (std::exchange(creatures[size_t(index)], nullptr)) ++deaths;
}
void Zoo::Create(int index) {
    auto& place = creatures[size_t(index)];
    if (place) return;
    place = std::make_unique<Creature>(*this);
    place->Start();
}

void Creature::Start() {
    std::weak_ptr<int> alive = life;
    for (int i = 0; i < 3 && !alive.expired(); ++i) zoo.tasks.push_back(Wander(0));
    if (alive.expired()) return;
    if (zoo.tasks.size() > 50) zoo.tasks.erase(zoo.tasks.begin(), zoo.tasks.begin() + 20);
    auto tens = Distinct(Map(zoo.weather.Values(), [](int value) { return value / 10; }));
    ForEach(*this, std::move(tens), [this](int value) {
        name[5] = char('0' + value);
        if (value == 3) zoo.Kill(zoo.Pick(20));
    }).Forget();
    if (alive.expired()) return;
    zoo.noise.Add(*this, [this](int n) {
        name[7] = char('0' + n % 10);
        if (zoo.Pick(20) == 0) zoo.Kill(zoo.Pick(20));
    });
}

Task<int> Creature::Wander(int depth) {
    std::weak_ptr<int> alive = life;
    std::string local = "a local object with memory of its own";
    for (int i = 0; i < 50; ++i) {
        name[3] = char('a' + i % 20);
        switch (zoo.Pick(8)) {
            case 0:
                zoo.Kill(zoo.Pick(20));
                break;
            case 1:
                zoo.Create(zoo.Pick(20));
                break;
            case 2:
                mood.Set(name);
                break;
            case 3:
                zoo.weather.Set(zoo.Pick(100));
                break;
            case 4:
                zoo.noise.Raise(i);
                break;
            case 5:
                if (auto& other = zoo.creatures[size_t(zoo.Pick(20))]; other && other.get() != this)
                    other->answer.Set(i);
                break;
            default:
                co_await WaitSomehow(depth);
        }
        if (!alive.expired()) continue;
        co_await NextFrame();  // killed from inside a call that it made itself
        ADD_FAILURE() << "ran after its owner's death";
    }
    co_return 1;
}

Task<> Creature::WaitSomehow(int depth) {
    switch (zoo.Pick(8)) {
        case 0:
            co_await NextFrame();
            break;
        case 1:
            co_await Seconds(zoo.Pick(10) * .01);
            break;
        case 2:
            if (!zoo.tasks.empty()) {
                auto task = zoo.tasks[size_t(zoo.Pick(int(zoo.tasks.size())))];
                try {
                    (void)co_await task;
                } catch (const Cancelled&) {
                    name[4] = 'x';
                }
            }
            break;
        case 3:
            if (depth < 4) (void)co_await Wander(depth + 1);
            break;
        case 4: {
            auto moods = mood.Values();
            bool more = co_await Cancellable(moods.Next(), stop.GetTask());
            if (more) name[6] = moods.Current()[0];
            break;
        }
        case 5:
            (void)co_await FirstOf(answer.GetTask(), Seconds(.03), zoo.weather.Changes().Next());
            break;
        case 6:
            (void)co_await OnPool([] { return 1; });
            break;
        case 7:
            co_await Until([zoo = &zoo] {
                if (zoo->Pick(3) == 0) zoo->Kill(zoo->Pick(20));
                return zoo->Pick(2) == 0;
            });
            break;
    }
}

}  // namespace

TEST(Coroutines, SurviveTheRandomDeathOfTheirOwners) {
    uint64_t seed = uint64_t(testing::UnitTest::GetInstance()->random_seed());
    if (!seed) seed = Random(uint64_t(std::time(nullptr))).Next() % 100'000;
    SCOPED_TRACE("--gtest_random_seed=" + std::to_string(seed));
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
    constexpr int enough = 100'000;
#else
    constexpr int enough = 10'000;
#endif
    int deaths = 0;
    while (deaths < enough && !HasFailure()) {
        FrameLoop frames;
        Zoo zoo(seed++);
        for (int i = 0; i < 20; ++i) zoo.Create(i);
        for (int i = 0; i < 300; ++i) {
            frames.Run(.01);
            zoo.Create(zoo.Pick(20));
        }
        deaths += zoo.deaths;
        for (int i = 0; i < 20; ++i) zoo.Kill(i);
    }
}
