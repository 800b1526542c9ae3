#include "game/core/plain_text.h"

#include <algorithm>

namespace Durazi {

std::string StringUtils::ToLower(std::string text) {
    for (char& letter : text)
        if (letter >= 'A' && letter <= 'Z') letter = char(letter - 'A' + 'a');
    return text;
}

std::string StringUtils::ToOneLine(std::string text) {
    std::ranges::replace_if(text, [](char c) { return c == '\n' || c == '\r' || c == '\t'; }, ' ');
    return text;
}

}  // namespace Durazi
