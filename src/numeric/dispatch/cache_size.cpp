#include <algorithm>

#include "numeric/dispatch/cpuid.h"
#include "numeric/dispatch/processor_level.h"

namespace {

struct CacheDescriptor {
    uint8_t code;
    int32_t kilobytes;
};

// Largest first, so that the first one found is the processor's largest cache.
constexpr CacheDescriptor DspCacheSizeTable[] = {
    {0xEC, 24576}, {0xEB, 18432}, {0x4D, 16384}, {0xEA, 12288}, {0x4C, 12288}, {0xE4, 8192}, {0xDE, 8192},
    {0x4B, 8192},  {0x47, 8192},  {0x4E, 6144},  {0x4A, 6144},  {0xE3, 4096},  {0xDD, 4096}, {0xD8, 4096},
    {0x49, 4096},  {0x29, 4096},  {0x46, 4096},  {0x48, 3072},  {0xE2, 2048},  {0xDC, 2048}, {0xD7, 2048},
    {0xD2, 2048},  {0x25, 2048},  {0x7D, 2048},  {0x85, 2048},  {0x45, 2048},  {0xD6, 1024}, {0xD1, 1024},
    {0x23, 1024},  {0x87, 1024},  {0x7C, 1024},  {0x78, 1024},  {0x84, 1024},  {0x44, 1024}, {0xD0, 512},
    {0x22, 512},   {0x7B, 512},   {0x80, 512},   {0x86, 512},   {0x3E, 512},   {0x7F, 512},  {0x83, 512},
    {0x43, 512},   {0x3D, 384},   {0x21, 256},   {0x7A, 256},   {0x82, 256},   {0x3C, 256},  {0x3F, 256},
    {0x42, 256},   {0x3A, 192},   {0x79, 128},   {0x39, 128},   {0x3B, 128},   {0x41, 128},
};

/// Size from the one-byte descriptors that processors without leaf 4 report, or 0.
int32_t DspLegacyCacheSize() {
    CpuidRegisters leaf = DspCpuid(2);
    if ((leaf.eax & 0xFF) != 1) return 0;
    uint32_t words[] = {leaf.eax & ~0xFFu, leaf.ebx, leaf.ecx, leaf.edx};
    auto reported = [&](uint8_t code) {
        for (uint32_t word : words)
            for (int shift = 0; shift < 32 && !Bit(word, 31); shift += 8)
                if ((word >> shift & 0xFF) == code) return true;
        return false;
    };
    for (const CacheDescriptor& cache : DspCacheSizeTable)
        if (reported(cache.code)) return cache.kilobytes * 1024;
    return 0;
}

int32_t LargestCache() {
    constexpr uint32_t kInstructions = 2;
    int32_t largest = 0;
    for (uint32_t i = 0; i < 32; ++i) {
        CpuidRegisters cache = DspCpuid(4, i);
        uint32_t type = cache.eax & 31;
        if (type == 0) break;
        if (type == kInstructions) continue;
        uint32_t ways = (cache.ebx >> 22) + 1, partitions = (cache.ebx >> 12 & 0x3FF) + 1;
        uint32_t line = (cache.ebx & 0xFFF) + 1, sets = cache.ecx + 1;
        largest = std::max(largest, int32_t(ways * partitions * line * sets));
    }
    return largest;
}

struct Probe {
    DspStatus status = DspNoProcessorInfo;
    int32_t bytes = 0;

    Probe() {
        if (!DspHasCpuid() || DspMaxCpuidLeaf() < 2 || !DspIsGenuineIntel()) return;
        bytes = DspMaxCpuidLeaf() >= 4 ? LargestCache() : DspLegacyCacheSize();
        status = bytes ? DspOk : DspNoCacheSize;
    }
};

}  // namespace

DspStatus DspGetMaxCacheSize(int32_t* bytes) {
    if (!bytes) return DspNullPointer;
    static const Probe probe;
    *bytes = probe.bytes;
    return probe.status;
}
