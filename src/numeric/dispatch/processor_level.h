#pragma once
#include <array>
#include <atomic>

#include "numeric/dispatch/conventions.h"

/// The instructions that operations may use: 0 plain x86-64, 1 SSE3, 2 SSSE3, 3 SSE4.1, 4 AVX.
/// It is chosen while the library is being loaded and is 0 before that.
extern std::atomic<int> CpuLevel;
/// 1 for a processor of level 2 that has MOVBE, else 0. No operation depends on it.
extern std::atomic<int> CpuLevelVariant;

constexpr int kCpuLevels = 5;

/// The variants of one operation. Only operations whose levels really differ have a table.
template <class Function>
using LevelTable = std::array<Function*, kCpuLevels>;

/// Bits of the feature word.
enum CpuFeature : uint64_t {
    CpuMmx = 1 << 0,
    CpuSse = 1 << 1,
    CpuSse2 = 1 << 2,
    CpuSse3 = 1 << 3,
    CpuSsse3 = 1 << 4,
    CpuMovbe = 1 << 5,
    CpuSse41 = 1 << 6,
    CpuSse42 = 1 << 7,
    CpuAvx = 1 << 8,
    CpuAvxUsable = 1 << 9,  // the operating system saves the AVX registers
    CpuAes = 1 << 10,
    CpuPclmul = 1 << 11,
};

/// Chooses the level from the processor's features. Warns when the processor is not Intel's, which
/// changes nothing else.
DspStatus DspLibInit();

/// Forces the level that belongs to a processor code. Refuses codes that are unknown or stand for
/// a level that this processor cannot run.
DspStatus DspSetLevelByCode(int32_t code);
inline constexpr auto DspForceCpuLevel = DspSetLevelByCode;

/// Writes the feature word to `mask` and, when `regs` is given, the four registers of an
/// identification leaf: leaf 1, or the leaf and sub-leaf that regs[0] and regs[2] name when the
/// mask held the bytes "getinfoa".
DspStatus DspGetCpuFeatures(uint64_t* mask, uint32_t* regs);

/// Bytes of the largest data or unified cache.
DspStatus DspGetMaxCacheSize(int32_t* bytes);

/// The level that a processor with these features gets.
int LevelOfFeatures(uint64_t features);
int VariantOfFeatures(uint64_t features);
