#include "game/core/text.h"

#include <algorithm>
#include <climits>
#include <clocale>
#include <cwchar>
#include <cwctype>

namespace Durazi {

long long EnumExtension::StepValue(const engine::EnumTable& values, long long from, int places) {
    engine::EnumTable sorted = values;
    std::ranges::sort(sorted, {}, [](auto& entry) { return static_cast<unsigned long long>(entry.value); });
    auto found = std::ranges::find(sorted, from, &engine::EnumEntry::value);
    if (found == sorted.end()) return sorted.front().value;  // not declared
    int count = int(sorted.size());
    return sorted[size_t((int(found - sorted.begin()) + places + count) % count)].value;
}

std::string StringUtils::ToUpperFirstLetter(std::string text) {
    static const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    locale_t before = uselocale(utf8);
    std::mbstate_t state{};
    wchar_t letter = 0;
    size_t length = std::mbrtowc(&letter, text.data(), text.size(), &state);
    if (length - 1 < text.size()) {
        char upper[MB_LEN_MAX];
        text.replace(0, length, upper, std::wcrtomb(upper, wchar_t(std::towupper(wint_t(letter))), &state));
    }
    uselocale(before);
    return text;
}

std::string FullName(std::string_view signature) {  // "... [T = Durazi::SfxManager]"
    size_t begin = signature.rfind("T = ") + 4;
    std::string name(signature.substr(begin, signature.size() - begin - 1));
    for (size_t at; (at = name.find("::")) != name.npos;) name.replace(at, 2, ".");
    return name;
}

}  // namespace Durazi
