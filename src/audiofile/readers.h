#pragma once
#include "audiofile/sample_buffer.h"
#include "core/invalid_contents.h"
#include "streams/stream.h"

// Readers of one format each. They read from where the stream stands and throw when they cannot; what the
// buffer holds then is undefined.
void ReadWAV(RAudioSampleBuffer& buffer, RStream& stream);
void ReadAIFF(RAudioSampleBuffer& buffer, RStream& stream);
void ReadRAF(RAudioSampleBuffer& buffer, RStream& stream);
void ReadFLAC(RAudioSampleBuffer& buffer, RStream& stream);
void ReadMPEG(RAudioSampleBuffer& buffer, RStream& stream);

/// Reads a whole block, or fails with `detail`. Memory is only taken for bytes that are there: a damaged
/// length asks for gigabytes.
std::vector<uint8_t> ReadBlock(RStream& stream, int64_t count, const char* detail);
