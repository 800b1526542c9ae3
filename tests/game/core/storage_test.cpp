#include <gtest/gtest.h>

#include "game/core/local_key_value_database.h"
#include "game/core/lru_cache.h"

using namespace Durazi;

TEST(LRUCache, HandsOutWhatLeaves) {
    std::string released;
    LRUCache<char, int> cache(2, [&](int value) { released += std::to_string(value) + " "; });
    cache.Add('a', 1);
    cache.Add('b', 2);
    EXPECT_EQ(cache.Get('a'), std::pair(true, 1));  // now b is the oldest
    cache.Add('c', 3);
    cache.Add('a', 1);  // the same again
    cache.Add('a', 4);
    EXPECT_EQ(released, "2 1 ");
    EXPECT_EQ(cache.Get('b'), std::pair(false, 0));
    cache.ClearCache();
    EXPECT_EQ(released, "2 1 4 3 ");

    LRUCache<char, int> none(0, [&](int value) { released = std::to_string(value); });
    none.Add('x', 9);
    EXPECT_EQ(released, "9");
    EXPECT_FALSE(none.Get('x').first);
}

TEST(LRUCache, AFailingReleaseKeepsNothingReleased) {
    engine::LogCapture log;
    std::string released;
    {
        LRUCache<char, int> cache(3, [&](int value) {
            released += std::to_string(value);
            if (value == 2) throw std::runtime_error("busy");
        });
        for (int i = 1; i <= 3; ++i) cache.Add(char(i), i);
        EXPECT_THROW(cache.ClearCache(), std::runtime_error);
        EXPECT_EQ(released, "32");
    }
    EXPECT_EQ(released, "321");
}

namespace {
struct Profile {
    std::string name;
    int level = 1;
    void Fields(engine::FieldList& f) { f("pn", name)("l", level); }
};
}  // namespace

TEST(LocalKeyValueDatabase, KeepsRecordsAndVersion) {
    Profile profile;
    auto database = LocalKeyValueDatabase::Load("records", 1);
    EXPECT_FALSE(database.TryGet("remoteProfile", profile));
    profile.name = "Ada \"x\"";
    database.Set("remoteProfile", profile);

    auto again = LocalKeyValueDatabase::Load("records", 7);
    EXPECT_EQ(again.version, 1);
    Profile read;
    EXPECT_TRUE(again.TryGet("remoteProfile", read));
    EXPECT_EQ(read.name, profile.name);
}

TEST(LocalKeyValueDatabase, AFailedSaveLosesNothingAndIsTold) {
    Profile profile;
    auto database = LocalKeyValueDatabase::Load("blocked/cache", 1);
    engine::WriteFileSafely(engine::DataFolder() / "blocked", "a file where the folder should be");
    engine::LogCapture log;
    database.Set("a", profile);
    EXPECT_EQ(log.Texts()[0], "Cannot save local database.");
    std::filesystem::remove(engine::DataFolder() / "blocked");
    database.Set("b", profile);
    EXPECT_TRUE(LocalKeyValueDatabase::Load("blocked/cache", 1).TryGet("a", profile));
}
