#pragma once
#include <algorithm>
#include <cstdio>

#include "streams/stream.h"

/// The standard input and output of the process.
class RConsoleStream : public RStream {
public:
    void Write(const void* data, int count) override { std::fwrite(data, 1, std::max(count, 0), stdout); }
    int Read(void* data, int count) override {
        return static_cast<int>(std::fread(data, 1, std::max(count, 0), stdin));
    }
    void Flush() override { std::fflush(stdout); }
};
