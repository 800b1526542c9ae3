#include "engine/async/operators.h"

#include <gtest/gtest.h>

#include "engine/base/format.h"

using namespace engine;

namespace {

struct Operators : testing::Test {
    ~Operators() override { EndProgram(); }
    FrameLoop loop;
    Owner reader;
    std::string seen;

    // Writes "value@milliseconds" for every answer, then "end" or the error.
    template <class T>
    void Follow(Stream<T> values) {
        Note(reader, &seen, std::move(values)).Forget();
    }
    template <class T>
    static Task<> Note(const Owner&, std::string* seen, Stream<T> values) {
        auto add = [&](std::string what) {
            *seen += (seen->empty() ? "" : " ") + what + "@" + ToText(int(std::lround(Frames().Time() * 1000)));
        };
        try {
            for (;;) {
                bool more = co_await values.Next();
                if (!more) break;
                add(ToText(values.Current()));
            }
            add("end");
        } catch (const std::exception& e) {
            add(e.what());
        }
    }
    void RunUntil(double time, double step = 0.01) {
        while (!FrameLoop::Reached(loop.Time(), time)) loop.Run(step);
    }
};

float Linear(float x) {
    return x;
}

// Values at given times, then the end.
Stream<int> Timetable(std::vector<std::pair<double, int>> values, double end) {
    for (auto [time, value] : values) {
        co_await AtTime(time);
        co_yield value;
    }
    co_await AtTime(end);
}

}  // namespace

TEST_F(Operators, EaseApproachesEachValueFrameByFrame) {
    Property<float> source(0);
    Follow(Ease(source.Values(), Linear, 0.5f));
    source.Set(10);
    RunUntil(0.75, 0.125);
    EXPECT_EQ(seen, "0@0 0@0 2.5@125 5@250 7.5@375 10@500");
}

TEST_F(Operators, EaseAnswersOnceAFrameAfterANewTarget) {
    Property<float> source(0);
    Follow(Ease(source.Values(), Linear, 0.5f));
    source.Set(8);
    RunUntil(0.25, 0.125);
    seen.clear();
    source.Set(0);
    RunUntil(1, 0.125);
    EXPECT_EQ(seen, "4@250 3@375 2@500 1@625 0@750");
}

TEST_F(Operators, EaseStandsStillWithTheTime) {
    Property<float> source(0);
    Follow(Ease(source.Values(), Linear, 0.5f));
    source.Set(10);
    loop.timeScale = 0;
    for (int i = 0; i < 3; ++i) loop.Run(0.125);
    EXPECT_EQ(seen, "0@0 0@0 0@0 0@0 0@0");
}

TEST_F(Operators, EaseFinishesAfterItsSourceEnded) {
    Follow(Ease(Map(Timetable({{0, 0}, {0.1, 10}}, 0.2), [](int i) { return float(i); }), Linear, 0.2f));
    RunUntil(1, 0.1);
    EXPECT_EQ(seen, "0@100 0@200 5@300 10@400 end@400");
}

TEST_F(Operators, DebounceWaitsForQuiet) {
    Follow(Debounce(Timetable({{0, 1}, {0.05, 2}, {0.09, 3}, {0.3, 4}}, 0.35), 100));
    RunUntil(1);
    EXPECT_EQ(seen, "3@190 4@400 end@400");
}

TEST_F(Operators, DebounceKeepsAnAnswerForABusyConsumer) {
    Property<int> source(1);
    auto values = Debounce(source.Values(), 100);
    auto next = values.Next();
    EXPECT_FALSE(next.Ready());  // asks once; what falls due after that answer is kept
    RunUntil(0.2);
    source.Set(2);
    RunUntil(0.4);
    Follow(std::move(values));
    EXPECT_EQ(seen, "1@400 2@400");
}

TEST_F(Operators, FlatteningFollowsTheNewestHost) {
    Property<int> first(10), second(20);
    Property<Property<int>*> host(&first);
    Follow(SelectManyWithSourcePriority(host.Values(), [](Property<int>* p) { return p->Values(); }));
    first.Set(11);
    host.Set(&second);
    first.Set(12);
    second.Set(21);
    EXPECT_EQ(seen, "10@0 11@0 20@0 21@0");
}

TEST_F(Operators, FlatteningEndsWithBothAndPassesErrorsOn) {
    auto inner = [](int i) {
        if (i == 3) throw std::runtime_error("no stream");
        return Timetable({{0.1 * i, i}}, 0.5);
    };
    Follow(SelectManyWithSourcePriority(Timetable({{0, 1}, {0.15, 2}}, 0.3), inner));
    RunUntil(1);
    EXPECT_EQ(seen, "1@100 2@200 end@500");
    seen.clear();
    Follow(SelectManyWithSourcePriority(Timetable({{1.1, 3}}, 2), inner));
    RunUntil(1.2);
    EXPECT_EQ(seen, "no stream@1100");
}

TEST_F(Operators, BindingEndsWithItsToken) {
    Property<int> source(1), copy(0);
    CancelSource stop;
    copy.Bind(source.Values(), stop.GetTask());
    source.Set(2);
    EXPECT_EQ(copy.Get(), 2);
    stop.Set();
    source.Set(3);
    EXPECT_EQ(copy.Get(), 2);
}
