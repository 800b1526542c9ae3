// A data folder that is gone with this object. Tools leave the player's own progress alone, and several may run at
// once.
#pragma once
#include <filesystem>

#include "engine/base/random.h"
#include "engine/base/storage.h"

namespace Durazi {

class TemporaryData {
public:
    TemporaryData() { engine::SetDataFolder(folder_); }
    TemporaryData(const TemporaryData&) = delete;
    ~TemporaryData() {
        engine::SetDataFolder(before_);
        std::error_code ignored;
        std::filesystem::remove_all(folder_, ignored);
    }

private:
    const std::filesystem::path before_ = engine::DataFolder(),
                                folder_ = std::filesystem::temp_directory_path() / ("calyra-" + engine::NewUuid());
};

}  // namespace Durazi
