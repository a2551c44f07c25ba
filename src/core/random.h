#pragma once
#include <atomic>
#include <cstdint>

/// A linear congruential generator whose output is the high half of its state. Owners that need the same
/// numbers every time seed one of their own.
struct RRandomState {
    uint32_t state = 0;

    static constexpr uint32_t Step(uint32_t value) { return value * 214013 + 2531011; }
    /// 0 to 65535.
    uint32_t Next() {
        state = Step(state);
        return state >> 16;
    }
    /// 0 to 1, both included.
    double NextUnit() { return (Next() & 0x7FFF) * 3.051850947599719e-5; }
};

/// The one generator of the whole process. The audio thread and the editor draw from it at once, so each
/// draw is one atomic step.
class RRandom {
public:
    static void Seed(uint32_t seed) { state.store(seed, std::memory_order_relaxed); }
    /// 0 to 65535.
    static uint32_t Next() {
        uint32_t old = state.load(std::memory_order_relaxed), next;
        do next = RRandomState::Step(old);
        while (!state.compare_exchange_weak(old, next, std::memory_order_relaxed));
        return next >> 16;
    }
    static bool NextBit() { return Next() & 1; }
    /// Below `n`, which is at least 1.
    static int NextBelow(int n) { return static_cast<int>(Next() % static_cast<uint32_t>(n)); }
    /// 0 to 1, both included.
    static double NextUnit() { return (Next() & 0x7FFF) * 3.051850947599719e-5; }
    /// Just above -1 to 1.
    static double NextNoise() { return (static_cast<int>(Next() & 0x7FFF) - 16383) * 6.103515625e-5; }

private:
    static inline std::atomic<uint32_t> state = 0;
};

/// The same kind of generator with 64 bits, for series that a stored seed must bring back.
struct RRandom64State {
    uint64_t state = 0;

    static RRandom64State FromSeed(uint64_t seed) { return {(seed + 1) * (seed * 0xABCDEF12)}; }
    static constexpr uint64_t Step(uint64_t value) { return value * 214013 + 2531011; }
    uint64_t Next() { return state = Step(state); }
    /// 0 to 1.
    double NextUnit() { return static_cast<double>(Next()) * 0x1p-64; }
};

/// The source of new seeds. The library seeds it from the clock while it is being loaded.
class RRandom64 {
public:
    static void Seed(uint64_t seed) {
        state.store(RRandom64State::FromSeed(seed).state, std::memory_order_relaxed);
    }
    static uint64_t Next() {
        uint64_t old = state.load(std::memory_order_relaxed), next;
        do next = RRandom64State::Step(old);
        while (!state.compare_exchange_weak(old, next, std::memory_order_relaxed));
        return next;
    }

private:
    static inline std::atomic<uint64_t> state = 0;
};
