// The texts that players read, by key, in the language that is chosen. Those of designer files lie in text/en and its
// like.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/async/stream.h"
#include "engine/objects/scene.h"
#include "game/core/enum_dictionary.h"
#include "game/core/string_table.h"

namespace engine {
class Text;
}

namespace Durazi {

// What players can choose. Its texts lie in text/LOCALE and text/badges_LOCALE.
struct Language {
    std::string locale, name;                            // "de", "Deutsch"
    std::string thousandsMark = ",", decimalMark = ".";  // in numbers
};

// The language of the game: "en", "de".
class Localization {
public:
    Localization();  // begins with the language of the system, if there are texts in it
    static Localization& Instance();
    static const std::vector<Language>& Languages();

    engine::Property<std::string> selectedLocale;  // what is on the screen follows it

private:
    friend struct TableNameMethods;
    std::set<std::string> missing_;  // texts that the log has named already
};

struct FallbackLocaleSelector {
    static std::string GetStartupLocale(const std::vector<Language>& available);
};

enum class TableName { MainTable, Badges };

// What to put in place of "{0}", "{1}" and "{name}". "{0:song|songs}" becomes the first word when the argument reads 1,
// else the second.
using TextArguments = std::map<std::string, std::string>;
std::string FillText(std::string_view text, const TextArguments& arguments);  // keeps placeholders without an argument

struct TableNameMethods {
    static std::string_view LocalizationTable(TableName tableName);

    // A text that the language lacks comes in English; one that is missing there too, as its key.
    static std::string GetLocalizedStringFromTable(const std::string& key, TableName tableName,
                                                   const TextArguments& arguments = {});
    static std::string GetLocalizedString(const std::string& key, const TextArguments& arguments = {}) {
        return GetLocalizedStringFromTable(key, TableName::MainTable, arguments);
    }
    template <class... Args>
        requires(sizeof...(Args) > 0)
    static std::string GetLocalizedString(const std::string& key, const Args&... args) {  // for "{0}", "{1}", …
        TextArguments arguments;
        ((arguments[std::to_string(arguments.size())] = engine::ToText(args)), ...);
        return GetLocalizedString(key, arguments);
    }
};

// Shows a text in the chosen language on the Text beside it.
class HalixLocalizedString final : public engine::Component {
public:
    TextKey key;                            // of the main table
    bool shouldOverrideFontChange = false;  // a title, which looks the same in every language

    void SetStringReference(const std::string& newKey, TableName table = TableName::MainTable);
    void SetSmartStringArgument(const std::string& name, const std::string& value);  // the others stay

    void Fields(engine::FieldList&) override;
    void OnCreate() override;

private:
    void Refresh();
    engine::Ref<engine::Text> tmpText_;
    TableName table_ = TableName::MainTable;
    TextArguments arguments_;
};

// Shows the name of an enumeration's value on the HalixLocalizedString beside it.
template <class E>
class EnumStringSelector : public engine::Component {
public:
    EnumDictionary<E, TextKey> stringDictionary;

    E Value() const { return value_; }
    void SetValue(E value) {
        value_ = value;
        if (auto* target = GetNode().template Get<HalixLocalizedString>())
            target->SetStringReference(stringDictionary[value]);
    }
    void Fields(engine::FieldList& f) override { FIELDS(f, stringDictionary); }

private:
    E value_{};
};

}  // namespace Durazi
