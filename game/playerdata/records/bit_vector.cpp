/*
 * Holds a set of small numbers as text, where each character of a 64-letter alphabet carries six
 * members, the lowest bit being the smallest. Members 1 and 3 make 2 + 8 = 10, which is "K";
 * member 7 alone is bit 1 of the second character, "AC". Set, Clear and loading change the text
 * and then call PostUpdate, which passes it on to a property that exists only once a stream was
 * asked for. The streams decode that text anew at each change.
 */
#include "game/playerdata/records/bit_vector.h"

#include <algorithm>
#include <array>
#include <bit>
#include <stdexcept>

#include "engine/async/operators.h"
#include "engine/base/format.h"

namespace Durazi {

static constexpr std::string_view num2Char = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
static constexpr auto char2Num = [] {
    std::array<uint8_t, 256> values{};  // a character from elsewhere counts as empty
    for (size_t i = 0; i < num2Char.size(); ++i) values[uint8_t(num2Char[i])] = uint8_t(i);
    return values;
}();

static unsigned ValueAt(const std::string& bits, size_t at) {
    // Characters past the end count as empty, so sets with texts of different lengths can be
    // combined without padding.
    return at < bits.size() ? char2Num[uint8_t(bits[at])] : 0;
}

BitVector::BitVector(std::string encodedBits) : bits_(std::move(encodedBits)) {}

void BitVector::Loaded() {
    // Foreign characters become "A", the empty one. Membership stays the same, but the text now
    // uses only the alphabet, which matters because equality compares texts.
    for (char& c : bits_) c = num2Char[char2Num[uint8_t(c)]];
    PostUpdate();
}

bool BitVector::Contains(int index) const {
    return index >= 0 && (ValueAt(bits_, size_t(index / bitsPerChar)) >> index % bitsPerChar & 1);
}

void BitVector::Set(int index, bool value) {
    // The limit also bounds how far the resize below can grow the text: to 174763 characters at
    // most.
    if (index < 0 || index >= mostBits) throw std::out_of_range(engine::Format("index {0}", index));
    // The flip below relies on this: it is right only when the bit really has to change. Removing
    // an absent member thus neither lengthens the text nor tells anyone.
    if (Contains(index) == value) return;
    size_t at = size_t(index / bitsPerChar);
    if (at >= bits_.size()) bits_.resize(at + 1, num2Char[0]);
    bits_[at] = num2Char[ValueAt(bits_, at) ^ 1u << index % bitsPerChar];
    PostUpdate();
}

void BitVector::Clear() {
    bits_.clear();
    PostUpdate();
}

int BitVector::Count() const {
    int count = 0;
    for (size_t at = 0; at < bits_.size(); ++at) count += std::popcount(ValueAt(bits_, at));
    return count;
}

std::vector<int> BitVector::GetValues() const {
    std::vector<int> values;
    for (int i = 0; i < int(bits_.size()) * bitsPerChar; ++i)
        if (Contains(i)) values.push_back(i);
    return values;
}

std::string BitVector::ToBitsString() const {
    std::string text;
    // Writes the smallest member first, then cuts the zeros at the end: "K" gives "010100" and
    // then "0101". One digit stays for a text of empty characters, while an empty text stays
    // empty.
    for (int i = 0; i < int(bits_.size()) * bitsPerChar; ++i) text += Contains(i) ? '1' : '0';
    while (text.size() > 1 && text.back() == '0') text.pop_back();
    return text;
}

BitVector BitVector::Union(const BitVector& other) const {
    // Starts from the longer text, so the part beyond the shorter one is kept as it is.
    BitVector all(bits_.size() >= other.bits_.size() ? bits_ : other.bits_);
    for (size_t at = 0; at < std::min(bits_.size(), other.bits_.size()); ++at)
        all.bits_[at] = num2Char[ValueAt(bits_, at) | ValueAt(other.bits_, at)];
    return all;
}

BitVector BitVector::Except(const BitVector& other) const {
    BitVector rest(bits_);
    // The inverted value has high bits set, but the AND with a value below 64 removes them, so the
    // index stays within the alphabet.
    for (size_t at = 0; at < bits_.size(); ++at)
        rest.bits_[at] = num2Char[ValueAt(bits_, at) & ~ValueAt(other.bits_, at)];
    while (!rest.bits_.empty() && rest.bits_.back() == num2Char[0]) rest.bits_.pop_back();
    return rest;
}

engine::Property<std::string>& BitVector::Published() const {
    // Created with the current text, so a first stream starts from the present state; before that,
    // changes cost nothing extra.
    if (!published_) published_ = std::make_unique<engine::Property<std::string>>(bits_);
    return *published_;
}
void BitVector::PostUpdate() {
    if (published_) published_->Set(bits_);
}
engine::Stream<BitVector> BitVector::GetEnumerable() const {
    return engine::Map(Published().Values(), [](const std::string& bits) { return BitVector(bits); });
}
engine::Stream<bool> BitVector::GetEnumerable(int index) const {
    auto contains = [index](const std::string& bits) { return BitVector(bits).Contains(index); };
    // Without Distinct, a change to any other member would repeat the same answer.
    return engine::Distinct(engine::Map(Published().Values(), contains));
}
engine::Stream<int> BitVector::GetCountAsEnumerable() const {
    return engine::Distinct(
        engine::Map(Published().Values(), [](const std::string& bits) { return BitVector(bits).Count(); }));
}

}  // namespace Durazi
