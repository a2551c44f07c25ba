#pragma once
#include <cpuid.h>

#include <cstdint>

/// The four registers of one identification leaf.
struct CpuidRegisters {
    uint32_t eax = 0, ebx = 0, ecx = 0, edx = 0;
};

inline CpuidRegisters DspCpuid(uint32_t leaf, uint32_t subleaf = 0) {
    CpuidRegisters r;
    __cpuid_count(leaf, subleaf, r.eax, r.ebx, r.ecx, r.edx);
    return r;
}

/// Every x86-64 processor can identify itself.
constexpr bool DspHasCpuid() {
    return true;
}

inline uint32_t DspMaxCpuidLeaf() {
    return DspCpuid(0).eax;
}

inline bool DspIsGenuineIntel() {
    CpuidRegisters r = DspCpuid(0);
    return r.ebx == 0x756E6547 && r.edx == 0x49656E69 && r.ecx == 0x6C65746E;  // GenuineIntel
}

inline constexpr bool Bit(uint32_t word, int bit) {
    return word >> bit & 1;
}

/// Whether the processor has AVX and the operating system saves its registers.
inline bool DspAvxUsable() {
    uint32_t ecx = DspCpuid(1).ecx;
    if (!Bit(ecx, 27) || !Bit(ecx, 28)) return false;
    uint32_t low, high;
    __asm__("xgetbv" : "=a"(low), "=d"(high) : "c"(0));
    return (low & 6) == 6;
}
