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

}  // namespace Durazi
