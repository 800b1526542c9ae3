#include "game/core/string_table.h"

#include "engine/objects/library.h"

template struct engine::Registered<Durazi::StringTable>;

namespace Durazi {

bool TextKey::SetKey(std::string_view name) {
    std::string wanted(name);
    if (!engine::Content().Load<StringTable>("text/en")->texts.contains(wanted)) return false;
    key = std::move(wanted);
    return true;
}

}  // namespace Durazi
