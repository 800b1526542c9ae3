// JSON of records: what is saved, sent and received. Text from outside is read strictly.
#pragma once
#include <string>
#include <string_view>

#include "engine/objects/data_text.h"
#include "engine/objects/fields.h"

namespace engine {

enum class JsonStyle { Compact, Indented };

// Members stand in the order of the field list; choices are written as their numbers.
std::string WriteJson(const void* value, const Kind&, JsonStyle);
std::string WriteJson(const void* record, const FieldList&, JsonStyle);
void ReadJson(void* value, const Kind&, std::string_view json);
void ReadJson(void* record, const FieldList&, std::string_view json);
void AppendQuoted(std::string& json, std::string_view text);

// A class whose Fields is virtual lists those of the object at hand, also when it is passed as its base.
template <class T>
concept ListsOwnFields = std::is_polymorphic_v<T> && requires(T& t, FieldList& f) { t.Fields(f); };

template <ListsOwnFields T>
FieldList OwnFields(const T& record) {
    FieldList fields(&record);
    const_cast<T&>(record).Fields(fields);  // only tells where they are
    return fields;
}

// T: a record, or a list, a table, … of records or plain values.
template <class T>
std::string ToJson(const T& value, JsonStyle style = JsonStyle::Compact) {
    if constexpr (ListsOwnFields<T>)
        return WriteJson(&value, OwnFields(value), style);
    else
        return WriteJson(&value, kind<T>, style);
}

// Changes only the fields that the text mentions; unknown members are ignored, null makes a text, a list or a table
// empty. Throws ParseError when the text is no JSON, a value has another type or a number is out of range: then the
// value may be half read, so read into a new one.
template <class T>
void ReadJson(T& value, std::string_view json) {
    if constexpr (ListsOwnFields<T>)
        ReadJson(&value, OwnFields(value), json);
    else
        ReadJson(&value, kind<T>, json);
}
template <class T>
T FromJson(std::string_view json) {
    T value{};
    ReadJson(value, json);
    return value;
}

}  // namespace engine
