// Chance, with a seed that can be set: the same seed gives the same numbers on every machine.
#pragma once
#include <cstdint>
#include <string>

namespace engine {

class Random {
public:
    explicit Random(uint64_t seed) : state_(seed) {}
    uint64_t Next();
    double Unit();                             // 0 <= x < 1
    int Between(int first, int end);           // first <= x < end; first when the range is empty
    double Between(double first, double end);  // first <= x < end

private:
    uint64_t state_;
};

// A random one, such as "0f8fad5b-d9cb-469f-a165-70867728950e"; from the system, not from Chance.
std::string NewUuid();

Random& Chance();  // the generator of the process; seeded from the system at start, by hand in tests

}  // namespace engine
