// Data assets that hold one list of plain values: StringListConfig { contents: [Ada Grace Alan] }
#pragma once
#include "engine/objects/fields.h"

namespace Halix::Util {

template <class Value>
class GenericListConfig : public engine::Object {
public:
    std::vector<Value> contents;
    void Fields(engine::FieldList& f) override { FIELDS(f, contents); }

    const Value& operator[](int index) const { return contents.at(size_t(index)); }  // throws outside the list
    int Length() const { return int(contents.size()); }
    int Count() const { return Length(); }
    auto begin() const { return contents.begin(); }
    auto end() const { return contents.end(); }
};

class DoubleListConfig final : public GenericListConfig<double> {};
class FloatListConfig final : public GenericListConfig<float> {};
class IntListConfig final : public GenericListConfig<int> {};
class StringListConfig final : public GenericListConfig<std::string> {};

}  // namespace Halix::Util

namespace Durazi {
using namespace Halix::Util;
}
