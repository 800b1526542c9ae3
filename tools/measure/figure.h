// A figure that the project watches: what something costs, beside the most it may cost.
// Each subsystem has a source file of its own here, with one Figure for each line of ./measure.
#pragma once
#include <benchmark/benchmark.h>

#include <chrono>
#include <ctime>

struct Figure {
    // `run` does the thing in its `for (auto _ : state)`. If it does so several times in each round, it says how often
    // in all with state.SetItemsProcessed(); the figure is the cost of one. A time that it measures by itself it leaves
    // in state.counters["seconds"].
    Figure(const char* what, std::chrono::nanoseconds budget, void (*run)(benchmark::State&));
};

// What this thread has worked so far: other programs don't count.
inline double ProcessorSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
