// Work for another thread: a plain function with its own data. The coroutine itself stays on the main thread.
#pragma once
#include <type_traits>

#include "engine/async/task.h"
#include "engine/async/threads.h"

namespace engine {

template <class F, class R = std::invoke_result_t<F&>>
Task<R> OnPool(F work) {
    TaskSource<R> source;
    Task<R> task = source.GetTask();
    PostToPool([source = std::move(source), work = std::move(work)]() mutable {
        try {
            if constexpr (std::is_void_v<R>) {
                work();
                source.Set();
            } else {
                source.Set(work());
            }
        } catch (...) {
            source.Fail(std::current_exception());
        }
        PostToMain([work = std::move(work)] { (void)work; });  // what the function holds is destroyed where it was made
    });
    return task;
}

}  // namespace engine
