#pragma once
#include <algorithm>
#include <new>

#include "numeric/dispatch/memory.h"
#include "numeric/dispatch/processor_level.h"
#include "numeric/iir/iir.h"

/// Kinds of filters, written as four characters.
enum IirTag : uint32_t {
    IirDirect64 = 0x49493137,        // II17
    IirCascade64 = 0x49493138,       // II18
    IirDirect32 = 0x49493031,        // II01
    IirCascade32 = 0x49493032,       // II02
    IirHistory32 = 0x49493239,       // II29
    IirComplexDirect = 0x49493133,   // II13
    IirComplexCascade = 0x49493134,  // II14
};

struct IirState {
    IirTag tag;
    int32_t level;       // the processor level that made the state and serves it
    bool owned = false;  // the library allocated it
};

/// A filter that computes with `Value`. Level 0 filters one sample at a time and uses only the
/// first two arrays; the others filter long blocks with the help of the rest.
template <class Value>
struct IirFilter : IirState {
    int32_t sections;             // of a cascade
    int32_t order;                // of a direct form
    Value* coefs = nullptr;       // divided by a0: all b, then all a but a0; for each section or once
    Value* delay = nullptr;       // two for each section, or `order` and a final zero
    Value* blockCoefs = nullptr;  // the coefficients that blockTable belongs to
    Value* blockTable = nullptr;  // weights of earlier outputs in the next four
};

/// Values that one section has in each array.
constexpr int32_t kSectionTaps = 6, kSectionCoefs = 5, kSectionDelay = 2, kSectionWeights = 8;

/// Scratch for one pass over a block, which handles at most this many samples.
constexpr int32_t kIirChunk = 1024;
template <class Value>
struct IirScratch {
    Value sums[kIirChunk];     // feed-forward sums
    Value outputs[kIirChunk];  // in full precision
};

/// Hands out the parts of one block, each at a multiple of 16 bytes. Without a block it only
/// measures.
class BlockParts {
public:
    explicit BlockParts(void* block) : block(static_cast<char*>(block)) {}

    template <class T>
    T* Take(size_t count) {
        T* part = block ? reinterpret_cast<T*>(block + used) : nullptr;
        used += (count * sizeof(T) + 15) & ~size_t(15);
        return part;
    }
    size_t Used() const { return used; }

private:
    char* block;
    size_t used = 0;
};
