// Names of enumeration values and classes, and small text helpers.
#pragma once
#include <string>
#include <string_view>

#include "engine/base/format.h"
#include "engine/objects/enum_names.h"

namespace Durazi {

namespace EnumExtension {

// The declared value that many places away, going round; ordered as unsigned numbers.
long long StepValue(const engine::EnumTable& values, long long from, int places);

template <class E>
E EnumNext(E value) {
    return E(StepValue(engine::EnumTableOf<E>(), static_cast<long long>(value), 1));
}
template <class E>
E EnumPrev(E value) {
    return E(StepValue(engine::EnumTableOf<E>(), static_cast<long long>(value), -1));
}

// What players read for a value: what `std::string_view DescriptionOf(E)`, declared beside the enumeration,
// answers, or else the value's name.
template <class E>
std::string GetDescription(E value) {
    if constexpr (requires { DescriptionOf(value); })
        if (std::string_view text = DescriptionOf(value); !text.empty()) return std::string(text);
    return std::string(engine::EnumName(value));
}

}  // namespace EnumExtension

namespace StringUtils {

template <class List>
std::string ToArrayString(const List& list) {  // "[1,2,3]"
    std::string text;
    for (auto& item : list) text += "," + engine::ToText(item);
    return "[" + (text.empty() ? text : text.substr(1)) + "]";
}
std::string ToUpperFirstLetter(std::string text);

}  // namespace StringUtils

// "Durazi.SfxManager": a class with its namespace, as logs name it.
std::string FullName(std::string_view signature);
template <class T>
std::string FullName() {
    return FullName(__PRETTY_FUNCTION__);
}

}  // namespace Durazi
