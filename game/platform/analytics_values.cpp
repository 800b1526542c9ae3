#include "game/platform/analytics_values.h"

#include <charconv>
#include <cmath>
#include <stdexcept>

namespace Halix::Platform {

// "1.5", "1E-05", "1.234568E+07": at most so many digits. What is no number becomes null, or the JSON would be none.
static std::string NumberText(double number, int digits) {
    if (!std::isfinite(number)) return "null";
    char text[40];
    std::string result(text, std::to_chars(text, text + sizeof text, number, std::chars_format::general, digits).ptr);
    if (size_t e = result.find('e'); e != result.npos) result[e] = 'E';
    return result;
}
static std::string HexEscape(unsigned code) {
    char text[8];
    std::snprintf(text, sizeof text, "\\u%04x", code);
    return text;
}
template <class List>
static std::string Join(const List& items, std::string_view separator, auto toText) {
    std::string text;
    for (auto& item : items) text += (&item == &*items.begin() ? "" : std::string(separator)) + toText(item);
    return text;
}
template <class Members>
static auto FindMember(Members& members, std::string_view key) {
    return std::ranges::find(members, key, [](auto& member) -> std::string_view { return member.first; });
}
static void ThrowKnown(const std::string& key) {
    throw std::invalid_argument("An item with the same key has already been added. Key: " + key);
}

// ---- what the game reports

GameAnalyticsValue::GameAnalyticsValue(GameAnalyticsProperties v)
    : GameAnalyticsValue(Single(std::make_shared<const GameAnalyticsProperties>(std::move(v)))) {}

std::string GameAnalyticsValue::SanitizeStringForJson(std::string_view input) {
    constexpr std::string_view special = "\b\t\n\f\r\"/\\", letters = "btnfr\"/\\";
    std::string text;
    for (size_t i = 0; i < input.size(); ++i) {
        auto c = static_cast<unsigned char>(input[i]);
        auto next = i + 1 < input.size() ? static_cast<unsigned char>(input[i + 1]) : 0;
        if (size_t at = special.find(input[i]); at != special.npos) {
            text += '\\';
            text += letters[at];
        } else if (c < 0x20 || c == 0x7F) {
            text += HexEscape(c);
        } else if (c == 0xC2 && next >= 0x80 && next <= 0x9F) {  // the other control characters, in UTF-8
            text += HexEscape(next);
            ++i;
        } else {
            text += input[i];
        }
    }
    return text;
}
std::string GameAnalyticsValue::SanitizeKey(std::string_view key) {
    constexpr std::string_view blanks = " \t\n\v\f\r";
    size_t begin = key.find_first_not_of(blanks);
    if (begin == key.npos) return {};
    return SanitizeStringForJson(key.substr(begin, key.find_last_not_of(blanks) + 1 - begin));
}

static std::string Write(const GameAnalyticsValue::Single& value) {
    struct {
        std::string operator()(std::monostate) { return "null"; }
        std::string operator()(bool v) { return v ? "true" : "false"; }
        std::string operator()(int v) { return std::to_string(v); }
        std::string operator()(float v) { return NumberText(v, 7); }
        std::string operator()(double v) { return NumberText(v, 15); }
        std::string operator()(const std::string& v) {
            return '"' + GameAnalyticsValue::SanitizeStringForJson(v) + '"';
        }
        std::string operator()(const std::shared_ptr<const GameAnalyticsProperties>& v) { return v->ToJsonString(); }
    } writer;
    return std::visit(writer, value);
}
std::string GameAnalyticsValue::ToJsonString() const {
    std::string text = Join(items_, ",", Write);
    return isList_ ? "[" + text + "]" : text;
}

GameAnalyticsProperties::GameAnalyticsProperties(
    std::initializer_list<std::pair<std::string, GameAnalyticsValue>> values) {
    for (auto& [key, value] : values) Add(key, value);
}
void GameAnalyticsProperties::Add(std::string key, GameAnalyticsValue value) {
    if (Find(key)) ThrowKnown(key);
    values_.emplace_back(std::move(key), std::move(value));
}
void GameAnalyticsProperties::Set(const std::string& key, GameAnalyticsValue value) {
    auto found = FindMember(values_, key);
    if (found == values_.end())
        values_.emplace_back(key, std::move(value));
    else
        found->second = std::move(value);
}
const GameAnalyticsValue* GameAnalyticsProperties::Find(std::string_view key) const {
    auto found = FindMember(values_, key);
    return found == values_.end() ? nullptr : &found->second;
}
std::string GameAnalyticsProperties::ToJsonString() const {
    return "{" +
           Join(values_, ",",
                [](auto& member) {
                    return '"' + GameAnalyticsValue::SanitizeKey(member.first) + "\": " + member.second.ToJsonString();
                }) +
           "}";
}

// ---- what the product-analytics service takes

static ProductAnalyticsValue Translate(const GameAnalyticsValue::Single& value) {
    struct {
        ProductAnalyticsValue operator()(std::monostate) { return {}; }
        ProductAnalyticsValue operator()(float v) { return double(v); }
        ProductAnalyticsValue operator()(const std::shared_ptr<const GameAnalyticsProperties>& v) {
            return ProductAnalyticsValue(*v);
        }
        ProductAnalyticsValue operator()(bool v) { return v; }
        ProductAnalyticsValue operator()(int v) { return v; }
        ProductAnalyticsValue operator()(double v) { return v; }
        ProductAnalyticsValue operator()(const std::string& v) { return v; }
    } translator;
    return std::visit(translator, value);
}
ProductAnalyticsValue::ProductAnalyticsValue(const GameAnalyticsProperties& properties) : value_(Members()) {
    for (auto& [key, value] : properties) {
        List items;
        for (auto& item : value.Items()) items.push_back(Translate(item));
        Add(key, value.IsList() ? ProductAnalyticsValue(std::move(items)) : std::move(items[0]));
    }
}
ProductAnalyticsValue::ProductAnalyticsValue(Durazi::UDateTime v) {
    std::string text = v.dateTime();
    std::ranges::replace(text, ' ', 'T');
    value_ = std::move(text);
}
const ProductAnalyticsValue::Members& ProductAnalyticsValue::GetMembers() const {
    static const Members none;
    return value_.index() == 0 ? none : std::get<Members>(value_);
}
ProductAnalyticsValue::Members& ProductAnalyticsValue::MembersToChange() {
    if (value_.index() == 0) value_ = Members();
    return std::get<Members>(value_);
}
void ProductAnalyticsValue::Add(std::string key, ProductAnalyticsValue value) {
    auto& members = MembersToChange();
    if (FindMember(members, key) != members.end()) ThrowKnown(key);
    members.emplace_back(std::move(key), std::move(value));
}
void ProductAnalyticsValue::Set(const std::string& key, ProductAnalyticsValue value) {
    auto& members = MembersToChange();
    auto found = FindMember(members, key);
    if (found == members.end())
        members.emplace_back(key, std::move(value));
    else
        found->second = std::move(value);
}
void ProductAnalyticsValue::Merge(const ProductAnalyticsValue& other) {
    if (auto* items = std::get_if<List>(&value_)) {
        const List more = std::get<List>(other.value_);  // a copy: it may be this very list
        items->insert(items->end(), more.begin(), more.end());
    } else {
        for (auto& [key, value] : other.GetMembers()) Set(key, value);
    }
}

static std::string Quote(std::string_view text) {
    std::string quoted = "\"";
    for (char c : text) {
        if (c == '"' || c == '\\')
            (quoted += '\\') += c;
        else if (static_cast<unsigned char>(c) < 0x20 || c == '\'' || c == '<' || c == '>')
            quoted += HexEscape(static_cast<unsigned char>(c));
        else
            quoted += c;
    }
    return quoted + '"';
}
std::string ProductAnalyticsValue::ToJsonString() const {
    if (auto* text = std::get_if<std::string>(&value_)) return Quote(*text);
    if (auto* flag = std::get_if<bool>(&value_)) return *flag ? "true" : "false";
    if (auto* list = std::get_if<List>(&value_))
        return "[" + Join(*list, ", ", [](auto& item) { return item.ToJsonString(); }) + "]";
    if (auto* members = std::get_if<Members>(&value_))
        return "{" +
               Join(*members, ", ",
                    [](auto& member) { return Quote(member.first) + ": " + member.second.ToJsonString(); }) +
               "}";
    return ToString();
}
std::string ProductAnalyticsValue::ToString() const {
    if (auto* text = std::get_if<std::string>(&value_)) return *text;
    if (auto* flag = std::get_if<bool>(&value_)) return *flag ? "True" : "False";
    if (auto* number = std::get_if<double>(&value_)) return NumberText(*number, 15);
    return value_.index() == 0 ? "null" : ToJsonString();
}

// ---- converters

static std::string PropertiesToText(const GameAnalyticsProperties* value, const GameAnalyticsProperties* mergeProps,
                                    const std::string& prefix) {
    GameAnalyticsProperties all;
    if (value)
        for (auto& [key, item] : *value) all.Add(prefix + key, item);
    if (mergeProps)
        for (auto& [key, item] : *mergeProps) all.Add(key, item);
    return all.ToJsonString();
}
static ProductAnalyticsValue Merge(const ProductAnalyticsValue* value, const GameAnalyticsProperties* mergeProps,
                                   const std::string& prefix) {
    ProductAnalyticsValue all{ProductAnalyticsValue::Members()};
    if (value)
        for (auto& [key, item] : value->GetMembers()) all.Add(prefix + key, item);
    if (mergeProps) {
        const ProductAnalyticsValue merged(*mergeProps);
        for (auto& [key, item] : merged.GetMembers()) all.Set(key, item);
    }
    return all;
}

AnalyticsConverterRegistry::AnalyticsConverterRegistry() {
    RegisterConverter<GameAnalyticsProperties, std::string>(PropertiesToText);
    RegisterConverter<GameAnalyticsProperties, ProductAnalyticsValue>([](auto* value, auto* mergeProps, auto& prefix) {
        auto translated = value ? std::optional<ProductAnalyticsValue>(*value) : std::nullopt;
        return Merge(translated ? &*translated : nullptr, mergeProps, prefix);
    });
    RegisterConverter<ProductAnalyticsValue, ProductAnalyticsValue>([](auto* value, auto* mergeProps, auto& prefix) {
        return ProductAnalyticsValue(Merge(value, mergeProps, prefix).ToJsonString());
    });
    RegisterConverter<ProductAnalyticsValue, std::string>(
        [](auto* value, auto* mergeProps, auto& prefix) { return Merge(value, mergeProps, prefix).ToJsonString(); });
}
const std::any& AnalyticsConverterRegistry::Find(const std::string& key) const {
    auto found = converters_.find(key);
    if (found == converters_.end()) throw std::logic_error("No converter registered for type " + key);
    return found->second;
}

}  // namespace Halix::Platform
