/*
 * Presents the packets of one stream as a continuous file. `open` seeks the first packet of the
 * wanted stream, and `devread` copies payload and moves on as soon as a packet is used up.
 * `nextpacket` walks the start codes and leaves the source at a payload, with `left` telling how
 * much of it remains. The source is borrowed and has to outlive the reading; nothing else may move
 * it meanwhile.
 */
#include "audiofile/mpeg/system_splitter.h"

#include <algorithm>

namespace mp3dec {
namespace {
// The fourth byte of a start code, after 0, 0, 1. Codes above these belong to packets that state
// their length.
enum StartCode { EndCode = 0xB9, PackHeader = 0xBA, SystemHeader = 0xBB };
}

int32_t mpegsplitstream::open(binfile& newSource, int32_t wantedStream, bool checks) {
    close();
    source = &newSource, wanted = wantedStream, checksHeader = checks;
    ended = !nextpacket();
    if (ended) return -1;
    openmode(Readable, 0);
    return 0;
}

int32_t mpegsplitstream::control(int32_t code, void* argument, int32_t value) {
    return code == DeviceReadEnd ? ended : binfile::control(code, argument, value);
}

int32_t mpegsplitstream::devread(uint8_t* buffer, int32_t count) {
    int32_t total = 0;
    while (total < count && !ended) {
        const int32_t asked = std::min(count - total, left), got = source->read(buffer + total, asked);
        total += got, left -= got;
        // The next packet is sought at once, not at the next read, so the end is known along with
        // the last byte. A packet without payload is passed over the same way.
        ended = got < asked || (left == 0 && !nextpacket());
    }
    return total;
}

int32_t mpegsplitstream::devpeek(uint8_t* buffer, int32_t count) {
    return source->peek(buffer, std::min(count, left));
}

int32_t mpegsplitstream::peekbyte() {
    uint8_t byte = 0;
    return source->peek(&byte, 1) == 1 ? byte : 0;
}

bool mpegsplitstream::nextpacket() {
    for (uint8_t start[4]; source->peek(start, 4) == 4;) {
        const bool isStart = start[0] == 0 && start[1] == 0 && start[2] == 1;
        // Without a start code the search goes on one byte further, which finds the way back after
        // damaged data.
        source->read(nullptr, isStart ? 4 : 1);
        if (!isStart) continue;
        const int code = start[3];
        if (code == wanted) return readpacketheader();
        if (code == EndCode || (code == SystemHeader && !readsystemheader())) return false;
        if (code == PackHeader) source->read(nullptr, 8);
        if (code > SystemHeader) source->read(nullptr, getlength());
    }
    return false;
}

/// Whether the wanted stream is listed, or need not be.
bool mpegsplitstream::readsystemheader() {
    int32_t rest = getlength() - 6;
    source->read(nullptr, 6);
    // The list has three bytes per stream, the first being its code. With a length of 12 there are
    // two entries and `rest` starts at 6. It stays at 3 if the second is the wanted one and falls
    // to 0 if neither is.
    for (; checksHeader && rest >= 3 && peekbyte() & 0x80 && peekbyte() != wanted; rest -= 3)
        source->read(nullptr, 3);
    source->read(nullptr, rest);
    return rest > 0 || !checksHeader;
}

/// The payload follows stuffing bytes, buffer sizes and time stamps.
bool mpegsplitstream::readpacketheader() {
    int32_t rest = getlength();
    while (peekbyte() == 0xFF) rest -= source->read(nullptr, 1);
    if (peekbyte() >> 6 == 1) rest -= source->read(nullptr, 2);
    // The upper four bits tell the time stamps: 2 stands for one of 5 bytes, 3 for two of 10
    // together. A single byte 0x0F means none. A packet of length 2000 that starts with 0x21
    // leaves 1995 bytes of payload.
    const int32_t kind = peekbyte(), stamps = kind >> 4 == 2 ? 5 : kind >> 4 == 3 ? 10 : kind == 0x0F ? 1 : 0;
    if (stamps == 0) return false;
    // A stated length shorter than the packet's own header counts as an empty payload.
    left = std::max(rest - source->read(nullptr, stamps), 0);
    return true;
}

}  // namespace mp3dec
