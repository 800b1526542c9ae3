#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/base/storage.h"

// Every run keeps its data in a folder of its own, never among the player's.
int main(int count, char** words) {
    setenv("LC_ALL", "C", 1);  // texts are expected in English
    testing::InitGoogleTest(&count, words);
    auto folder = std::filesystem::temp_directory_path() / ("calyra_tests." + std::to_string(getpid()));
    engine::SetDataFolder(folder);
    int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
