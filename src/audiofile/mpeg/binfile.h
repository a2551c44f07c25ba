#pragma once
#include <cstdint>
#include <memory>
#include <vector>

namespace mp3dec {

/// Bytes from or for a device, with a position, optional buffers and bits. Nothing throws here: short
/// transfers show in the counts and in two error flags.
class binfile {
public:
    enum Mode { Open = 1, Readable = 2, Writable = 4, Seekable = 8, Growable = 16 };

    /// Codes of `control`. Those that set a fill or an order answer what it was. A stream that can seek has
    /// one buffer and one bit order for both directions.
    enum Control {
        ReadPosition = 0,
        WritePosition,
        ReadEnd,
        WriteEnd,
        Length,
        ReadError = 9,
        TakeReadError,
        WriteError,
        TakeWriteError,
        ReadRemaining,
        WriteRemaining,
        SetReadBuffer,  // 0 while bytes are buffered
        ReadBufferSize,
        UnreadBytes,
        SetWriteBuffer,
        WriteBufferSize,
        ReadIndex,
        SetFillByte,  // for what a read fails to deliver; -1 for none
        FillByte,
        SetReadBitOrder,  // 1: the highest bit first
        ReadBitOrder,
        SetWriteBitOrder,
        WriteBitOrder,
        SetBitFill,  // of a byte that the bits leave incomplete
        BitFill,
        FlushRead,  // keeps what the device refuses; the forced forms lose it
        ForceFlushRead,
        DropRead,
        FlushWrite,
        ForceFlushWrite,
        DropWrite,
        EndReading = 42,
        EndWriting,
        FinishWriting,
        DeviceReadEnd = 49,
        DeviceWriteEnd,
        SetCopyTarget,  // a binfile that gets all that is read, and follows every seek
    };

    binfile() = default;
    binfile(const binfile&) = delete;
    binfile& operator=(const binfile&) = delete;
    /// A subclass that writes closes itself first.
    virtual ~binfile() = default;

    /// A null buffer skips the bytes.
    int32_t read(void* buffer, int32_t count);
    int32_t peek(void* buffer, int32_t count);
    int32_t write(const void* buffer, int32_t count);
    int32_t getbyte() { return static_cast<int32_t>(getnumber(1)); }
    int32_t getbe16() { return static_cast<int16_t>(getnumber(2)); }
    uint32_t getbe32() { return getnumber(4); }

    // They answer the position afterwards.
    int32_t seek(int64_t target);
    int32_t seekcur(int32_t offset) { return seek(int64_t{last().state.position} + offset); }
    int32_t seekend(int32_t offset) { return seek(int64_t{last().state.length} + offset); }

    void skipbits(int32_t count);
    void alignbits() { skipbits(-last().state.bitPosition & 7); }
    /// At most 32 bits.
    bool putbits(uint32_t value, int32_t count);
    bool flushbits();

    int32_t getmode() const { return last().state.mode; }
    virtual int32_t control(int32_t code, void* argument = nullptr, int32_t value = 0);
    /// Negative when the device fails.
    int32_t close();

protected:
    /// Starts afresh, at position 0.
    void openmode(int32_t mode, int32_t length) { state = {.mode = mode | Open, .length = length}; }
    /// Opens as a stand-in: all but `close` acts on the target. One that is owned ends when this is closed.
    void openforward(binfile& target) { state = {.mode = Open, .forward = &target}; }
    void openforward(std::unique_ptr<binfile> target) {
        state = {.mode = Open, .forward = target.get(), .ownedForward = std::move(target)};
    }

    virtual int32_t devclose();
    virtual int32_t devread(uint8_t* /*buffer*/, int32_t /*count*/) { return 0; }
    virtual int32_t devpeek(uint8_t* /*buffer*/, int32_t /*count*/) { return 0; }
    virtual int32_t devwrite(const uint8_t* /*buffer*/, int32_t /*count*/) { return 0; }
    virtual int32_t devseek(int32_t /*position*/) { return 0; }

private:
    struct Buffer {
        std::vector<uint8_t> bytes = {};
        int32_t size = 0;  // 0 for none

        int32_t Fill() const { return static_cast<int32_t>(bytes.size()); }
    };
    struct State {
        int32_t mode = 0, length = 0, position = 0;
        int32_t written = 0;              // without seeking
        Buffer cache = {}, waiting = {};  // for reading, and for writing without seeking
        int32_t index = 0;                // of the position in the cache
        bool dirty = false;               // the cache holds what the device lacks
        int32_t fillByte = -1, bitFill = 0;
        int32_t bitPosition = 0, pendingCount = 0;
        uint8_t pendingByte = 0;  // holds so many bits, without seeking
        bool readOrder = false, writeOrder = false;
        bool readError = false, writeError = false;
        binfile* copyTarget = nullptr;
        binfile* forward = nullptr;
        std::unique_ptr<binfile> ownedForward = {};
    };

    const binfile& last() const { return state.forward ? state.forward->last() : *this; }
    bool is(Mode mode) const { return state.mode & mode; }
    int32_t unread() const { return state.cache.Fill() - state.index; }
    uint32_t getnumber(int32_t count);
    /// Reads through the cache, whatever the mode.
    int32_t take(uint8_t* buffer, int32_t count);
    int32_t complete(uint8_t* buffer, int32_t got, int32_t count);
    void topup();
    int32_t writecached(const uint8_t* buffer, int32_t count);
    int32_t writewaiting(const uint8_t* buffer, int32_t count);
    // Whether nothing was lost or is left.
    bool flushcache(bool force);
    bool flushwritten(bool force);
    bool drop(Buffer& buffer);

    State state;
};

}  // namespace mp3dec
