/*
 * Adapts two kinds of source to the binfile interface, so that a decoder can read an RStream or
 * just a range of another binfile. The base class keeps mode, position and buffers and calls the
 * dev functions here for the transfers. The window may share its source with other users and
 * therefore moves it to its own place before each transfer.
 */
#include "audiofile/mpeg/binfile_views.h"

#include <algorithm>

#include "streams/stream.h"

namespace mp3dec {

binfileRStream::binfileRStream(RStream& stream, bool seekable) : stream(stream) {
    openmode(Readable | (seekable ? Seekable : 0),
             static_cast<int32_t>(std::min<int64_t>(stream.GetSize(), INT32_MAX)));
}

int32_t binfileRStream::devread(uint8_t* buffer, int32_t count) {
    return stream.Read(buffer, count);
}

int32_t binfileRStream::devpeek(uint8_t* buffer, int32_t count) {
    // Looks ahead by reading and then stepping back by what was really read, so a short read near
    // the end also leaves the position where it was.
    const int got = stream.Read(buffer, count);
    stream.Seek(-got, RSeekOrigin::Current);
    return got;
}

int32_t binfileRStream::devseek(int32_t position) {
    stream.Seek(position);
    return static_cast<int32_t>(stream.GetPosition());
}

int32_t abinfile::open(binfile& newSource, int32_t offset, int32_t length) {
    close();
    int32_t mode = newSource.getmode() & ~Growable;
    if (mode & Seekable) {
        const int32_t whole = newSource.control(Length);
        offset = std::clamp(offset, 0, whole);
        // A window of 50 bytes at 90 in a source of 100 is cut to 10.
        length = std::min(length, whole - offset);
    } else {
        mode &= ~Writable;
        if (!(mode & Readable) || offset != newSource.control(ReadPosition)) return -1;
    }
    source = &newSource;
    start = offset, size = std::max(length, 0), at = 0;
    openmode(mode, size);
    return 0;
}

int32_t abinfile::reach(int32_t count) {
    source->seek(int64_t{start} + at);
    return std::min(count, size - at);
}

int32_t abinfile::devread(uint8_t* buffer, int32_t count) {
    const int32_t got = source->read(buffer, reach(count));
    at += got;
    return got;
}

int32_t abinfile::devpeek(uint8_t* buffer, int32_t count) {
    return source->peek(buffer, reach(count));
}

int32_t abinfile::devwrite(const uint8_t* buffer, int32_t count) {
    const int32_t accepted = source->write(buffer, reach(count));
    at += accepted;
    return accepted;
}

int32_t abinfile::devseek(int32_t position) {
    return at = std::min(position, size);
}

}  // namespace mp3dec
