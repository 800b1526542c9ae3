// Random picks, shuffles and batches of any list.
#pragma once
#include <algorithm>
#include <iterator>
#include <ranges>
#include <span>
#include <stdexcept>
#include <string_view>
#include <vector>

#include "engine/base/random.h"

namespace Durazi {

// These draw from the one generator of the process.
namespace RandomUtils {
inline float RandFloat() {  // 0 <= x < 1
    return std::min(float(engine::Chance().Unit()), 0x1.fffffep-1f);
}
inline float RandFloat(float a, float b) {
    return a + (b - a) * RandFloat();
}
int RandInt(int a, int b);  // a <= x < b; a when both are equal; throws when a > b
template <std::ranges::input_range List>
auto RandElement(List&& list) {  // throws when the list is empty
    std::vector<std::ranges::range_value_t<List>> all(std::ranges::begin(list), std::ranges::end(list));
    return all.at(size_t(RandInt(0, int(all.size()))));
}
int32_t ComputeHash(std::string_view text);  // the same on every machine, and for ever
}  // namespace RandomUtils

namespace ListExtension {
template <std::ranges::random_access_range List>
std::ranges::range_value_t<List> RandomlyPickOne(const List& list, engine::Random& random = engine::Chance()) {
    if (std::ranges::empty(list)) return {};
    return std::ranges::begin(list)[random.Between(0, int(std::ranges::size(list)))];
}
template <std::ranges::random_access_range List>
void Shuffle(List& list) {
    int count = int(std::ranges::size(list));
    for (int i = 0; i < count; ++i) {
        using std::swap;
        swap(list[i], list[engine::Chance().Between(i, count)]);
    }
}
}  // namespace ListExtension
namespace ArrayExtension = ListExtension;

namespace EnumerableUtils {

// The source in groups of `batchSize`, read only as far as one asks:
//     for (std::span<const Id> group : EnumerableUtils::Batch(ids, 25)) ...
// A group is overwritten by the next one.
template <std::ranges::view Source>
class Batches {
    using Item = std::ranges::range_value_t<Source>;

public:
    Batches(Source source, int batchSize) : source_(std::move(source)), batchSize_(size_t(batchSize)) {
        if (batchSize < 1) throw std::invalid_argument("a batch needs at least one item");
    }

    class Pass {
    public:
        using value_type = std::span<const Item>;
        using difference_type = std::ptrdiff_t;
        explicit Pass(Batches& all) : at_(std::ranges::begin(all.source_)), end_(std::ranges::end(all.source_)) {
            bucket_.reserve(batchSize_ = all.batchSize_);
            ++*this;
        }
        value_type operator*() const { return bucket_; }
        Pass& operator++() {
            bucket_.clear();
            for (; bucket_.size() < batchSize_ && at_ != end_; ++at_) bucket_.push_back(*at_);
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return bucket_.empty(); }

    private:
        std::ranges::iterator_t<Source> at_;
        std::ranges::sentinel_t<Source> end_;
        size_t batchSize_;
        std::vector<Item> bucket_;
    };
    Pass begin() { return Pass(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    Source source_;
    size_t batchSize_;
};

template <std::ranges::viewable_range Source>
auto Batch(Source&& source, int batchSize) {
    return Batches<std::views::all_t<Source>>(std::views::all(std::forward<Source>(source)), batchSize);
}

}  // namespace EnumerableUtils
}  // namespace Durazi
