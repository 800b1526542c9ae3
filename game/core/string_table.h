// The texts that players read, by key, in one language.
#pragma once
#include <map>
#include <string>

#include "engine/objects/fields.h"

namespace Durazi {

class StringTable final : public engine::Object {
public:
    std::map<std::string, std::string> texts;
    void Fields(engine::FieldList& f) override { FIELDS(f, texts); }
};

// Names a text. The checker of the data files reports a key that has no English text.
struct TextKey {
    std::string key;
    operator const std::string&() const { return key; }
    bool SetKey(std::string_view name);  // false, and no change, when there is no such text
    static std::vector<std::string_view> All();
};

}  // namespace Durazi

template <>
struct engine::KindOf<Durazi::TextKey> {
    using TextKey = Durazi::TextKey;
    static constexpr Kind value{
        .form = Kind::Word,
        .size = sizeof(TextKey),
        .assign = [](void* to, const void* from) { *static_cast<TextKey*>(to) = *static_cast<const TextKey*>(from); },
        .typeName = [] { return std::string_view("the key of a text in text/en"); },
        .fromWord = [](void* to, std::string_view name) { return static_cast<TextKey*>(to)->SetKey(name); },
        .toWord = [](const void* from) { return static_cast<const TextKey*>(from)->key; },
        .words = TextKey::All};
};
