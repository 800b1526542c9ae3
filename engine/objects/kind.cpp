/*
 * Reads and writes integers and enumerations behind untyped pointers, by the size and sign in
 * their Kind, with long long as the common type; SetInteger checks its own store by reading back
 * through GetInteger. Separately, TypeNameIn cuts the bare type name out of a compiler's function
 * signature.
 */
#include "engine/objects/kind.h"

#include <cstring>
#include <type_traits>

namespace engine {

template <class Signed>
static long long Load(const void* from, bool isSigned) {
    using Unsigned = std::make_unsigned_t<Signed>;
    if (isSigned) return *static_cast<const Signed*>(from);
    return (long long)*static_cast<const Unsigned*>(from);
}
long long GetInteger(const void* from, const Kind& kind) {
    switch (kind.size) {
        case 1:
            return Load<int8_t>(from, kind.isSigned);
        case 2:
            return Load<int16_t>(from, kind.isSigned);
        case 4:
            return Load<int32_t>(from, kind.isSigned);
        default:
            return Load<int64_t>(from, kind.isSigned);
    }
}

// Stores first and then reads back: 300 put into a uint8_t reads as 44, so the old value is
// restored and the result is false.
bool SetInteger(void* to, const Kind& kind, long long number) {
    long long before = GetInteger(to, kind);
    std::memcpy(to, &number, kind.size);  // little-endian: the low bytes come first
    if (GetInteger(to, kind) == number) return true;
    std::memcpy(to, &before, kind.size);
    return false;
}

// "... [T = game::Score]" gives "Score".
std::string_view TypeNameIn(std::string_view signature) {
    size_t start = signature.find("T = ") + 4;
    std::string_view name = signature.substr(start, signature.find_first_of(";]", start) - start);
    size_t colon = name.rfind(':');
    return colon == std::string_view::npos ? name : name.substr(colon + 1);
}

}  // namespace engine
