#include "game/tracking/text_files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/base/log.h"
#include "engine/base/storage.h"

using namespace Lumora;

TEST(TextFiles, KeepWhatWasSaved) {
    auto before = engine::DataFolder();
    engine::SetDataFolder(std::filesystem::temp_directory_path() / ("text_files_" + std::to_string(getpid())));
    engine::LogCapture log;
    EXPECT_EQ(SaveLoadUtils::Load("dewarp", "config"), std::nullopt);
    EXPECT_TRUE(log.Lines().empty());
    SaveLoadUtils::Save("{ \"name\": \"Zoë\" }", "dewarp", "config");
    EXPECT_TRUE(std::filesystem::exists(engine::DataFolder() / "data/dewarp/config.txt"));
    EXPECT_EQ(SaveLoadUtils::Load("dewarp", "config"), "{ \"name\": \"Zo?\" }");
    SaveLoadUtils::Delete("dewarp", "config");
    log.Clear();
    EXPECT_EQ(SaveLoadUtils::Load("dewarp", "config"), std::nullopt);
    EXPECT_EQ(log.Lines().size(), 2u);
    std::filesystem::remove_all(engine::DataFolder());
    engine::SetDataFolder(before);
}
