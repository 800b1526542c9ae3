// A table with a value for every value of an enumeration, for data files: `palette: { Easy: blue  Hard: red }`.
// Nobody has to ask whether a key is there: one that the file leaves out has the default value.
#pragma once
#include <ranges>
#include <stdexcept>

#include "engine/base/log.h"
#include "engine/objects/fields.h"

namespace Halix::Util {

// Holds one pair for each entry of the enumeration's table. The constructor makes them all, and no
// method adds or removes one, so Count is the size of the enumeration and not the number of keys a
// file mentioned. Lookups go through the pairs one by one, which is fine for the short lists that
// enumerations are. The KindOf below lets the engine read and write such a table.
template <class Key, class Value>
    requires std::is_enum_v<Key>
class EnumDictionary {
public:
    EnumDictionary() {
        for (auto& entry : engine::EnumTableOf<Key>()) pairs_.emplace_back(Key(entry.value), Value{});
    }

    // Throws only for a number cast to the enumeration that none of its entries has. A key that a
    // file left out is found and gives its default.
    const Value& operator[](Key key) const {
        if (const Value* value = Find(key)) return *value;
        throw std::out_of_range(engine::Format("the enumeration has no value {0}", key));
    }
    bool ContainsKey(Key key) const { return Find(key); }
    // The output is overwritten in either case, so a value put there beforehand does not survive a
    // failed lookup.
    bool TryGetValue(Key key, Value& value) const {  // false: the default value
        const Value* found = Find(key);
        value = found ? *found : Value{};
        return found;
    }

    // All in ascending order of the keys.
    auto Keys() const { return std::views::keys(pairs_); }
    auto Values() const { return std::views::values(pairs_); }
    int Count() const { return int(pairs_.size()); }
    auto begin() const { return pairs_.begin(); }
    auto end() const { return pairs_.end(); }

private:
    // Entry needs the private Find to reach a value in place.
    friend engine::KindOf<EnumDictionary>;
    // Null means that the key is not in the enumeration at all.
    const Value* Find(Key key) const {
        auto found = std::ranges::find(pairs_, key, &std::pair<Key, Value>::first);
        return found == pairs_.end() ? nullptr : &found->second;
    }
    std::vector<std::pair<Key, Value>> pairs_;
};

}  // namespace Halix::Util

namespace Durazi {
using Halix::Util::EnumDictionary;
}

template <class K, class T>
struct engine::KindOf<Halix::Util::EnumDictionary<K, T>> {
    using Table = Halix::Util::EnumDictionary<K, T>;
    // Gives the address where the value for a key is stored, or null for a key outside the
    // enumeration. Find returns a pointer to const, but the table arrives here as mutable, so the
    // cast allows no more than the caller already may.
    static void* Entry(void* table, const void* key) {
        return const_cast<T*>(static_cast<Table*>(table)->Find(*static_cast<const K*>(key)));
    }
    // Assigns a fresh table where another container would be emptied: the pairs must stay, with
    // default values, or every later lookup would fail.
    static void Clear(void* table) { *static_cast<Table*>(table) = Table(); }
    // Visits the keys with default values too, as nothing marks which ones were set.
    static void Each(const void* table, Kind::Visit visit, void* context) {
        for (auto& [key, item] : *static_cast<const Table*>(table)) visit(context, &key, &item);
    }
    // Logs and returns, so an unknown key by itself raises no exception here.
    static void Reject(std::string_view key, std::string_view value) {
        LogError("EnumDictionary: Encountered undefined key {0} with value {1}", key, value);
    }
    static constexpr Kind value{.form = Kind::Table,
                                .size = sizeof(Table),
                                .item = &kind<T>,
                                .key = &kind<K>,
                                .entry = Entry,
                                .reject = Reject,
                                .clear = Clear,
                                .each = Each,
                                .take = engine::TakeOut<Table>};
};
