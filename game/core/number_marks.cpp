#include "game/core/number_marks.h"

#include "game/core/localization.h"

namespace Durazi {

std::string WithLocalMarks(std::string number) {
    if (Localization::Instance().selectedLocale.Get() == "de")
        for (char& mark : number) mark = mark == ',' ? '.' : mark == '.' ? ',' : mark;
    return number;
}

}  // namespace Durazi
