#include "audiofile/mpeg/decoder.h"

#include <cmath>
#include <cstring>

namespace mp3dec {

namespace {

int16_t ToInteger(float sample) {
    // A damaged stream gives any value.
    return std::isnan(sample) ? 0 : static_cast<int16_t>(std::clamp(sample, -32768.0f, 32767.0f));
}

}  // namespace

bool ampegdecoder::readheader() {
    const auto next = finder.readheader(position);
    if (next) header = *next;
    return next.has_value();
}

bool ampegdecoder::decodeframe(int16_t* out) {
    if (endofstream) return false;
    const bool first = header.layer == 0;
    endofstream = !readheader();
    if (endofstream && first) return false;
    decodesubbands();
    const int channels = header.Channels();
    for (int slot = 0; slot < kSlots; ++slot)
        for (int c = 0; c < channels; ++c) {
            float samples[kSubbands];
            synthesis[c].synthesize(subbands[c][slot], samples);
            for (int i = 0; i < kSubbands; ++i)
                out[(slot * kSubbands + i) * channels + c] = ToInteger(samples[i]);
        }
    return true;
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
