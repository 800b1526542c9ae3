/*
 * Draws bounded random integers from the shared generator, and turns text into a 32-bit number by
 * way of its MD5 digest.
 */
#include "game/core/collections.h"

#include "engine/base/digest.h"
#include "engine/base/format.h"

namespace Durazi {

int RandomUtils::RandInt(int a, int b) {
    if (a > b) throw std::invalid_argument(engine::Format("no number lies between {0} and {1}", a, b));
    return engine::Chance().Between(a, b);
}

int32_t RandomUtils::ComputeHash(std::string_view text) {
    auto digest = engine::Digest(engine::DigestKind::Md5, text);
    // The first byte is the lowest: 1, 2, 0, 0 give 513. The cast keeps the top byte from being
    // shifted into the sign of an int.
    return int32_t(digest[0] | digest[1] << 8 | digest[2] << 16 | uint32_t(digest[3]) << 24);
}

}  // namespace Durazi
