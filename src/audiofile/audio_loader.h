#pragma once
#include "audiofile/sample_buffer.h"
#include "core/string.h"

/// Reads a WAV, AIFF, RAF, FLAC or MPEG audio file, or throws and leaves the buffer as it was. The extension
/// chooses the reader; files with an unknown one are tried with all of them.
void LoadAudioFile(RAudioSampleBuffer& buffer, const RString& path);
