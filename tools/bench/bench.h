#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>

/// One table of measurements. A file defines its topic as a global: Topic fft{"fft", &Fft};
struct Topic {
    Topic(const char* name, void (*run)());

    const char* name;
    void (*run)();
};

/// Microseconds that one call of `work` takes: the best of several rounds, so that other programs
/// on the machine disturb little. A round takes `roundLength` microseconds.
template <class Work>
double Microseconds(Work work, double roundLength = 10'000) {
    using Clock = std::chrono::steady_clock;
    auto measure = [&](int calls) {
        auto start = Clock::now();
        for (int i = 0; i < calls; ++i) work();
        return std::chrono::duration<double, std::micro>(Clock::now() - start).count();
    };
    int calls = 1;
    while (measure(calls) < roundLength && calls < 1 << 24) calls *= 2;
    double best = measure(calls);
    for (int round = 0; round < 7; ++round) best = std::min(best, measure(calls));
    return best / calls;
}

/// Times two ways to do the same in turns, so that other programs disturb both alike.
template <class Ours, class Theirs>
void Compare(Ours ours, Theirs theirs) {
    double best[2] = {1e9, 1e9};
    for (int round = 0; round < 10; ++round) {
        best[0] = std::min(best[0], Microseconds(ours, 1000));
        best[1] = std::min(best[1], Microseconds(theirs, 1000));
    }
    std::printf(" %10.2f %8.2f %6.2f", best[0], best[1], best[0] / best[1]);
}
