#pragma once
#include "audiofile/sample_buffer.h"
#include "core/string.h"

/// Writes a WAV file of float samples, which keep whatever goes beyond full level. An older file of the name
/// stays until the new one is complete.
void WriteWavFile(const RAudioSampleBuffer& sound, const RString& path);

/// Reads a song. WAV files in the longer form, which most programs write from 24 bits on, are taken as well;
/// the plug-in itself has always left them out.
void ReadSong(RAudioSampleBuffer& sound, const RString& path);
