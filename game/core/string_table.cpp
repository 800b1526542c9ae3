#include "game/core/string_table.h"

#include "engine/objects/library.h"

template struct engine::Registered<Durazi::StringTable>;

namespace Durazi {

static const std::map<std::string, std::string>& EnglishTexts() {
    return engine::Content().Load<StringTable>("text/en")->texts;
}
bool TextKey::SetKey(std::string_view name) {
    std::string wanted(name);
    if (!EnglishTexts().contains(wanted)) return false;
    key = std::move(wanted);
    return true;
}
std::vector<std::string_view> TextKey::All() {
    const auto keys = std::views::keys(EnglishTexts());
    return {keys.begin(), keys.end()};
}

}  // namespace Durazi
