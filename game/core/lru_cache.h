// Keeps the values that were used last, and hands every value that leaves to whoever must release it.
#pragma once
#include <functional>
#include <list>
#include <map>
#include <utility>

#include "engine/base/log.h"

namespace Durazi {

template <class Key, class Value>
class LRUCache {
public:
    using Callback = std::function<void(Value)>;
    explicit LRUCache(int capacity, Callback onInvalidatingOldCachedElement = {})
        : capacity_(size_t(std::max(capacity, 0))), release_(std::move(onInvalidatingOldCachedElement)) {}
    LRUCache(const LRUCache&) = delete;
    ~LRUCache() {
        while (!cache_.empty()) {
            try {
                Drop(cache_.begin());
            } catch (const std::exception& error) {
                engine::LogError("LRUCache: a value could not be released: {0}", error.what());
            }
        }
    }

    // Found or not, and the value or a default one. A hit makes the entry the most recently used.
    std::pair<bool, Value> Get(const Key& key) {
        Value value{};
        bool found = TryGetValue(key, value);
        return {found, std::move(value)};
    }
    bool TryGetValue(const Key& key, Value& value) {
        auto found = places_.find(key);
        if (found == places_.end()) {
            value = {};
            return false;
        }
        cache_.splice(cache_.begin(), cache_, found->second);
        value = found->second->second;
        return true;
    }

    // The most recently used entry from now on. The very same value again is not handed out.
    void Add(const Key& key, Value value) {
        auto old = places_.find(key);
        bool same = old != places_.end() && old->second->second == value;
        if constexpr (requires { value == nullptr; })
            if (old != places_.end() && old->second->second == nullptr) same = true;  // nothing to release
        auto place = old == places_.end() ? cache_.end() : old->second;
        cache_.emplace_front(key, std::move(value));
        places_[key] = cache_.begin();
        if (place != cache_.end()) {
            Value replaced = std::move(place->second);
            cache_.erase(place);
            if (!same) Release(std::move(replaced));
        }
        if (cache_.size() > capacity_) Drop(std::prev(cache_.end()));
    }

    // From the most to the least recently used one. An error of the callback ends it; what is left stays.
    void ClearCache() {
        while (!cache_.empty()) Drop(cache_.begin());
    }

private:
    using Entries = std::list<std::pair<Key, Value>>;
    void Drop(typename Entries::iterator entry) {
        Value value = std::move(entry->second);
        places_.erase(entry->first);
        cache_.erase(entry);
        Release(std::move(value));
    }
    void Release(Value value) {
        if (release_) release_(std::move(value));
    }

    size_t capacity_;
    Callback release_;
    Entries cache_;  // the most recently used first
    std::map<Key, typename Entries::iterator> places_;
};

}  // namespace Durazi
