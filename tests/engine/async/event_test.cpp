#include "engine/async/event.h"

#include <gtest/gtest.h>

#include "engine/async/operators.h"
#include "engine/base/log.h"

using namespace engine;

TEST(Event, TellsHandlersInOrderWhateverTheyDo) {
    Event<int> event;
    std::string trace;
    Owner owner, other;
    auto mortal = std::make_unique<Owner>();
    LogCapture log;
    event.Add(owner, [&](int n) {
        trace += "a" + std::to_string(n);
        event.Remove(other);
        mortal.reset();
        event.Add(owner, [&](int) { trace += "new"; });  // from the next time on
    });
    event.Add(other, [&](int) { trace += "REMOVED"; });
    event.Add(*mortal, [&](int) { trace += "DEAD"; });
    event.Add(owner, [](int) { throw std::runtime_error("bad handler"); });
    event.Add(owner, [&](int) { trace += "z"; });
    event.Raise(1);
    EXPECT_EQ(trace, "a1z");
    EXPECT_EQ(log.Texts(), std::vector<std::string>{"bad handler"});
    event.Raise(2);
    EXPECT_EQ(trace, "a1za2znew");
    event.Clear();
    EXPECT_TRUE(event.IsEmpty());
}

TEST(Event, KeepsItsOrderWhenManyLeave) {
    Event<> event;
    std::string trace;
    std::vector<std::unique_ptr<Owner>> owners;
    auto add = [&](int number) {
        owners.push_back(std::make_unique<Owner>());
        event.Add(*owners.back(), [&, number] { trace += std::to_string(number) + " "; });
    };
    for (int i = 0; i < 100; ++i) add(i);
    for (size_t i = 0; i < 100; ++i)
        if (i % 30 != 7) owners[i].reset();
    add(100);
    event.Raise();
    EXPECT_EQ(trace, "7 37 67 97 100 ");
    owners.clear();
    EXPECT_TRUE(event.IsEmpty());
}

TEST(Property, ReadersGetTheNewestValueNeverAnOldOne) {
    FrameLoop frames;
    Owner owner;
    auto level = std::make_unique<Property<int>>(1);
    std::string values, changes;
    auto reader = ForEach(owner, level->Values(), [&](int value) {
        values += std::to_string(value) + " ";
        if (value == 5) level->Set(6);  // told after this call, without recursion
    });
    struct Slow {
        static Task<> Read(const Owner&, Stream<int> stream, std::string* seen) {
            for (;;) {
                bool more = co_await stream.Next();
                if (!more) co_return;
                *seen += std::to_string(stream.Current()) + " ";
                co_await NextFrame();
            }
        }
    };
    auto slow = Slow::Read(owner, level->Changes(), &changes);
    for (int value : {2, 2, 3}) level->Set(value);
    frames.Run(0.01);
    level->Set(5);
    frames.Run(0.01);
    EXPECT_EQ(values, "1 2 2 3 5 6 ");
    EXPECT_EQ(changes, "2 3 6 ");
    level.reset();
    frames.Run(0.01);
    frames.Run(0.01);
    EXPECT_TRUE(reader.IsDone() && slow.IsDone());
}
