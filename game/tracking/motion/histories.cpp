/*
 * Keeps a running sum in step with the items that History takes in and lets go. AccumulativeNumber
 * limits by count instead of time and computes its statistics afresh from the stored numbers.
 */
#include "game/tracking/motion/histories.h"

#include "game/tracking/numeric.h"

namespace Lumora {

void FloatHistory::Add(float item, double frameTime) {
    // A refused item must not be summed, as it would never be taken away again.
    if (history_.Add(item, frameTime)) sum_ += item;
}

void FloatHistory::UpdateCurrentFrameTime(double frameTime) {
    bool spoilt = false;
    history_.UpdateCurrentFrameTime(frameTime, [&](float leaving) {
        sum_ -= leaving;
        spoilt |= !std::isfinite(leaving);
    });
    if (!spoilt) return;
    sum_ = 0;  // taking a NaN or an infinity away would leave a NaN for ever
    // Stays NaN or infinite while another such item is in the window; when that one leaves, the
    // sum is rebuilt again.
    for (auto& [item, time] : ItemsFromNewToOld()) sum_ += item;
}

void FloatHistory::Clear() {
    history_.Clear();
    sum_ = 0;
}

float FloatHistory::Average() const {
    return ItemsFromNewToOld().empty() ? 0 : sum_ / float(ItemsFromNewToOld().size());
}

void AccumulativeNumber::Add(double number) {
    numbers_.push_back(number);
    // One removal is enough, since numbers come in only through Add.
    if (maxNumberCount_ >= 1 && Count() > maxNumberCount_) numbers_.erase(numbers_.begin());
}

void AccumulativeNumber::Extend(std::span<const double> numbers) {
    for (double number : numbers) Add(number);
}

double AccumulativeNumber::Average() const {
    return BasicUtils::Average(numbers_);
}

double AccumulativeNumber::StdDev() const {
    return std::sqrt(BasicUtils::Variance(numbers_));
}

}  // namespace Lumora
