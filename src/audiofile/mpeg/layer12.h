#pragma once
#include "audiofile/mpeg/bit_reader.h"
#include "audiofile/mpeg/frame_header.h"

namespace mp3dec {

/// What all layers decode to: for each channel 36 slots of 32 subband samples.
constexpr int kSlots = 36, kSubbands = 32;
using SubbandSamples = float[2][kSlots][kSubbands];

/// Decodes the frame whose header has just been read into 12 slots from `firstSlot` on.
void decodelayer1(const FrameHeader& header, BitReader bits, SubbandSamples& out, int firstSlot);
/// Decodes a frame into all slots.
void decodelayer2(const FrameHeader& header, BitReader bits, SubbandSamples& out);

}  // namespace mp3dec
