/*
 * Provides buffered reading, writing, seeking and bit access on top of the device calls whose
 * names begin with dev. A seekable stream has one cache for reading and writing, whose first byte
 * lies at position - index; otherwise reads use the cache, while writes gather in `waiting` and
 * are counted separately. Changed cache bytes must reach the device before the cache is refilled
 * or moved, which is flushcache's task. With a forward target set, the public calls go there
 * instead.
 */
#include "audiofile/mpeg/binfile.h"

#include <algorithm>
#include <utility>

#include "audiofile/byte_order.h"

namespace mp3dec {

// --- Reading ---

void binfile::topup() {
    Buffer& cache = state.cache;
    // Bytes already read make room and the unread ones move to the front. With a size of 4096 and
    // 96 unread, up to 4000 new ones are fetched.
    cache.bytes.erase(cache.bytes.begin(), cache.bytes.begin() + std::exchange(state.index, 0));
    const int32_t kept = cache.Fill();
    cache.bytes.resize(cache.size);
    // The vector was stretched to give the device room; now it shrinks to what really arrived.
    cache.bytes.resize(kept + devread(cache.bytes.data() + kept, cache.size - kept));
}

int32_t binfile::complete(uint8_t* buffer, int32_t got, int32_t count) {
    // A short read is remembered as an error and padded with the fill byte unless that is -1. The
    // result still counts only the bytes that were read.
    state.readError |= got < count;
    if (state.fillByte != -1) std::fill(buffer + got, buffer + count, static_cast<uint8_t>(state.fillByte));
    return got;
}

int32_t binfile::take(uint8_t* buffer, int32_t count) {
    int32_t got = 0;
    const auto advance = [&](int32_t bytes) { got += bytes, state.position += bytes; };
    const auto fromCache = [&] {
        const int32_t bytes = std::min(count - got, unread());
        std::copy_n(state.cache.bytes.begin() + state.index, bytes, buffer + got);
        state.index += bytes;
        advance(bytes);
    };
    fromCache();
    // The cache is used up here, but may hold changed bytes. If they cannot be written back, the
    // read stays short rather than lose them.
    if (got < count && flushcache(false)) {
        // A request at least as large as the cache goes straight to the caller's buffer; this also
        // serves streams without a cache.
        if (count - got >= state.cache.size) {
            advance(devread(buffer + got, count - got));
        } else {
            topup();
            fromCache();
        }
    }
    return complete(buffer, got, count);
}

int32_t binfile::read(void* buffer, int32_t count) {
    if (state.forward) return state.forward->read(buffer, count);
    if (!is(Readable) || count < 1) return 0;
    if (buffer) {
        const int32_t got = take(static_cast<uint8_t*>(buffer), count);
        if (state.copyTarget) state.copyTarget->write(buffer, got);
        return got;
    }
    constexpr int32_t kBlock = 256;
    // Without a buffer the bytes are skipped by reading them, so a copy target still receives
    // them. For 600 bytes the blocks are 256, 256 and 88, and the short one ends the loop.
    uint8_t block[kBlock];
    int32_t skipped = 0;
    for (int32_t got = kBlock; got == kBlock; skipped += got)
        got = read(block, std::min(count - skipped, kBlock));
    return skipped;
}

int32_t binfile::peek(void* buffer, int32_t count) {
    if (state.forward) return state.forward->peek(buffer, count);
    if (!is(Readable) || count < 1) return 0;
    auto* bytes = static_cast<uint8_t*>(buffer);
    if (is(Seekable)) {
        const int32_t got = take(bytes, count);
        seekcur(-got);
        return got;
    }
    if (state.cache.size == 0) return complete(bytes, devpeek(bytes, count), count);
    // A stream that cannot go back can look ahead only as far as its cache is large.
    if (count > unread()) topup();
    const int32_t got = std::min(count, unread());
    std::copy_n(state.cache.bytes.begin() + state.index, got, bytes);
    return complete(bytes, got, count);
}

uint32_t binfile::getnumber(int32_t count) {
    // Bytes that a short read leaves out count as 0 unless a fill byte is set: a lone 0x12 of two
    // gives 0x1200. At most four bytes fit.
    uint8_t bytes[4] = {};
    read(bytes, count);
    return BigEndian(bytes, count);
}

int32_t binfile::seek(int64_t target) {
    if (state.forward) return state.forward->seek(target);
    if (!is(Seekable) || target == state.position) return state.position;
    const auto wanted = static_cast<int32_t>(std::clamp<int64_t>(target, 0, INT32_MAX));
    // With position 1000 and index 200 the cache begins at 800. If it holds 512 bytes, targets
    // from 800 to 1311 only move the index.
    const int32_t start = state.position - state.index;
    if (wanted >= start && wanted - start < state.cache.Fill()) {
        state.index = wanted - start;
        state.position = wanted;
    } else {
        // Forced, because the cache must be given up even when its changes cannot be written.
        flushcache(true);
        state.position = devseek(state.cache.size ? std::min(wanted, state.length) : wanted);
    }
    if (state.copyTarget) state.copyTarget->seek(state.position);
    return state.position;
}

// --- Writing ---

int32_t binfile::write(const void* buffer, int32_t count) {
    if (state.forward) return state.forward->write(buffer, count);
    if (!is(Writable) || count < 1) return 0;
    const auto* bytes = static_cast<const uint8_t*>(buffer);
    const int32_t accepted = is(Seekable) ? writecached(bytes, count) : writewaiting(bytes, count);
    state.writeError |= accepted < count;
    (is(Seekable) ? state.position : state.written) += accepted;
    if (is(Seekable)) state.length = std::max(state.length, state.position);
    return accepted;
}

int32_t binfile::writecached(const uint8_t* buffer, int32_t count) {
    Buffer& cache = state.cache;
    // The cache is emptied even when the bytes would just fit: with a size of 512 and index 500,
    // 12 bytes cause a flush.
    if (count >= cache.size - state.index && !flushcache(false)) return 0;
    if (count >= cache.size) return devwrite(buffer, count);
    // Writing into the middle keeps the cached bytes behind it, since the whole cache is written
    // back later.
    cache.bytes.resize(std::max(cache.Fill(), state.index + count));
    std::copy_n(buffer, count, cache.bytes.begin() + state.index);
    state.index += count;
    state.dirty = true;
    return count;
}

int32_t binfile::writewaiting(const uint8_t* buffer, int32_t count) {
    Buffer& waiting = state.waiting;
    int32_t accepted = 0;
    const auto append = [&] {
        const int32_t bytes = std::min(count - accepted, waiting.size - waiting.Fill());
        waiting.bytes.insert(waiting.bytes.end(), buffer + accepted, buffer + accepted + bytes);
        accepted += bytes;
    };
    append();
    if (accepted == count) return count;
    // What is left after a full flush bypasses the buffer if it is too large for it. After a
    // partial flush only as much is appended as fits, and the caller sees the smaller count.
    if (flushwritten(false) && count - accepted > waiting.size)
        return accepted + devwrite(buffer + accepted, count - accepted);
    append();
    return accepted;
}

// --- Buffers ---

bool binfile::flushcache(bool force) {
    Buffer& cache = state.cache;
    // The device could not deliver these bytes again, so not even `force` discards them.
    if (!is(Seekable) && unread() > 0) return false;
    bool isWritten = true;
    if (state.dirty) {
        const int32_t start = state.position - state.index;
        devseek(start);
        const int32_t accepted = devwrite(cache.bytes.data(), cache.Fill());
        isWritten = accepted == cache.Fill();
        // The cache stays as it was, still marked as changed, so that a later flush can try again.
        if (!isWritten && !force) return false;
        if (!isWritten && start + cache.Fill() == state.length) state.length = start + accepted;
        state.position = std::min(state.position, state.length);
        state.writeError |= !isWritten;
        state.dirty = false;
    }
    // Reading ahead or a short write leaves the device elsewhere than the logical position, and
    // the next device call relies on the two agreeing.
    if (unread() > 0 || !isWritten) devseek(state.position);
    cache.bytes.clear();
    state.index = 0;
    return isWritten;
}

bool binfile::flushwritten(bool force) {
    if (is(Seekable)) return flushcache(force);
    std::vector<uint8_t>& bytes = state.waiting.bytes;
    // The device may accept only a part: of 100 bytes with 60 taken, 40 keep waiting, or are
    // dropped under `force`, which then returns false.
    if (!bytes.empty())
        bytes.erase(bytes.begin(), bytes.begin() + devwrite(bytes.data(), state.waiting.Fill()));
    return force ? drop(state.waiting) : bytes.empty();
}

bool binfile::drop(Buffer& buffer) {
    // A seekable stream does not simply discard: changed bytes are written back first.
    if (is(Seekable)) return flushcache(true);
    // Bytes already read are no loss, so they do not count against the result. Only the read cache
    // has an index.
    const int32_t used = &buffer == &state.cache ? std::exchange(state.index, 0) : 0;
    const bool wasEmpty = buffer.Fill() == used;
    buffer.bytes.clear();
    return wasEmpty;
}

int32_t binfile::devclose() {
    if (state.forward) return 0;  // the target's bits are not ours to complete
    // The bits go first, as completing their byte may add one to the waiting bytes.
    flushbits();
    flushwritten(true);
    return 0;
}

int32_t binfile::close() {
    if (!is(Open)) return 0;
    const int32_t result = devclose();
    // A negative result leaves the stream open with its state intact.
    if (result < 0) return result;
    // Must happen before the state, which holds this target, is reset.
    if (state.ownedForward) state.ownedForward->close();
    state = {};
    return result;
}

// --- Bits ---

void binfile::skipbits(int32_t count) {
    if (state.forward) return state.forward->skipbits(count);
    // From bit 3, skipping 10 gives 13: a seekable stream moves on 1 byte to bit 5, and one that
    // cannot go back reads (13 + 7) / 8 - 1 = 1 more byte. Negative counts work only by seeking:
    // from bit 2, -3 leads to bit 7 of the byte before.
    const int64_t end = int64_t{state.bitPosition} + count;
    // A stream that cannot go back has consumed the byte in which it stands.
    if (is(Seekable))
        seek(state.position + (end >> 3));
    else
        read(nullptr, static_cast<int32_t>((end + 7) / 8 - (state.bitPosition > 0)));
    state.bitPosition = end & 7;
}

bool binfile::putbits(uint32_t value, int32_t count) {
    if (state.forward) return state.forward->putbits(value, count);
    if (!is(Writable)) return false;
    const bool inPlace = is(Seekable), highFirst = inPlace ? state.readOrder : state.writeOrder;
    int32_t& used = inPlace ? state.bitPosition : state.pendingCount;
    // At most 7 bits are in use and 32 are added, so 39 bits touch no more than 5 bytes.
    const int32_t end = used + std::clamp(count, 0, 32), touched = (end + 7) / 8;

    uint8_t bytes[6];
    std::fill_n(bytes, sizeof bytes, static_cast<uint8_t>(state.bitFill));
    if (inPlace) {
        // The neighbouring bits are fetched with the fill byte off, so that bytes past the end
        // keep the bit fill set above.
        const int32_t fillByte = std::exchange(state.fillByte, -1);
        peek(bytes, touched);
        state.fillByte = fillByte;
    } else {
        bytes[0] = state.pendingByte;
    }
    // Three bits 101 after 2 used ones go to places 5, 4 and 3 with the highest first, which adds
    // 0x28, or to places 2, 3 and 4 otherwise, which adds 0x14.
    for (int32_t at = used; at < end; ++at) {
        const int place = highFirst ? 7 - at % 8 : at % 8;
        const int bit = value >> (highFirst ? end - 1 - at : at - used) & 1;
        bytes[at / 8] = static_cast<uint8_t>((bytes[at / 8] & ~(1 << place)) | bit << place);
    }

    used = end % 8;
    state.pendingByte = bytes[end / 8];
    // In place the unfinished byte is written too; otherwise it stays pending. After 5 pending
    // bits, 6 more make 11: one byte is written and 3 bits wait.
    const int32_t wanted = inPlace ? touched : end / 8;
    if (write(bytes, wanted) != wanted) return false;
    if (inPlace && used) seekcur(-1);  // the next bits complete the last byte
    return true;
}

bool binfile::flushbits() {
    if (state.forward) return state.forward->flushbits();
    // With 3 bits pending, 5 fill bits complete the byte. A seekable stream has already written
    // its unfinished byte and only has to align.
    if (!is(Seekable)) return !state.pendingCount || putbits(state.bitFill, 8 - state.pendingCount);
    alignbits();
    return true;
}

// --- Numbered queries and settings ---

int32_t binfile::control(int32_t code, void* argument, int32_t value) {
    if (state.forward) return state.forward->control(code, argument, value);
    const bool seekable = is(Seekable);
    Buffer& writeBuffer = seekable ? state.cache : state.waiting;
    bool& writeOrder = seekable ? state.readOrder : state.writeOrder;
    // A buffer gets a new size only once it has been emptied; otherwise it stays and the setting
    // returns 0.
    const auto resize = [&](Buffer& buffer, bool isEmpty) {
        if (isEmpty) buffer = {.size = std::max(value, 0)};
        return isEmpty;
    };
    // clang-format off
    switch (code) {
        case ReadPosition: return state.position;
        case WritePosition: return seekable ? state.position : state.written;
        // The device may be at its end while cached bytes are still unread, so both are asked.
        case ReadEnd: return !is(Readable) || (!control(UnreadBytes) && control(DeviceReadEnd));
        case WriteEnd:
            if (!is(Writable)) return 1;
            return seekable ? state.position == state.length && !is(Growable) : control(DeviceWriteEnd);
        case Length: return state.length;
        case ReadError: return state.readError;
        case TakeReadError: return std::exchange(state.readError, false);
        case WriteError: return state.writeError;
        case TakeWriteError: return std::exchange(state.writeError, false);
        case ReadRemaining:
        case WriteRemaining: return state.length - state.position;
        case SetReadBuffer: return resize(state.cache, flushcache(false));
        case ReadBufferSize: return state.cache.size;
        case UnreadBytes: return unread();
        case SetWriteBuffer: return resize(writeBuffer, flushwritten(false));
        case WriteBufferSize: return writeBuffer.size;
        case ReadIndex: return state.index;
        // Like the other settings that exchange a value, this returns the previous one.
        case SetFillByte: return std::exchange(state.fillByte, value);
        case FillByte: return state.fillByte;
        case SetReadBitOrder: return std::exchange(state.readOrder, value != 0);
        case ReadBitOrder: return state.readOrder;
        case SetWriteBitOrder: return std::exchange(writeOrder, value != 0);
        case WriteBitOrder: return writeOrder;
        // As a byte, -1 is 0xFF, so unused bits become all ones or all zeros.
        case SetBitFill: return std::exchange(state.bitFill, value ? -1 : 0);
        case BitFill: return state.bitFill;
        case FlushRead: return flushcache(false);
        case ForceFlushRead: return flushcache(true);
        case DropRead: return drop(state.cache);
        case FlushWrite: return flushwritten(false);
        case ForceFlushWrite: return flushwritten(true);
        case DropWrite: return drop(state.waiting);
        case EndReading:
            if (!is(Readable)) return 1;
            alignbits();
            // Returns 0 when unread bytes were lost or changes could not be written; the stream
            // then stays readable.
            if (!control(DropRead)) return 0;
            if (!seekable) state.mode &= ~Readable;
            return 1;
        case EndWriting:
            // Writing ends only when everything has reached the device; until then the stream
            // stays writable and the call can be repeated.
            if (is(Writable) && !(flushbits() && control(FlushWrite))) return 0;
            state.mode &= ~Writable;
            return 1;
        case FinishWriting:
            // Unlike EndWriting this gives up what the device does not accept, and the stream
            // stays writable.
            if (is(Writable)) flushbits(), control(ForceFlushWrite);
            return 1;
        case DeviceReadEnd: return state.position == state.length;
        case SetCopyTarget: state.copyTarget = static_cast<binfile*>(argument); return 0;
        default: return 0;
    }
    // clang-format on
}

}  // namespace mp3dec
