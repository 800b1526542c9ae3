#include "engine/objects/geometry.h"

#include <charconv>

namespace engine {

bool ReadHexColor(vec4& color, std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
    vec4 read(1);
    for (int channel = 0; channel * 2 + 1 < int(text.size()); ++channel) {
        const char* digits = text.data() + 1 + channel * 2;
        int value;
        if (std::from_chars(digits, digits + 2, value, 16).ptr != digits + 2 || value < 0) return false;
        read[channel] = float(value) / 255;
    }
    color = read;
    return true;
}

}  // namespace engine
