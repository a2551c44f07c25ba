#pragma once
#include <cstdint>
#include <vector>

#include "core/shared_ptr.h"

/// Bytes that are owned, or borrowed from someone who outlives this buffer.
class RBuffer {
public:
    RBuffer() = default;
    explicit RBuffer(std::vector<uint8_t> bytes) : owned(std::move(bytes)) {}
    static RBuffer Borrow(uint8_t* data, int size) {
        RBuffer buffer;
        buffer.borrowed = data;
        buffer.borrowedSize = size;
        return buffer;
    }

    uint8_t* Data() { return borrowed ? borrowed : owned.data(); }
    const uint8_t* Data() const { return borrowed ? borrowed : owned.data(); }
    int Size() const { return borrowed ? borrowedSize : static_cast<int>(owned.size()); }

    /// Changes the size and keeps the contents; borrowed bytes are copied, never reallocated.
    void Resize(int size) {
        if (borrowed) {
            owned.assign(borrowed, borrowed + (size < borrowedSize ? size : borrowedSize));
            borrowed = nullptr;
        }
        owned.resize(size);
    }

private:
    std::vector<uint8_t> owned;
    uint8_t* borrowed = nullptr;
    int borrowedSize = 0;
};

/// One byte block held by several streams or conversions at once.
using RSharedBufferPtr = RSharedPtr<RBuffer>;
