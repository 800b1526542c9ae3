#include "engine/base/content.h"

namespace engine {

const std::filesystem::path& ContentFolder() {
    static const std::filesystem::path folder = [] {
        std::error_code error;
        const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
        for (auto place = program.parent_path(); place.has_relative_path(); place = place.parent_path())
            if (std::filesystem::is_directory(place / "assets", error)) return place / "assets";
        return std::filesystem::path("assets");
    }();
    return folder;
}

}  // namespace engine
