#include "engine/base/random.h"

#include <cstdio>
#include <random>

namespace engine {

uint64_t Random::Next() {  // SplitMix64
    uint64_t z = state_ += 0x9E3779B97F4A7C15;
    z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
    z = (z ^ z >> 27) * 0x94D049BB133111EB;
    return z ^ z >> 31;
}
double Random::Unit() {
    return double(Next() >> 11) * 0x1p-53;
}
int Random::Between(int first, int end) {
    if (end <= first) return first;
    uint64_t size = uint64_t(int64_t(end) - first);
    return int(first + int64_t((unsigned __int128)Next() * size >> 64));
}
double Random::Between(double first, double end) {
    return first + (end - first) * Unit();
}

std::string NewUuid() {
    std::random_device system;
    unsigned a = system(), b = system(), c = system(), d = system();
    char text[40];
    std::snprintf(text, sizeof text, "%08x-%04x-4%03x-%04x-%04x%08x", a, b >> 16, b & 0xFFF,
                  (c >> 16 & 0x3FFF) | 0x8000, c & 0xFFFF, d);
    return text;
}

Random& Chance() {
    static Random chance((uint64_t(std::random_device{}()) << 32) ^ std::random_device{}());
    return chance;
}

}  // namespace engine
