// The two doors between the main thread and the others.
#pragma once
#include <memory>
#include <utility>

namespace engine {

// A callable that is run once; it may hold what cannot be copied.
class Job {
public:
    Job() = default;
    template <class F>
    Job(F function) : body_(new Body<F>(std::move(function))) {}
    void operator()() { body_->Run(); }

private:
    struct Base {
        virtual ~Base() = default;
        virtual void Run() = 0;
    };
    template <class F>
    struct Body final : Base {
        explicit Body(F&& f) : function(std::move(f)) {}
        void Run() override { function(); }
        F function;
    };
    std::unique_ptr<Base> body_;
};

bool IsMainThread();
void PostToMain(Job job);  // any thread; runs at the start of the next frame's update
void PostToPool(Job job);  // any thread
void RunPosted();          // called by the frame loop
// Called when the frame loop ends: waits for the jobs that run, and drops all others. What they hold must not live on
// until the libraries it came from are gone.
void EndJobs();

}  // namespace engine
