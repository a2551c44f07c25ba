#pragma once
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "audiofile/sample_buffer.h"
#include "core/exception.h"
#include "streams/memory_stream.h"

// Small files, written by other programs, and for MPEG audio every 13th sample (as 16 bits) of what another
// decoder makes of them.

using Reader = void (*)(RAudioSampleBuffer&, RStream&);

inline std::string FixturePath(const std::string& name) {
    return std::string(TEST_DATA) + "/" + name;
}

inline std::string FileBytes(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline RAudioSampleBuffer Decode(Reader read, const std::string& bytes) {
    RMemoryStream stream(bytes.data(), static_cast<int>(bytes.size()));
    RAudioSampleBuffer buffer;
    read(buffer, stream);
    return buffer;
}

/// The message of a refused file, empty when it loads.
inline std::string Refusal(Reader read, const std::string& bytes) {
    try {
        Decode(read, bytes);
        return {};
    } catch (const RException& exception) {
        return exception.GetMessage().ToUTF8();
    }
}
