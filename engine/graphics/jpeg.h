// Reads JPEG pictures: from files, and as cameras and films deliver them. Any thread.
#pragma once
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>

namespace engine {

// Where the pixels go, four bytes each: red, green, blue, and an alpha of 255.
struct PixelRows {
    uint8_t* top;
    ptrdiff_t toNext;  // bytes from one row to the one below it
};

// Asks for the place once the size is known. Throws when the bytes are no picture; tells what is wrong with one that
// could be read all the same, or nothing.
std::string DecodeJpeg(std::span<const uint8_t> jpeg, const std::function<PixelRows(int width, int height)>& place);

}  // namespace engine
