#include "audiofile/mpeg/decoder.h"

#include <cstring>

namespace mp3dec {

bool ampegdecoder::readheader() {
    const auto next = finder.readheader(position);
    if (next) header = *next;
    return next.has_value();
}

int ampegdecoder::decodeframe(float* out) {
    if (endofstream) return 0;
    const bool isFirst = header.layer == 0;
    endofstream = !readheader();
    if (isFirst) {
        if (endofstream) return 0;
        layer3.setlineequalizer(output.setup(header));
    }
    decodesubbands();
    output.synthesize(subbands, out);
    return kSlots * output.Length() * output.Channels();
}

/// Several short frames make up one decoded frame. Those that are missing at the end are silent.
void ampegdecoder::decodesubbands() {
    std::memset(subbands, 0, sizeof subbands);
    const int slots = header.layer == 1 ? 12 : header.layer == 3 && header.version ? 18 : kSlots;
    bool found = !endofstream;
    for (int slot = 0; slot < kSlots; slot += slots) {
        if (slot > 0) found = found && readheader();
        if (!found) {
            if (header.layer == 3)
                for (; slot < kSlots; slot += kSlots / 2) layer3.flush(subbands, slot);
            return;
        }
        const BitReader bits(data, position * 8);
        if (header.layer == 1) decodelayer1(header, bits, subbands, slot);
        if (header.layer == 2) decodelayer2(header, bits, subbands);
        if (header.layer == 3) layer3.decodeframe(header, bits, subbands, slot);
        position += header.FrameBytes() - (header.hasCrc ? 6 : 4);
    }
}

}  // namespace mp3dec
