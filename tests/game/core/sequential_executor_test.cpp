#include "game/core/sequential_executor.h"

#include <gtest/gtest.h>

#include "engine/async/frame_loop.h"

using namespace engine;
using Halix::Util::SequentialExecutor;

struct Executor : testing::Test {
    ~Executor() override { EndProgram(); }
    FrameLoop loop;
    SequentialExecutor executor;
    std::string trace;

    auto Job(char name, Task<> until) {
        return executor.Execute([this, name, until] {
            trace += name;
            return until;
        });
    }
};

TEST_F(Executor, GrantsInOrderAndReleasesBeforeTheResult) {
    TaskSource<> a, b, c;
    auto first = Job('A', a.GetTask()), second = Job('B', b.GetTask()), third = Job('C', c.GetTask());
    EXPECT_EQ(trace, "A");
    c.Set();
    EXPECT_EQ(trace, "A");
    a.Fail(std::make_exception_ptr(std::runtime_error("lost")));
    EXPECT_EQ(trace, "AB");
    EXPECT_THROW(first.Result(), std::runtime_error);
    b.Set();
    EXPECT_EQ(trace, "ABC");
    EXPECT_TRUE(third.IsDone());
    EXPECT_EQ(executor.Execute([](int x, std::string y) { return y + std::to_string(x); }, 4, "x").Result(), "x4");
}

TEST_F(Executor, DisposingCancelsWhoeverWaits) {
    TaskSource<> end;
    auto running = executor.Execute([](Task<> until) { return until; }, end.GetTask());
    auto waiting = Job('B', end.GetTask());
    executor.Dispose();
    EXPECT_EQ(waiting.Status(), Outcome::Cancelled);
    EXPECT_EQ(Job('C', end.GetTask()).Status(), Outcome::Cancelled);
    EXPECT_EQ(running.Status(), Outcome::Pending);
    end.Set();
    EXPECT_EQ(running.Status(), Outcome::Done);
    EXPECT_EQ(trace, "");
}

TEST_F(Executor, AReleaseCountsOnce) {
    auto lock = executor.Acquire().Result();
    auto second = executor.Acquire(), third = executor.Acquire();
    lock.Dispose();
    lock.Dispose();
    EXPECT_TRUE(second.IsDone());
    EXPECT_FALSE(third.IsDone());
}

TEST_F(Executor, AWaiterThatDiedIsPassedOver) {
    auto lock = executor.Acquire().Result();
    {
        auto nobody = executor.Acquire();
    }
    auto last = executor.Acquire();
    lock.Dispose();
    EXPECT_TRUE(last.IsDone());
}

TEST_F(Executor, ManyWaitersNeedNoStack) {
    std::optional lock(executor.Acquire().Result());
    int count = 0;
    for (int i = 0; i < 200'000; ++i) executor.Execute([&] { ++count; }).Forget();
    lock.reset();
    EXPECT_EQ(count, 200'000);
}
