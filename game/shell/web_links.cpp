#include "game/shell/web_links.h"

#include <algorithm>
#include <array>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/program/desktop.h"

namespace Durazi {

void WebLinks::Open(const std::string& address) {
    constexpr std::array schemes{"https://", "http://", "mailto:"};
    if (std::ranges::any_of(schemes, [&](const char* scheme) { return address.starts_with(scheme); }))
        engine::OpenOnDesktop(address).Forget();
    else
        engine::LogWarning("No program is asked to open {0}", address);
}

std::string WebLinks::Escape(std::string_view text) {
    constexpr std::string_view digits = "0123456789ABCDEF", plain = "-._~";
    std::string escaped;
    for (const char c : text) {
        const bool isPlain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
                             plain.find(c) != std::string_view::npos;
        if (isPlain)
            escaped += c;
        else
            escaped += {'%', digits[uint8_t(c) >> 4], digits[uint8_t(c) & 15]};
    }
    return escaped;
}

}  // namespace Durazi
