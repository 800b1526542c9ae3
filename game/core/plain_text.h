// Texts made plain before they are compared or put into a line: names, file endings, titles.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/objects/enum_names.h"

namespace Durazi {

namespace StringUtils {
std::string ToLower(std::string text);    // A to Z only, in every language
std::string ToOneLine(std::string text);  // breaks and tabs become spaces
}  // namespace StringUtils

namespace EnumExtension {
// The value with that name, in capital or small letters. Throws for an unknown one and lists those that there are.
template <class E>
E ValueNamed(std::string_view text) {
    std::string known;
    for (auto& [value, name] : engine::EnumTableOf<E>()) {
        if (StringUtils::ToLower(std::string(name)) == StringUtils::ToLower(std::string(text))) return E(value);
        known += (known.empty() ? "" : ", ") + std::string(name);
    }
    throw std::invalid_argument("'" + std::string(text) + "' is none of these: " + known);
}
}  // namespace EnumExtension

}  // namespace Durazi
