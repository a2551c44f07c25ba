#pragma once
#include <atomic>
#include <thread>
#include <vector>

#include "plugin/ranked_lock.h"

/// Parameter moves that the plug-in makes on its own, on their way to the host. A host is called only from
/// its own thread and never within a block, where locks are held. What moves elsewhere waits for the end of a
/// block.
class RParameterMoves {
public:
    struct Move {
        int index;
        double value;
    };

    /// Called once, on the host's own thread.
    void Prepare(int parameterCount) {
        host = std::this_thread::get_id();
        waiting.assign(parameterCount, kNone);
        moved.reserve(parameterCount);
        leaving.reserve(parameterCount);
    }

    /// Marks the calling thread as the one that plays, for a scope.
    class Block {
    public:
        explicit Block(RParameterMoves& moves) : moves(moves) { moves.player = std::this_thread::get_id(); }
        ~Block() { moves.player = std::thread::id(); }
        Block(const Block&) = delete;
        Block& operator=(const Block&) = delete;

    private:
        RParameterMoves& moves;
    };

    /// False when the host has to be told at once.
    bool Keep(int index, double value) {
        const std::thread::id thread = std::this_thread::get_id();
        if (thread == host && thread != player.load()) return false;
        const RLocker held(lock);
        if (waiting[index] == kNone) moved.push_back(index);
        waiting[index] = value;
        return true;
    }

    /// The last value of everything that moved, valid until the next call. Never waits: what another thread
    /// is adding goes with the next block.
    const std::vector<Move>& Take() {
        leaving.clear();
        const RTryLocker held(lock);
        if (!held) return leaving;
        for (int index : moved) leaving.push_back({index, std::exchange(waiting[index], kNone)});
        moved.clear();
        return leaving;
    }

private:
    static constexpr double kNone = -1;
    std::thread::id host;
    std::atomic<std::thread::id> player{};
    RLock lock;
    std::vector<double> waiting;  // by parameter
    std::vector<int> moved;       // those that wait
    std::vector<Move> leaving;
};
