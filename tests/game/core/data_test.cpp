#include <gtest/gtest.h>

#include "engine/objects/fields.h"
#include "game/core/enum_dictionary.h"
#include "game/core/list_config.h"

using namespace Durazi;

namespace {
enum class Key { None, One, Two, Five = 5 };
struct Config {
    EnumDictionary<Key, std::string> names;
    void Fields(engine::FieldList& f) { FIELDS(f, names); }
};
}  // namespace

TEST(EnumDictionary, HoldsEveryKeyWhateverWasStored) {
    Config config;
    engine::LogCapture log;
    engine::ReadJson(config, R"({"names": {"1": "b", "3": "x", "1": "c", "5": "e"}})");
    EXPECT_EQ(log.Texts(), (std::vector<std::string>{"EnumDictionary: Encountered undefined key 3 with value x",
                                                     "EnumDictionary: Encountered undefined key 1 with value c"}));
    std::vector<std::string> values(config.names.Values().begin(), config.names.Values().end());
    EXPECT_EQ(values, (std::vector<std::string>{"", "b", "", "e"}));
    EXPECT_EQ(config.names[Key::Five], "e");
    EXPECT_THROW(config.names[Key(3)], std::out_of_range);
    std::string value = "old";
    EXPECT_FALSE(config.names.TryGetValue(Key(3), value));
    EXPECT_EQ(value, "");

    Config copy;
    engine::ReadJson(copy, engine::ToJson(config));
    EXPECT_TRUE(std::ranges::equal(copy.names, config.names));
}

TEST(ListConfig, HoldsItsListInOrder) {
    StringListConfig names;
    EXPECT_THROW(names[0], std::out_of_range);
    names.contents = {"Ada", "Ada", "Grace"};
    EXPECT_EQ(names[2], "Grace");
    EXPECT_EQ(names.Length(), 3);
    EXPECT_THROW(names[-1], std::out_of_range);
}
