#pragma once
#include "audiofile/mpeg/binfile.h"

namespace mp3dec {

/// The payload of one stream out of an MPEG-1 system stream, which interleaves packets of several. A peek
/// looks no further than the packet.
class mpegsplitstream final : public binfile {
public:
    /// -1 when the stream is not in there. With `checksHeader`, a system header has to list it.
    int32_t open(binfile& source, int32_t wantedStream, bool checksHeader = true);
    int32_t control(int32_t code, void* argument = nullptr, int32_t value = 0) override;

private:
    int32_t devread(uint8_t* buffer, int32_t count) override;
    int32_t devpeek(uint8_t* buffer, int32_t count) override;

    /// Moves to the next payload; false at the end or when the stream makes no sense.
    bool nextpacket();
    bool readsystemheader();
    bool readpacketheader();
    /// The next byte, still unread; 0 at the end.
    int32_t peekbyte();
    int32_t getlength() { return source->getbe16() & 0xFFFF; }

    binfile* source = nullptr;
    int32_t wanted = 0, left = 0;  // of the packet's payload
    bool checksHeader = true, ended = true;
};

}  // namespace mp3dec
