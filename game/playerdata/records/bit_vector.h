// A set of small numbers that is stored as text, six of them in a character: badges, redeemed rewards, days.
#pragma once
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/async/stream.h"
#include "engine/objects/fields.h"

namespace Durazi {

class BitVector {
public:
    static constexpr int bitsPerChar = 6;
    static constexpr int mostBits = 1 << 20;  // a larger number is an error, not a member

    BitVector() = default;
    BitVector(const BitVector& other) : bits_(other.bits_) {}  // a copy of the members, watched by nobody yet
    BitVector& operator=(const BitVector& other) {             // tells those who watch this one
        bits_ = other.bits_;
        PostUpdate();
        return *this;
    }
    explicit BitVector(std::string encodedBits);

    bool Contains(int index) const;
    void Set(int index, bool value);  // tells the streams when it changes something
    void Add(int index) { Set(index, true); }
    void Clear();
    template <class E>
        requires std::is_enum_v<E>
    bool Contains(E value) const {
        return Contains(int(value));
    }
    template <class E>
        requires std::is_enum_v<E>
    void Add(E value) {
        Add(int(value));
    }

    int Count() const;
    std::vector<int> GetValues() const;  // ascending
    std::string ToBitsString() const;    // "0101" for 1 and 3
    const std::string& EncodedBits() const { return bits_; }
    bool operator==(const BitVector& other) const { return bits_ == other.bits_; }  // the texts: equal sets may differ

    BitVector Union(const BitVector& other) const;                          // nothing is trimmed
    BitVector Except(const BitVector& other) const;                         // never ends in an empty character
    void UnionWith(const BitVector& other) { bits_ = Union(other).bits_; }  // these two tell nobody: see PostUpdate
    void ExceptWith(const BitVector& other) { bits_ = Except(other).bits_; }
    BitVector operator|(const BitVector& other) const { return Union(other); }
    BitVector operator+(const BitVector& other) const { return Union(other); }
    BitVector operator-(const BitVector& other) const { return Except(other); }

    // The current value first. The last two tell only what is new.
    engine::Stream<BitVector> GetEnumerable() const;
    engine::Stream<bool> GetEnumerable(int index) const;
    engine::Stream<int> GetCountAsEnumerable() const;
    void PostUpdate();

    void Fields(engine::FieldList& f) { f("eb", bits_); }
    void Loaded();

private:
    engine::Property<std::string>& Published() const;

    std::string bits_;
    mutable std::unique_ptr<engine::Property<std::string>> published_;  // made for the first stream
};

}  // namespace Durazi
