#include "audiofile/mpeg/frame_decoder.h"

#include <cmath>
#include <cstring>

namespace mp3dec {

bool FrameDecoder::readheader() {
    const auto next = finder.readheader(position);
    if (next) header = *next;
    return next.has_value();
}

int FrameDecoder::decodeframe(float* out) {
    if (endofstream) return 0;
    const bool isFirst = header.layer == 0;
    endofstream = !readheader();
    if (isFirst) {
        if (endofstream) return 0;
        SetOptions(options);
    }
    decodesubbands();
    output.synthesize(subbands, out);
    return kSlots * output.Length() * output.Channels();
}

/// Several short frames make up one decoded frame. Those that are missing at the end are silent.
void FrameDecoder::decodesubbands() {
    std::memset(subbands, 0, sizeof subbands);
    bool found = !endofstream;
    for (int slot = 0; slot < kSlots; slot += StreamSlots()) {
        if (slot > 0) found = found && readheader();
        if (!found) {
            if (header.layer == 3)
                for (; slot < kSlots; slot += kSlots / 2) layer3.flush(subbands, slot);
            return;
        }
        const BitReader bits = takeframe();
        if (header.layer == 1) decodelayer1(header, bits, subbands, slot);
        if (header.layer == 2) decodelayer2(header, bits, subbands);
        if (header.layer == 3) layer3.decodeframe(header, bits, subbands, slot);
    }
}

BitReader FrameDecoder::takeframe() {
    const BitReader bits(data, position * 8);
    position += header.FrameBytes() - (header.hasCrc ? 6 : 4);
    return bits;
}

void FrameDecoder::SetOptions(const OutputOptions& newOptions) {
    options = newOptions;
    layer3.setlineequalizer(output.setup(header, options));
}

void FrameDecoder::skipframe(bool keepBits) {
    for (int slot = 0; slot < kSlots && readheader(); slot += StreamSlots()) {
        const BitReader bits = takeframe();
        if (keepBits && header.layer == 3) layer3.primeframe(header, bits);
    }
}

void FrameDecoder::seek(int frame, int primingframes, bool quick) {
    // Going from header to header is cheap, and exact also where the bitrate varies.
    position = 0;
    endofstream = false;
    layer3 = {};
    output = {};
    SetOptions(options);
    // The last frame fills the synthesis, and the one before it gives that frame its overlap.
    const int decoded = quick ? 0 : 2, primed = primingframes + !quick;
    float unheard[kLongestFrame];
    for (int before = frame; before > 0; --before) {
        if (before <= decoded)
            decodeframe(unheard);
        else
            skipframe(before <= primed);
    }
}

int16_t ToInteger(float sample) {
    // A damaged stream gives any value.
    return std::isnan(sample) ? 0 : static_cast<int16_t>(std::clamp(sample, -32768.0f, 32767.0f));
}

}  // namespace mp3dec
