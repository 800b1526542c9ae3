/*
 * Checks executors that run work on a thread of their own or on the caller's. Latches hold the
 * first job inside the worker, so the state of the queue behind it is known while the test fills
 * it, overflows it or disposes of it.
 */
#include "game/tracking/inference_executor.h"

#include <gtest/gtest.h>

#include <atomic>
#include <latch>

#include "engine/async/frame_loop.h"
#include "engine/async/operators.h"

using namespace Lumora;

TEST(InferenceExecutor, RunsInOrderOnOneThreadAndSaysWhenItIsFull) {
    engine::FrameLoop loop;
    DedicatedThreadExecutor executor(1);
    std::latch started(1), go(1);
    std::vector<int> order;
    auto first = executor.Execute([&] { started.count_down(), go.wait(), order.push_back(1); });
    started.wait();
    // The running job has left the queue, so its single place is free again.
    EXPECT_FALSE(executor.WillBlock());
    EXPECT_TRUE(executor.ExecuteNonBlock([&] { order.push_back(2); }));
    EXPECT_TRUE(executor.WillBlock());
    EXPECT_FALSE(executor.ExecuteNonBlock([&] { order.push_back(9); }));
    go.count_down();
    // Waits for its own job, the last in line, so `order` can then be read without a lock.
    executor.ExecuteSync([&] { order.push_back(3); });
    EXPECT_EQ(order, (std::vector{1, 2, 3}));
    loop.Run(0.01);  // the main thread learns of it
    EXPECT_EQ(first.Status(), engine::Outcome::Done);
}

TEST(InferenceExecutor, AnErrorReachesOnlyWhoSubmittedTheWork) {
    engine::FrameLoop loop;
    DedicatedThreadExecutor executor(2);
    EXPECT_THROW(executor.ExecuteSync([] { throw std::runtime_error("no model"); }), std::runtime_error);
    int done = 0;
    // The worker has survived the exception of the job before.
    executor.ExecuteSync([&] { done = 1; });
    EXPECT_EQ(done, 1);
    EXPECT_THROW(CurrentThreadExecutor().Execute([] { throw std::runtime_error("no model"); }).Forget(),
                 std::runtime_error);
}

TEST(InferenceExecutor, DisposalEndsWhatWaits) {
    engine::FrameLoop loop;
    DedicatedThreadExecutor executor(2);
    std::latch started(1), go(1);
    executor.Execute([&] { started.count_down(), go.wait(); }).Forget();
    started.wait();
    // Takes one of the two places; once the synchronous job holds the other, WillBlock turns true
    // and the disposal can begin.
    auto waiting = executor.Execute([] { FAIL(); });
    bool cancelled = false;
    std::thread synchronous([&] {
        try {
            executor.ExecuteSync([] { FAIL(); });
        } catch (const engine::Cancelled&) {
            cancelled = true;
        }
    });
    while (!executor.WillBlock()) std::this_thread::yield();
    // On a thread of its own: were it to wait here for the running job, `go` would never be
    // released.
    std::thread disposal([&] { executor.Dispose(); });
    // The join also makes the plain bool safe to read.
    synchronous.join();
    EXPECT_TRUE(cancelled);
    EXPECT_EQ(waiting.Status(), engine::Outcome::Cancelled);
    go.count_down();
    disposal.join();
    EXPECT_THROW(executor.Execute([] {}).Forget(), std::logic_error);
}
