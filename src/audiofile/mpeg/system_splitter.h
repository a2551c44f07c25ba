#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace mp3dec {

/// Takes the payload of one stream out of an MPEG-1 system stream, which interleaves packets of several.
/// Nothing when the stream is not in there.
std::vector<uint8_t> SplitSystemStream(std::span<const uint8_t> data, int wantedStream);

}  // namespace mp3dec
