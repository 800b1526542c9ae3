#include "game/core/singleton.h"

namespace Durazi {

std::string FullName(std::string_view signature) {  // "... [T = Durazi::SfxManager]"
    size_t begin = signature.rfind("T = ") + 4;
    std::string name(signature.substr(begin, signature.size() - begin - 1));
    for (size_t at; (at = name.find("::")) != name.npos;) name.replace(at, 2, ".");
    return name;
}

}  // namespace Durazi
