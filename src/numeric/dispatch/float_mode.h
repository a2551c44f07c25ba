#pragma once
#include <immintrin.h>

#include <cstdint>

/// Runs work out of line, so that no arithmetic can move across a change of the floating-point mode.
template <class Work>
[[gnu::noipa]] void RunAlone(Work& work) {
    work();
}

/// Runs work with these bits of the control register cleared. Where any was set, the register returns
/// to its old value afterwards, flags included.
template <class Work>
void RunWithCleared(uint32_t bits, Work work) {
    const uint32_t mode = _mm_getcsr();
    if (mode & bits) _mm_setcsr(mode & ~bits);
    RunAlone(work);
    if (mode & bits) _mm_setcsr(mode);
}
