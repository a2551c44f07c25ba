#include "numeric/dispatch/processor_level.h"

#include <cstring>

#include "numeric/dispatch/cpuid.h"

std::atomic<int> CpuLevel{0}, CpuLevelVariant{0};

namespace {

// Nobody has to remember to choose a level: loading the library does.
[[maybe_unused]] const DspStatus loaded = DspLibInit();

uint64_t FeatureWord() {
    struct Source {
        uint64_t feature;
        uint32_t CpuidRegisters::*word;
        int bit;
    };
    constexpr Source kSources[] = {
        {CpuMmx, &CpuidRegisters::edx, 23},   {CpuSse, &CpuidRegisters::edx, 25},
        {CpuSse2, &CpuidRegisters::edx, 26},  {CpuSse3, &CpuidRegisters::ecx, 0},
        {CpuSsse3, &CpuidRegisters::ecx, 9},  {CpuMovbe, &CpuidRegisters::ecx, 22},
        {CpuSse41, &CpuidRegisters::ecx, 19}, {CpuSse42, &CpuidRegisters::ecx, 20},
        {CpuAvx, &CpuidRegisters::ecx, 28},   {CpuAes, &CpuidRegisters::ecx, 25},
        {CpuPclmul, &CpuidRegisters::ecx, 1},
    };
    static const uint64_t word = [&] {
        CpuidRegisters leaf = DspCpuid(1);
        uint64_t features = DspAvxUsable() ? uint64_t(CpuAvxUsable) : 0;
        for (const Source& source : kSources)
            if (Bit(leaf.*source.word, source.bit)) features |= source.feature;
        return features;
    }();
    return word;
}

}  // namespace

int LevelOfFeatures(uint64_t features) {
    if (features & CpuAvx && features & CpuAvxUsable) return 4;
    if (features & CpuSse41) return 3;
    if (features & CpuSsse3) return 2;
    return features & CpuSse3 ? 1 : 0;
}

int VariantOfFeatures(uint64_t features) {
    return LevelOfFeatures(features) == 2 && features & CpuMovbe;
}

DspStatus DspLibInit() {
    CpuLevel = LevelOfFeatures(FeatureWord());
    CpuLevelVariant = VariantOfFeatures(FeatureWord());
    return DspIsGenuineIntel() ? DspOk : DspOtherVendor;
}

DspStatus DspSetLevelByCode(int32_t code) {
    constexpr struct {
        int32_t code, level, variant = 0;
    } kCodes[] = {{-1, 0}, {0, 0},  {96, 0}, {32, 1}, {66, 1}, {33, 2}, {34, 2}, {36, 2, 1},
                  {67, 2}, {35, 3}, {37, 3}, {38, 3}, {68, 3}, {69, 3}, {70, 4}};
    for (const auto& known : kCodes) {
        if (known.code != code || known.level > LevelOfFeatures(FeatureWord())) continue;
        CpuLevel = known.level;
        CpuLevelVariant = known.variant;
        return DspOk;
    }
    return DspUnknownProcessor;
}

DspStatus DspGetCpuFeatures(uint64_t* mask, uint32_t* regs) {
    if (!mask) return DspNullPointer;
    if (regs) {
        bool chosen = std::memcmp(mask, "getinfoa", sizeof *mask) == 0;
        CpuidRegisters leaf = chosen ? DspCpuid(regs[0], regs[2]) : DspCpuid(1);
        std::memcpy(regs, &leaf, sizeof leaf);
    }
    *mask = FeatureWord();
    return DspOk;
}
