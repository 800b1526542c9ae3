#include "game/core/number_marks.h"

#include <algorithm>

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

}  // namespace Durazi
