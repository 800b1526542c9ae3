// The options of the tracking library that developers change in a running game, and keep for the next one if they like.
#pragma once
#include <functional>
#include <variant>

#include "engine/objects/fields.h"

namespace Lumora {

using DebugValue = std::variant<bool, int, float, double, std::string>;

std::string ToText(const DebugValue& value);  // "True", "0.5"
// A value of the same type as `like`; none when the text isn't one.
std::optional<DebugValue> FromText(const std::string& text, const DebugValue& like);

// The names by which a value is chosen.
template <class T>
struct ChoiceDatabase {
    std::vector<std::pair<std::string, T>> rows;
    ChoiceDatabase() = default;
    ChoiceDatabase(std::initializer_list<const char*> names) {  // each stands for its place
        for (const char* name : names) rows.emplace_back(name, T(rows.size()));
    }
};

// An option that is open to developers.
struct DebugMember {
    std::string name;
    ChoiceDatabase<int> choices;  // of a number that is chosen by name
    std::function<DebugValue()> read;
    std::function<void(const DebugValue&)> write;
};

// Its value as text, as it is edited and kept.
struct DebugField {
    bool persist = false;  // the next run begins with it
    std::string fullName, value, typeName, fieldName;
    void Fields(engine::FieldList& f) { FIELDS(f, persist, fullName, value, typeName, fieldName); }

    const DebugMember* memberInfo = nullptr;
    DebugValue defaultValue;

    std::optional<DebugValue> GetValue() const { return FromText(value, defaultValue); }
    void SetValue(const DebugValue& newValue) { value = ToText(newValue); }
    void Reset() {
        SetValue(defaultValue);
        persist = false;
    }
};

class DebugFieldManager {
public:
    static constexpr const char *folder = "DebugFieldManager", *dataKey = "DebugFieldManager0";

    static DebugFieldManager& Shared();  // from its first use on, the kept values are in force
    static void Initialize() { Shared(); }
    DebugFieldManager();

    std::vector<DebugField>& GetDebugFields() { return fields_; }
    void Save();            // the fields reach the options only here
    void ResetToDefault();  // and here; the file stays as it is
    void LogDebugFieldsInfo() const;

private:
    void Load();
    void Apply() const;
    std::vector<DebugField> fields_;
};

// A single value that scenes share.
struct ConfigurableBool final : engine::Object {
    bool value = false;
    void Fields(engine::FieldList& f) override { FIELDS(f, value); }
};
struct ConfigurableInt final : engine::Object {
    int value = 0;
    void Fields(engine::FieldList& f) override { FIELDS(f, value); }
};

}  // namespace Lumora
