#pragma once
#include <cstdint>
#include <iterator>

/// Small numbers from a seed, the same with every library.
class Dice {
public:
    explicit Dice(uint64_t seed) : state(seed * 0x9E3779B97F4A7C15 + 1) {}
    /// From 0 to below 1.
    double Fraction() {
        state = state * 6364136223846793005 + 1442695040888963407;
        return (state >> 11) * 0x1p-53;
    }
    int Below(size_t count) { return static_cast<int>(Fraction() * count); }
    int Between(int low, int high) { return low + Below(high - low + 1); }
    bool OneIn(int count) { return Below(count) == 0; }
    const auto& OneOf(const auto& things) { return things[Below(std::size(things))]; }

private:
    uint64_t state;
};
