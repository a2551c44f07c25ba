#pragma once
#include <atomic>

#include "hosts/waiting_values.h"
#include "platform/thread.h"

/// Parameter moves that the plug-in makes on its own, on their way to the host. A host is called only from
/// its own thread and never within a block, where locks are held. What moves elsewhere waits for the end of a
/// block.
class RParameterMoves {
public:
    /// Called once, on the host's own thread.
    void Prepare(int parameterCount) {
        host = platform::GetThreadId();
        waiting.Prepare(parameterCount);
    }

    bool IsHostThread() const { return platform::GetThreadId() == host; }

    /// Marks the calling thread as the one that plays, for a scope.
    class Block {
    public:
        explicit Block(RParameterMoves& moves) : moves(moves) { moves.player = platform::GetThreadId(); }
        ~Block() { moves.player = 0; }
        Block(const Block&) = delete;
        Block& operator=(const Block&) = delete;

    private:
        RParameterMoves& moves;
    };

    /// False when the host has to be told at once.
    bool Keep(int index, double value) {
        const bool waits = !IsHostThread() || player == host;
        waits ? waiting.Keep(index, value) : waiting.Drop(index);
        return waits;
    }

    // The host has chosen something newer, and must not hear the old value afterwards.
    void Drop(int index) { waiting.Drop(index); }
    void DropAll() { waiting.DropAll(); }

    const std::vector<RWaitingValues::Move>& Take() { return waiting.Take(); }

private:
    // A std::thread::id would pass on to a new thread, perhaps the one that plays.
    int host = 0;
    std::atomic<int> player = 0;
    RWaitingValues waiting;
};
