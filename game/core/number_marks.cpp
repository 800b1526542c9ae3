#include "game/core/number_marks.h"

#include <algorithm>
#include <array>

#include "game/core/localization.h"

namespace Durazi {

std::string WithLocalMarks(std::string_view number) {
    const auto& all = Localization::Languages();
    const auto language = std::ranges::find(all, Localization::Instance().selectedLocale.Get(), &Language::locale);
    if (language == all.end()) return std::string(number);
    std::string local;
    for (char mark : number)
        if (mark == ',')
            local += language->thousandsMark;
        else if (mark == '.')
            local += language->decimalMark;
        else
            local += mark;
    return local;
}

static std::string NumberAs(std::string_view format, float value) {
    const bool isNamed = format.starts_with('N');
    const size_t point = format.find('.');
    const std::string_view decimals = point == std::string_view::npos ? "" : format.substr(point + 1);
    const int most = isNamed ? std::stoi("0" + std::string(format.substr(1))) : int(decimals.size());
    const auto least = isNamed ? most : int(std::ranges::count(decimals, '0'));

    std::array<char, 64> digits;
    std::snprintf(digits.data(), digits.size(), "%.*f", most, double(value));
    std::string text = digits.data();
    for (int shown = most; shown > least && text.back() == '0'; --shown) text.pop_back();
    if (text.back() == '.') text.pop_back();
    if (isNamed || format.find(',') != std::string_view::npos)
        for (auto i = int(std::min(text.find('.'), text.size())) - 3; i > (value < 0); i -= 3)
            text.insert(size_t(i), ",");
    return text;
}

// With the number in place of the braces.
template <class F>
static std::string Fill(std::string_view formatString, float value, F marks) {
    const size_t begin = formatString.find("{0:"), end = formatString.find('}', begin);
    if (end == std::string_view::npos) return std::string(formatString);
    const std::string number = marks(NumberAs(formatString.substr(begin + 3, end - begin - 3), value));
    return std::string(formatString.substr(0, begin)) + number + std::string(formatString.substr(end + 1));
}
std::string FormatNumber(std::string_view formatString, float value) {
    return Fill(formatString, value, WithLocalMarks);
}
std::string FormatPlainNumber(std::string_view formatString, float value) {
    return Fill(formatString, value, [](std::string number) { return number; });
}

}  // namespace Durazi
