#include "engine/base/folder_watch.h"

#include <gtest/gtest.h>

#include "engine/base/storage.h"

using namespace engine;

TEST(FolderWatch, SeesWhatIsWrittenAlsoInNewFolders) {
    namespace fs = std::filesystem;
    const fs::path folder = DataFolder() / "watched", elsewhere = DataFolder() / "elsewhere";
    WriteFileSafely(folder / "inner/old", "1");
    WriteFileSafely(elsewhere / "file", "1");
    FolderWatch watch({folder, folder / "missing"});
    EXPECT_FALSE(watch.SawChange());
    for (auto& change : std::vector<std::function<void()>>{
             [&] { WriteFileSafely(folder / "inner/old", "2"); }, [&] { fs::create_directory(folder / "new"); },
             [&] { WriteFileSafely(folder / "new/file", "1"); }, [&] { fs::rename(elsewhere, folder / "moved"); },
             [&] { WriteFileSafely(folder / "moved/file", "2"); }}) {
        change();
        EXPECT_TRUE(watch.SawChange());
        EXPECT_FALSE(watch.SawChange());
    }
    fs::remove_all(folder);
}
