#pragma once
#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <vector>

#include "numeric/dispatch/processor_level.h"

/// Runs a check at every level that this processor offers.
template <class Check>
void AtEveryLevel(Check check) {
    int chosen = CpuLevel;
    for (int level = 0; level <= chosen; ++level) {
        SCOPED_TRACE("level " + std::to_string(level));
        CpuLevel = level;
        check();
    }
    CpuLevel = chosen;
}

/// An array that starts `offset` bytes past a multiple of 32 and notices writes around it.
template <class T>
class Placed {
public:
    Placed(int len, int offset, T (*fill)(int)) : len(len), bytes(len * sizeof(T) + 192, kGuard) {
        start = bytes.data() + 64 + (-uintptr_t(bytes.data()) & 31) + offset;
        for (int i = 0; i < len; ++i) set(i, fill(i));
    }
    T* data() { return reinterpret_cast<T*>(start); }
    void set(int i, T value) { std::memcpy(start + i * sizeof(T), &value, sizeof(T)); }
    T operator[](int i) const {
        T value;
        std::memcpy(&value, start + i * sizeof(T), sizeof(T));
        return value;
    }
    bool intact() const {
        for (const char& byte : bytes)
            if (byte != kGuard && (&byte < start || &byte >= start + len * sizeof(T))) return false;
        return true;
    }

private:
    static constexpr char kGuard = 0x5A;
    int len;
    std::vector<char> bytes;
    char* start;
};
