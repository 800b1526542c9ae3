#include "engine/base/random.h"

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

Random& Chance() {
    static Random chance((uint64_t(std::random_device{}()) << 32) ^ std::random_device{}());
    return chance;
}

}  // namespace engine
