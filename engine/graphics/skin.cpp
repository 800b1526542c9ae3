#include "engine/graphics/skin.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace engine {

static constexpr char mark[] = "skin 1";  // changes with the form of the file

void SaveSkin(const Skin& skin, const std::filesystem::path& path) {
    std::ofstream file(path, std::ios::binary);
    file << mark << ' ' << skin.bones.size() << ' ' << skin.corners.size() << ' ' << skin.indices.size() << '\n';
    for (auto& [name, start] : skin.bones) file << name << ' ' << start.x << ' ' << start.y << ' ' << start.z << '\n';
    file.write(reinterpret_cast<const char*>(skin.corners.data()),
               std::streamsize(skin.corners.size() * sizeof(Skin::Corner)));
    file.write(reinterpret_cast<const char*>(skin.indices.data()),
               std::streamsize(skin.indices.size() * sizeof(uint32_t)));
    if (!file.flush()) throw std::runtime_error(path.string() + " can't be written");
}

Skin LoadSkin(const std::filesystem::path& path) {
    const auto damaged = [&] { return std::runtime_error(path.string() + " is no surface that hangs on bones"); };
    std::ifstream file(path, std::ios::binary);
    char start[sizeof mark]{};
    size_t bones = 0, corners = 0, indices = 0;
    file.read(start, sizeof mark - 1) >> bones >> corners >> indices;
    constexpr size_t most = 1 << 20;
    if (!file || std::string_view(start) != mark || bones > 256 || corners > most || indices > 6 * most)
        throw damaged();

    Skin skin{std::vector<Skin::Bone>(bones), std::vector<Skin::Corner>(corners), std::vector<uint32_t>(indices)};
    for (auto& [name, place] : skin.bones) file >> name >> place.x >> place.y >> place.z;
    file.get();  // the end of the line
    file.read(reinterpret_cast<char*>(skin.corners.data()), std::streamsize(corners * sizeof(Skin::Corner)));
    file.read(reinterpret_cast<char*>(skin.indices.data()), std::streamsize(indices * sizeof(uint32_t)));
    const auto isKnown = [&](const Skin::Corner& corner) {
        return bones == 0 || std::ranges::all_of(corner.bones, [&](size_t bone) { return bone < bones; });
    };
    if (!file || std::ranges::any_of(skin.indices, [&](size_t i) { return i >= corners; }) ||
        !std::ranges::all_of(skin.corners, isKnown))
        throw damaged();
    return skin;
}

}  // namespace engine
