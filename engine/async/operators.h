// Streams made from streams.
#pragma once
#include <algorithm>
#include <tuple>
#include <type_traits>

#include "engine/async/combine.h"
#include "engine/async/frame_loop.h"
#include "engine/async/stream.h"

namespace engine {

template <class T, class F, class R = std::decay_t<std::invoke_result_t<F, const T&>>>
Stream<R> Map(Stream<T> source, F function) {
    for (;;) {
        bool more = co_await source.Next();
        if (!more) co_return;
        co_yield function(source.Current());
    }
}

template <class T, class F>
Stream<T> Where(Stream<T> source, F test) {
    for (;;) {
        bool more = co_await source.Next();
        if (!more) co_return;
        if (test(source.Current())) co_yield source.Current();
    }
}

template <class T>
Stream<T> WhereNonNull(Stream<T> source) {
    return Where(std::move(source), [](const T& value) { return value != nullptr; });
}

template <class T>
Stream<T> Distinct(Stream<T> source) {
    std::optional<T> last;
    return Where(std::move(source), [last](const T& value) mutable {
        if (last == value) return false;
        last = value;
        return true;
    });
}

// Takes all that has arrived and keeps the last.
template <class T, class Value>
bool TakeNewest(Stream<T>& source, Value& value) {
    bool taken = false;
    while (source.Take()) {
        value = source.Current();
        taken = true;
    }
    return taken;
}

// The newest value of each source, once every source has one, and again when any of them has a new one.
template <class... T>
Stream<std::tuple<T...>> Latest(Stream<T>... sources) {
    std::tuple<std::optional<T>...> newest;
    while (!(sources.Ended() && ...)) {
        co_await FirstOf(sources.Arrival()...);
        bool changed = std::apply([&](auto&... value) { return (TakeNewest(sources, value) | ...); }, newest);
        bool complete = std::apply([](auto&... value) { return (value.has_value() && ...); }, newest);
        if (changed && complete)
            co_yield std::apply([](auto&... value) { return std::tuple<T...>(*value...); }, newest);
    }
}

namespace detail {

template <class Host, class F, class Inner = std::invoke_result_t<F, const Host&>>
Inner FollowNewest(Stream<Host> hosts, F extract) {
    std::optional<Host> host;
    std::optional<Inner> inner;
    std::optional<std::decay_t<decltype(inner->Current())>> value;
    for (;;) {
        if (inner)
            co_await FirstOf(hosts.Arrival(), inner->Arrival());
        else
            co_await hosts.Arrival();
        if (TakeNewest(hosts, host)) inner = extract(*host);
        if (inner && TakeNewest(*inner, value)) co_yield *value;
        if (hosts.Ended() && (!inner || inner->Ended())) co_return;
    }
}

template <class T>
Stream<T> AfterQuiet(Stream<T> source, double seconds) {
    std::optional<T> newest, scheduled;
    double due = 0;
    for (;;) {
        if (scheduled)
            co_await FirstOf(source.Arrival(), AtTime(due));
        else
            co_await source.Arrival();
        if (TakeNewest(source, newest) && !source.Ended()) {  // what comes together with the end is dropped
            scheduled = newest;
            due = Frames().Time() + seconds;
        } else if (scheduled && FrameLoop::Reached(Frames().Time(), due)) {
            co_yield *std::exchange(scheduled, std::nullopt);
        }
        if (source.Ended() && !scheduled) co_return;
    }
}

template <class T>
struct Mail {
    std::optional<T> newest;
    std::exception_ptr error;
    bool ended = false;
    WaitList arrived;
};
template <class T>
Task<> Collect(const Owner&, std::shared_ptr<Mail<T>> mail, Stream<T> source) {
    try {
        for (;;) {
            bool more = co_await source.Next();
            if (!more) break;
            mail->newest = source.Current();
            mail->arrived.ResumeAll();
        }
    } catch (...) {
        mail->error = std::current_exception();
    }
    mail->ended = true;
    mail->arrived.ResumeAll();
}

}  // namespace detail

// Reads the source all the time and keeps the newest value for a consumer that is busy.
template <class T>
Stream<T> ReadAhead(Stream<T> source) {
    auto mail = std::make_shared<detail::Mail<T>>();
    Owner reader;  // ends with this stream
    detail::Collect(reader, mail, std::move(source)).Forget();
    for (;;) {
        while (!mail->newest && !mail->ended) co_await ListWait{&mail->arrived};
        if (mail->newest)
            co_yield *std::exchange(mail->newest, std::nullopt);
        else if (mail->error)
            std::rethrow_exception(mail->error);
        else
            co_return;
    }
}

// The values of the stream that was made from the newest host value.
template <class Host, class F, class Inner = std::invoke_result_t<F, const Host&>>
Inner SelectManyWithSourcePriority(Stream<Host> hostSource, F extractionFunc) {
    return ReadAhead(detail::FollowNewest(std::move(hostSource), std::move(extractionFunc)));
}

// The newest value, after the source has been quiet for the given scaled time.
template <class T>
Stream<T> Debounce(Stream<T> source, int dueTimeInMs) {
    return ReadAhead(detail::AfterQuiet(std::move(source), dueTimeInMs / 1000.0));
}

// The first value passes at once. Each later one is approached from the value last answered along the curve, one
// answer a frame: blend(from, to, curve(0 to 1)).
template <class T, class Curve, class Blend>
Stream<T> Ease(Stream<T> source, Curve curve, float duration, Blend blend) {
    T current{}, target{};
    co_await source.Arrival();
    TakeNewest(source, target);
    if (source.Ended()) co_return;
    co_yield current = target;

    for (;;) {
        co_await source.Arrival();
        bool isNew = TakeNewest(source, target);
        if (source.Ended()) co_return;
        if (!isNew) continue;
        T from = current;
        double start = Frames().Time();
        auto retarget = [&] {
            if (!TakeNewest(source, target)) return;
            from = current;
            start = Frames().Time();
        };
        co_yield current;
        for (bool finished = false; !finished;) {
            retarget();
            co_await FirstOf(source.Arrival(), NextFrame());
            retarget();
            double now = Frames().Time();
            finished = FrameLoop::Reached(now, start + duration);
            current = blend(from, target, curve(finished ? 1.0f : float((now - start) / duration)));
            co_yield current;
        }
        if (source.Ended()) co_return;
    }
}
template <class Curve>
Stream<float> Ease(Stream<float> source, Curve curve, float duration) {
    return Ease(std::move(source), std::move(curve), duration,
                [](float from, float to, float part) { return from + (to - from) * std::clamp(part, 0.f, 1.f); });
}

// Calls the function once a frame with a number that rises from 0 to 1 in the given time.
template <class F>
Task<> Over(const Owner&, double seconds, F step) {
    for (double begin = Frames().Time();; co_await NextFrame()) {
        double part = seconds > 0 ? std::min(1.0, (Frames().Time() - begin) / seconds) : 1;
        step(float(part));
        if (part >= 1) co_return;
    }
}

}  // namespace engine
