#pragma once
#include <utility>
#include <vector>

#include "core/ranked_lock.h"

/// The newest value of each parameter that waits for the next block.
class RWaitingValues {
public:
    struct Move {
        int index;
        double value;
    };

    void Prepare(int parameterCount) {
        waiting.assign(parameterCount, kNone);
        moved.reserve(parameterCount);
        leaving.reserve(parameterCount);
    }

    void Keep(int index, double value) {
        const RLocker held(lock);
        if (waiting[index] == kNone) moved.push_back(index);
        waiting[index] = value;
    }

    void Drop(int index) {
        const RLocker held(lock);
        if (std::exchange(waiting[index], kNone) != kNone) std::erase(moved, index);
    }

    void DropAll() {
        const RLocker held(lock);
        for (int index : moved) waiting[index] = kNone;
        moved.clear();
    }

    /// What waits for a parameter, or `otherwise`.
    double Get(int index, double otherwise) {
        const RLocker held(lock);
        return waiting[index] == kNone ? otherwise : waiting[index];
    }

    /// Everything that waits, valid until the next call. Never waits itself: what another thread is adding
    /// goes with the next block.
    const std::vector<Move>& Take() {
        leaving.clear();
        const RTryLocker held(lock);
        if (held) MoveTo(leaving);
        return leaving;
    }
    /// The same beside a thread that may be playing.
    std::vector<Move> TakeCopy() {
        std::vector<Move> moves;
        const RLocker held(lock);
        MoveTo(moves);
        return moves;
    }

private:
    void MoveTo(std::vector<Move>& moves) {
        for (int index : moved) moves.push_back({index, std::exchange(waiting[index], kNone)});
        moved.clear();
    }

    static constexpr double kNone = -1;
    RLock lock;
    std::vector<double> waiting;  // by parameter
    std::vector<int> moved;       // those that wait
    std::vector<Move> leaving;
};
