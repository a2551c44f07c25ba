#pragma once
#include <cstdint>

/// Numbers that songs keep. A parameter's own index is its number; these follow far behind.
constexpr uint32_t kBypassId = 32767;
constexpr uint32_t kFirstControllerId = 10000;
/// MIDI controllers 0 to 127, then channel pressure and pitch bend.
constexpr int kControllerCount = 130;
constexpr int kPitchBendController = 129;
