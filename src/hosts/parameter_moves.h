#pragma once
#include <atomic>

#include "hosts/waiting_values.h"
#include "platform/thread.h"

/// Parameter moves that the plug-in makes on its own, on their way to the host. A host is called only from
/// its own threads, the one that made the instance and the one that runs the editor, and never within a
/// block, where locks are held. What moves elsewhere waits for the end of a block.
class RParameterMoves {
public:
    /// Called once, on the host's own thread.
    void Prepare(int parameterCount) {
        host = platform::GetThreadId();
        waiting.Prepare(parameterCount);
    }

    bool IsHostThread() const {
        const int thread = platform::GetThreadId();
        return thread == host || thread == editor;
    }
    /// The editor runs on the calling thread, or no longer on any.
    void SetEditorThread(bool isRunning) { editor = isRunning ? platform::GetThreadId() : 0; }
    bool HasEditorThread() const { return editor != 0; }

    /// Marks the calling thread as the one that plays, for a scope.
    class Block {
    public:
        explicit Block(RParameterMoves& moves) : moves(moves) {
            moves.player = platform::GetThreadId();
            moves.ticksWithoutBlock = 0;
        }
        ~Block() { moves.player = 0; }
        Block(const Block&) = delete;
        Block& operator=(const Block&) = delete;

    private:
        RParameterMoves& moves;
    };

    bool MayCallHost() const { return IsHostThread() && player != platform::GetThreadId(); }

    /// False when the host has to be told at once.
    bool Keep(int index, double value) {
        const bool waits = !MayCallHost();
        waits ? waiting.Keep(index, value) : waiting.Drop(index);
        return waits;
    }

    // The host has chosen something newer, and must not hear the old value afterwards.
    void Drop(int index) { waiting.Drop(index); }
    void DropAll() { waiting.DropAll(); }

    const std::vector<RWaitingValues::Move>& Take() { return waiting.Take(); }
    /// Called with every tick of the editor: what waits for blocks that no longer come.
    std::vector<RWaitingValues::Move> TakeStranded() {
        if (ticksWithoutBlock >= kPatience) return waiting.TakeCopy();
        ticksWithoutBlock++;
        return {};
    }

private:
    static constexpr int kPatience = 10;

    // A std::thread::id would pass on to a new thread, perhaps the one that plays.
    int host = 0;
    std::atomic<int> editor = 0, player = 0, ticksWithoutBlock = 0;
    RWaitingValues waiting;
};
