// Typed values for analytics, and how they become text. There are two families with JSON forms of their own: what the
// game reports (GameAnalyticsValue), and what the product-analytics service takes (ProductAnalyticsValue).
#pragma once
#include <any>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "game/core/date_time.h"
#include "game/core/text.h"

namespace Halix::Platform {

class GameAnalyticsProperties;
enum class GameAnalyticsType { Null, Bool, Int, Float, Double, String, Dictionary };

// One value, or a list of values of one type.
class GameAnalyticsValue {
public:
    // In the order of GameAnalyticsType.
    using Single = std::variant<std::monostate, bool, int, float, double, std::string,
                                std::shared_ptr<const GameAnalyticsProperties>>;

    GameAnalyticsValue(bool v) : GameAnalyticsValue(Single(v)) {}
    GameAnalyticsValue(int v) : GameAnalyticsValue(Single(v)) {}
    GameAnalyticsValue(float v) : GameAnalyticsValue(Single(v)) {}
    GameAnalyticsValue(double v) : GameAnalyticsValue(Single(v)) {}
    GameAnalyticsValue(char v) : GameAnalyticsValue(Single(std::string(1, v))) {}
    GameAnalyticsValue(std::string v) : GameAnalyticsValue(Single(std::move(v))) {}
    GameAnalyticsValue(const char* v) : GameAnalyticsValue(v ? Single(std::string(v)) : Single()) {}  // null: Null
    GameAnalyticsValue(GameAnalyticsProperties v);
    template <class T>
    GameAnalyticsValue(const std::vector<T>& list) : GameAnalyticsValue(T()) {
        items_.clear();
        isList_ = true;
        for (const T& item : list) items_.push_back(GameAnalyticsValue(item).items_[0]);
    }

    GameAnalyticsType ValueType() const { return type_; }
    bool IsList() const { return isList_; }
    const std::vector<Single>& Items() const { return items_; }  // exactly one unless it is a list

    std::string ToJsonString() const;
    static std::string SanitizeStringForJson(std::string_view input);
    static std::string SanitizeKey(std::string_view key);

private:
    explicit GameAnalyticsValue(Single v) : type_(GameAnalyticsType(v.index())), items_{std::move(v)} {}
    GameAnalyticsType type_;
    bool isList_ = false;
    std::vector<Single> items_;
};

// Values by name, in the order in which they were added.
class GameAnalyticsProperties {
public:
    GameAnalyticsProperties() = default;
    GameAnalyticsProperties(std::initializer_list<std::pair<std::string, GameAnalyticsValue>> values);
    void Add(std::string key, GameAnalyticsValue value);  // throws when the key is there
    void Set(const std::string& key, GameAnalyticsValue value);
    const GameAnalyticsValue* Find(std::string_view key) const;
    auto begin() const { return values_.begin(); }
    auto end() const { return values_.end(); }
    std::string ToJsonString() const;  // {"level": 3,"names": ["a","b"]}

private:
    std::vector<std::pair<std::string, GameAnalyticsValue>> values_;
};

// A value as the product-analytics service knows it.
class ProductAnalyticsValue {
public:
    using List = std::vector<ProductAnalyticsValue>;
    using Member = std::pair<std::string, ProductAnalyticsValue>;
    using Members = std::vector<Member>;

    ProductAnalyticsValue() = default;  // null
    ProductAnalyticsValue(bool v) : value_(v) {}
    ProductAnalyticsValue(int v) : value_(double(v)) {}
    ProductAnalyticsValue(double v) : value_(v) {}
    ProductAnalyticsValue(std::string v) : value_(std::move(v)) {}
    ProductAnalyticsValue(const char* v) {  // null too
        if (v) value_ = std::string(v);
    }
    ProductAnalyticsValue(Durazi::UDateTime v);  // "2023-04-01T18:30:00"
    ProductAnalyticsValue(List v) : value_(std::move(v)) {}
    ProductAnalyticsValue(Members v) : value_(std::move(v)) {}
    ProductAnalyticsValue(std::initializer_list<Member> v) : value_(Members(v)) {}
    explicit ProductAnalyticsValue(const GameAnalyticsProperties& properties);

    // Of a map, which null becomes with its first member; other values throw.
    const Members& GetMembers() const;
    void Add(std::string key, ProductAnalyticsValue value);  // throws when the key is there
    void Set(const std::string& key, ProductAnalyticsValue value);
    // A map's members replace those with the same keys, which keep their places; a list's items are appended.
    void Merge(const ProductAnalyticsValue& other);

    std::string ToString() const;      // a text as it is, True, 1.5, null; lists and maps as JSON
    std::string ToJsonString() const;  // {"level": 3, "names": ["a", "b"]}

private:
    Members& MembersToChange();
    std::variant<std::monostate, bool, double, std::string, List, Members> value_;
};

// Turns records of properties into what a provider wants. A provider knows the converters only by both types.
class AnalyticsConverterRegistry {
public:
    AnalyticsConverterRegistry();

    // Either may be null. The prefix goes before the keys of `value`, not before those of `mergeProps`.
    template <class From, class To>
    using Converter =
        std::function<To(const From* value, const GameAnalyticsProperties* mergeProps, const std::string& prefix)>;
    template <class From, class To>
    void RegisterConverter(Converter<From, To> converter) {  // in place of an earlier one
        converters_[Key<From, To>()] = std::move(converter);
    }
    template <class From, class To>
    To Convert(const From* value, const GameAnalyticsProperties* mergeProps, const std::string& prefix) const {
        return std::any_cast<const Converter<From, To>&>(Find(Key<From, To>()))(value, mergeProps, prefix);
    }

private:
    template <class From, class To>
    static std::string Key() {
        return Durazi::FullName<From>() + " => " + Durazi::FullName<To>();
    }
    const std::any& Find(const std::string& key) const;  // throws when there is none
    std::map<std::string, std::any> converters_;
};

// The properties of an event, whatever record holds them. A provider makes text of them when it sends.
class AnalyticsRecord {
public:
    AnalyticsRecord() : AnalyticsRecord(static_cast<const GameAnalyticsProperties*>(nullptr)) {}
    AnalyticsRecord(const GameAnalyticsProperties& v) : AnalyticsRecord(&v) {}
    AnalyticsRecord(const ProductAnalyticsValue& v) : AnalyticsRecord(&v) {}

    std::string ToText(const AnalyticsConverterRegistry& registry, const GameAnalyticsProperties* mergeProps = nullptr,
                       const std::string& prefix = {}) const {
        return toText_(registry, mergeProps, prefix);
    }

private:
    template <class T>
    explicit AnalyticsRecord(const T* value)
        : toText_(
              [copy = value ? std::optional(*value) : std::nullopt](auto& registry, auto* mergeProps, auto& prefix) {
                  return registry.template Convert<T, std::string>(copy ? &*copy : nullptr, mergeProps, prefix);
              }) {}
    std::function<std::string(const AnalyticsConverterRegistry&, const GameAnalyticsProperties*, const std::string&)>
        toText_;
};

}  // namespace Halix::Platform
