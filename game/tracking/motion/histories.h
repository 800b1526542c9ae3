// Short memories of values that come frame by frame. Times are in whatever unit the owner passes; every frame the
// owner adds its sample, then moves the current time on, then reads. One thread at a time.
#pragma once
#include <deque>

namespace Lumora {

template <class T>
struct TimedItem {
    T item;
    double frameTime;
};

template <class T>
class History {
public:
    explicit History(double timeWindow) : timeWindow_(timeWindow) {}

    // Ignores what is not newer than the newest item, and says so with false.
    bool Add(T item, double frameTime) {
        if (!items_.empty() && frameTime <= items_.front().frameTime) return false;
        items_.push_front({std::move(item), frameTime});
        return true;
    }
    void UpdateCurrentFrameTime(double frameTime) {
        UpdateCurrentFrameTime(frameTime, [](const T&) {});
    }
    template <class Leaving>
    void UpdateCurrentFrameTime(double frameTime, Leaving leaving) {  // told each item after it has left
        curFrameTime_ = frameTime;
        while (!items_.empty() && items_.back().frameTime < curFrameTime_ - timeWindow_) {
            T item = std::move(items_.back().item);
            items_.pop_back();
            leaving(item);
        }
    }
    void Clear() { items_.clear(); }

    const std::deque<TimedItem<T>>& ItemsFromNewToOld() const { return items_; }
    double TimeSpan() const {
        return items_.empty() ? 0 : std::abs(items_.front().frameTime - items_.back().frameTime);
    }
    double TimeWindow() const { return timeWindow_; }
    double CurrentFrameTime() const { return curFrameTime_; }

private:
    std::deque<TimedItem<T>> items_;  // frame times strictly fall from the front to the back
    double timeWindow_;
    double curFrameTime_ = 0;
};

// With a running sum, so that the average costs the same however long the window is.
class FloatHistory {
public:
    explicit FloatHistory(double timeWindow) : history_(timeWindow) {}
    void Add(float item, double frameTime);
    void UpdateCurrentFrameTime(double frameTime);
    void Clear();
    const std::deque<TimedItem<float>>& ItemsFromNewToOld() const { return history_.ItemsFromNewToOld(); }
    double TimeSpan() const { return history_.TimeSpan(); }
    float Sum() const { return sum_; }
    float Average() const;  // 0 when empty

private:
    History<float> history_;
    float sum_ = 0;
};

// The last numbers, without times.
class AccumulativeNumber {
public:
    explicit AccumulativeNumber(int maxNumCount = 0) : maxNumberCount_(maxNumCount) {}  // 0: no limit
    void Add(double number);
    void Extend(std::span<const double> numbers);
    void Clear() { numbers_.clear(); }
    int Count() const { return int(numbers_.size()); }
    double Average() const;
    double StdDev() const;  // of a sample; 0 for fewer than two numbers

private:
    std::vector<double> numbers_;  // oldest first
    int maxNumberCount_;
};

}  // namespace Lumora
