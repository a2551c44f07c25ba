#pragma once
#include <algorithm>
#include <array>
#include <atomic>
#include <cstdint>
#include <optional>

/// The latest controllers and notes, for whoever learns from them. The thread that plays neither waits nor
/// knows whether anybody reads. A reader that falls behind loses the oldest, for it is the newest that
/// counts.
class RMIDILearnQueue {
public:
    struct Message {
        enum Kind : uint16_t { Controller, Note } kind;
        uint8_t channel;  ///< 1 to 16
        uint8_t number;
    };
    /// How far a reader has come.
    using Position = uint64_t;

    /// The channel counts from 0, as in events.
    void Post(Message::Kind kind, int channel, int number) {
        messages[end % kSize] = {kind, static_cast<uint8_t>(channel + 1), static_cast<uint8_t>(number)};
        end++;
    }

    /// Where a new reader starts.
    Position GetEnd() const { return end; }
    std::optional<Message> Read(Position& position) const {
        const Position last = end;
        if (position == last) return {};
        position = std::max(position + kSize, last) - kSize;
        return messages[position++ % kSize];
    }

private:
    static constexpr Position kSize = 256;
    static_assert(std::atomic<Message>::is_always_lock_free);

    std::array<std::atomic<Message>, kSize> messages{};
    std::atomic<Position> end = 0;
};
