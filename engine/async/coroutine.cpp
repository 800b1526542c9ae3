#include "engine/async/coroutine.h"

#include "engine/async/main_thread.h"
#include "engine/async/threads.h"

namespace engine {

void Owner::EndOwned() {
    RequireMainThread();
    while (owned_.IsLinked()) {
        auto* item = static_cast<Owned*>(owned_.Next());
        item->Unlink();
        item->OwnerEnded();
    }
}

void Coroutine::Test(Waiter& waiter) {
    suspended_ = false;
    const bool isMet = waiter.condition->IsMet();
    if (!Suspend()) return;
    if (std::exchange(woken_, false))
        Resume();
    else if (isMet)
        waiter.Resume();
}

void WaitList::TakeFrom(WaitList& other) {
    if (other.IsEmpty()) return;
    head_.InsertBefore(*other.head_.Next());
    other.head_.Unlink();
}

void WaitList::ResumeAll() {
    WaitList batch;
    batch.TakeFrom(*this);
    while (!batch.IsEmpty()) static_cast<Waiter*>(batch.head_.Next())->Resume();
}

void WaitList::ResumeMet() {
    Link place, end;
    end.InsertBefore(head_);
    place.InsertBefore(*head_.Next());
    while (place.Next() != &end) {
        auto* waiter = static_cast<Waiter*>(place.Next());
        place.InsertBefore(*waiter->Next());
        if (waiter->condition)
            waiter->coroutine->Test(*waiter);
        else
            waiter->Resume();
    }
}

Owner& Program() {
    static Owner* program = new Owner;  // never destroyed: static objects may still end tasks at exit
    return *program;
}

void EndProgram() {
    Program().EndOwned();
    RunPosted();
}

}  // namespace engine
