#include "game/core/localization.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "engine/async/service.h"
#include "engine/objects/library.h"
#include "engine/objects/renewal.h"
#include "engine/ui/text.h"

template struct engine::Registered<Durazi::HalixLocalizedString>;

namespace Durazi {

static const std::string english = "en";

// ---- the language

static std::string SystemLocale() {  // "de" for de_DE.UTF-8
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(variable); value && *value) {
            const std::string name = value;
            return name.substr(0, name.find_first_of("_.@"));
        }
    return {};
}

Localization::Localization() {
    const std::string locale = SystemLocale();
    const bool isKnown = std::ranges::count(Languages(), locale, &Language::locale);
    selectedLocale.Set(isKnown ? locale : FallbackLocaleSelector::GetStartupLocale(Languages()));
    // Whatever shows texts follows the language. So it shows them anew when somebody has written them anew.
    engine::ContentRenewed().Add(engine::Program(), [this] { selectedLocale.Set(selectedLocale.Get()); });
}
Localization& Localization::Instance() {
    return engine::Service<Localization>();
}
const std::vector<Language>& Localization::Languages() {
    static const std::vector<Language> all{{english, "English"}, {"de", "Deutsch", ".", ","}};
    return all;
}

std::string FallbackLocaleSelector::GetStartupLocale(const std::vector<Language>& available) {
    return std::ranges::count(available, english, &Language::locale) ? english : "";
}

// ---- looking up

std::string FillText(std::string_view text, const TextArguments& arguments) {
    std::string result;
    while (!text.empty()) {
        const size_t begin = text.find('{'), end = text.find('}', begin);
        result += text.substr(0, begin);
        if (end == text.npos) {
            if (begin != text.npos) result += text.substr(begin);
            break;
        }
        const std::string_view placeholder = text.substr(begin + 1, end - begin - 1);
        const size_t colon = placeholder.find(':'), bar = placeholder.find('|');
        const auto argument = arguments.find(std::string(placeholder.substr(0, colon)));
        if (argument == arguments.end())
            result += text.substr(begin, end + 1 - begin);
        else if (colon == placeholder.npos || bar == placeholder.npos)
            result += argument->second;
        else
            result +=
                argument->second == "1" ? placeholder.substr(colon + 1, bar - colon - 1) : placeholder.substr(bar + 1);
        text.remove_prefix(end + 1);
    }
    return result;
}

std::string_view TableNameMethods::LocalizationTable(TableName tableName) {
    switch (tableName) {
        case TableName::MainTable:
            return "CalyraLocalizationTable";
        case TableName::Badges:
            return "CalyraBadgesLocalizationTable";
    }
    throw std::out_of_range("tableName");
}

static const std::string* Find(const std::string& key, TableName tableName, const std::string& locale) {
    const std::string file = (tableName == TableName::Badges ? "text/badges_" : "text/") + locale;
    if (!engine::Content().Has(file)) return nullptr;
    auto& texts = engine::Content().Load<StringTable>(file)->texts;
    const auto found = texts.find(key);
    return found == texts.end() ? nullptr : &found->second;
}

std::string TableNameMethods::GetLocalizedStringFromTable(const std::string& key, TableName tableName,
                                                          const TextArguments& arguments) {
    auto& localization = Localization::Instance();
    const std::string_view table = LocalizationTable(tableName);
    const std::string& locale = localization.selectedLocale.Get();
    const std::string* text = Find(key, tableName, locale);
    if (!text && localization.missing_.insert(engine::Format("{0} {1} {2}", table, locale, key)).second)
        engine::LogWarning("{0} has no text '{1}' in the language '{2}'", table, key, locale);
    if (!text) text = Find(key, tableName, english);
    return FillText(text ? *text : key, arguments);
}

// ---- on the screen

void HalixLocalizedString::Fields(engine::FieldList& f) {
    FIELDS(f, key, shouldOverrideFontChange);
}
void HalixLocalizedString::OnCreate() {
    tmpText_ = GetNode().Get<engine::Text>();
    ForEach(*this, Localization::Instance().selectedLocale.Values(), [this](auto&) { Refresh(); }).Forget();
}
void HalixLocalizedString::SetStringReference(const std::string& newKey, TableName table) {
    key.key = newKey;
    table_ = table;
    Refresh();
}
void HalixLocalizedString::SetSmartStringArgument(const std::string& name, const std::string& value) {
    arguments_[name] = value;
    Refresh();
}
void HalixLocalizedString::Refresh() {
    if (tmpText_ && !key.key.empty())
        tmpText_->text = TableNameMethods::GetLocalizedStringFromTable(key, table_, arguments_);
}

}  // namespace Durazi
