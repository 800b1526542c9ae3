// Fills "{0}", "{1}" placeholders; "{{" and "}}" stand for braces.
#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

std::string NumberText(double value);  // shortest text that reads back as the same number: 0.1, 12, 1E-05
std::string NumberText(float value);

template <class T>
std::string ToText(const T& value) {
    if constexpr (std::is_same_v<T, bool>)
        return value ? "True" : "False";
    else if constexpr (std::is_same_v<T, char>)
        return std::string(1, value);
    else if constexpr (std::is_floating_point_v<T>)
        return NumberText(value);
    else if constexpr (std::is_enum_v<T>)
        return std::to_string(static_cast<long long>(value));
    else if constexpr (std::is_arithmetic_v<T>)
        return std::to_string(value);
    else
        return std::string(value);
}

std::string FillPlaceholders(std::string_view pattern, std::span<const std::string> values);

template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    std::array<std::string, sizeof...(Args)> values{ToText(args)...};
    return FillPlaceholders(pattern, values);
}

}  // namespace engine
