#pragma once
#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <thread>

#include "play_through.h"

/// Plays blocks while the other threads work, and returns how many were silent. No sample may be larger than
/// `limit`.
inline int CountGaps(RAudioPlugin& plugin, int blocks, const std::vector<std::function<void()>>& others,
                     float limit = 50) {
    std::atomic<bool> done = false;
    std::vector<std::thread> threads;
    for (const auto& work : others)
        threads.emplace_back([&] {
            while (!done) work();
        });
    const Signal noise = Noise(64);
    int gaps = 0;
    for (int block = 0; block < blocks; block++) {
        const Signal out = PlayThrough(plugin, {{0, noise}}, 64)[0];
        EXPECT_TRUE(std::all_of(out.begin(), out.end(), [=](float f) { return std::abs(f) < limit; }));
        gaps += out.back() == 0;
    }
    done = true;
    for (std::thread& thread : threads) thread.join();
    return gaps;
}
