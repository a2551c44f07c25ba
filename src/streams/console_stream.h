#pragma once
#include <algorithm>
#include <cstdio>
#include <cstring>

#include "streams/stream.h"

/// The standard input and output of the process.
class RConsoleStream : public RStream {
public:
    void Write(const void* data, int count) override { std::fwrite(data, 1, std::max(count, 0), stdout); }
    int Read(void* data, int count) override {
        return static_cast<int>(std::fread(data, 1, std::max(count, 0), stdin));
    }
    using RStream::ReadLine;
    /// What does not fit comes as the next line.
    RLineStatus ReadLine(char* buffer, int size) override {
        const bool anything = std::fgets(buffer, size, stdin);
        buffer[anything ? std::strcspn(buffer, "\r\n") : 0] = 0;
        return anything ? RLineStatus::LineEnd : RLineStatus::NothingLeft;
    }
    void Flush() override { std::fflush(stdout); }
};
