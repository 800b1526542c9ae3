#include "engine/base/format.h"

#include <charconv>
#include <cmath>

namespace engine {

// Plain digits from 1e-5 up to the type's precision, else "1.5E-07".
template <class Number>
static std::string Shortest(Number value, int mostDigits) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    char text[64];
    Number size = std::abs(value);
    bool plain = size == 0 || (size >= Number(1e-5) && size < std::pow(Number(10), Number(mostDigits)));
    auto end =
        std::to_chars(text, text + sizeof text, value, plain ? std::chars_format::fixed : std::chars_format::scientific)
            .ptr;
    std::string result(text, end);
    if (size_t e = result.find('e'); e != std::string::npos) result[e] = 'E';
    return result;
}
std::string NumberText(double value) {
    return Shortest(value, 15);
}
std::string NumberText(float value) {
    return Shortest(value, 7);
}

std::string FillPlaceholders(std::string_view pattern, std::span<const std::string> values) {
    std::string result;
    for (size_t i = 0; i < pattern.size(); ++i) {
        char c = pattern[i];
        if ((c == '{' || c == '}') && i + 1 < pattern.size() && pattern[i + 1] == c) {
            result += c;
            ++i;
            continue;
        }
        size_t index = 0;
        if (c == '{') {
            auto [end, error] = std::from_chars(pattern.data() + i + 1, pattern.data() + pattern.size(), index);
            if (error == std::errc() && end != pattern.data() + pattern.size() && *end == '}' &&
                index < values.size()) {
                result += values[index];
                i = size_t(end - pattern.data());
                continue;
            }
        }
        result += c;
    }
    return result;
}

}  // namespace engine
