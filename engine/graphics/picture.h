// A picture in memory: what a file holds, what a camera took. Any thread.
#pragma once
#include <filesystem>
#include <string_view>
#include <vector>

#include "engine/graphics/color.h"

namespace engine {

struct Picture {
    int width = 0, height = 0;
    std::vector<Color32> pixels;  // top row first

    Color32 At(int x, int y) const { return pixels[size_t(y) * width + x]; }
};

Picture DecodePicture(std::string_view file);                     // PNG or JPEG; throws when it is damaged
Picture LoadPicture(const std::filesystem::path& file);           // the same; the error names the file
void SavePng(const Picture&, const std::filesystem::path& file);  // throws when it can't be written

}  // namespace engine
