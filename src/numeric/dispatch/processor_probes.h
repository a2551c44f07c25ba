#pragma once
#include "numeric/dispatch/cpuid.h"

// What the processor is, and the floating-point environment of the calling thread.

/// Fields of the identification leaves; those called has... hold 0 or 1.
struct CpuInfo {
    uint32_t family, stepping, model, processorType;
    uint32_t featureFlags, cacheDescriptors1, cacheDescriptors2;
    uint32_t hasMmx, hasSse, hasSse2, hasMultipleLogical, hasSse3, hasLongMode, hasSsse3;
    uint32_t coresPerPackage;
    uint32_t hasSse41, hasSse42;
    uint32_t extendedFamily, extendedModel;
    uint32_t hasMovbe, hasAvx, hasOsxsave;
};
void CpuGetInfo(CpuInfo* info);

/// 1 when leaf 1 has this bit.
template <uint32_t CpuidRegisters::*word, int bit>
uint32_t CpuHas() {
    return Bit(DspCpuid(1).*word, bit);
}
inline constexpr auto CpuHasTsc = CpuHas<&CpuidRegisters::edx, 4>;
inline constexpr auto CpuHasMmx = CpuHas<&CpuidRegisters::edx, 23>;
inline constexpr auto CpuHasSse = CpuHas<&CpuidRegisters::edx, 25>;
inline constexpr auto CpuHasSse2 = CpuHas<&CpuidRegisters::edx, 26>;
inline constexpr auto CpuHasSse3 = CpuHas<&CpuidRegisters::ecx, 0>;
inline constexpr auto CpuHasSsse3 = CpuHas<&CpuidRegisters::ecx, 9>;
inline constexpr auto CpuHasSse41 = CpuHas<&CpuidRegisters::ecx, 19>;
inline constexpr auto CpuHasSse42 = CpuHas<&CpuidRegisters::ecx, 20>;
inline constexpr auto CpuHasMovbe = CpuHas<&CpuidRegisters::ecx, 22>;
uint32_t CpuHasMultipleLogical();
uint32_t CpuHasLongMode();
uint32_t CpuHasDenormalsAreZero();
uint32_t CpuGetCoresPerPackage();
uint64_t CpuReadTimeStamp();

// The SSE control and status register. Setters return the value from before.
constexpr uint32_t kMxcsrRounding = 0x6000;
uint32_t FpuGetMxcsr();
void FpuLoadMxcsr(uint32_t value);
/// Loads the processor's default: round to nearest, nothing flushed, all exceptions masked.
uint32_t FpuResetMxcsr();
uint32_t FpuSetMxcsrMasked(uint32_t value, uint32_t mask);
/// `rc` stands where the register has it.
uint32_t FpuSetMxcsrRounding(uint32_t rc);

// The x87 control and status words. Setters return the value from before.
uint16_t FpuGetX87Control();
void FpuLoadX87Control(uint16_t value);
uint16_t FpuSetX87ControlMasked(uint16_t value, uint16_t mask);
/// Writes only when the masked bits differ from `value`, which must lie within the mask.
uint16_t FpuSetX87ControlIfChanged(uint16_t value, uint16_t mask);
uint16_t FpuGetX87Status();
uint16_t FpuGetClearX87Status();

/// The same settings and flags in a layout that no processor dictates.
enum FpuPortableFlags : uint32_t {
    FpuInexact = 0x1,
    FpuUnderflow = 0x2,
    FpuOverflow = 0x4,
    FpuZeroDivide = 0x8,
    FpuInvalid = 0x10,
    FpuDenormal = 0x80000,
    FpuRounding = 0x300,  // 0 to nearest, then down, up, towards zero
    FpuPrecision = 0x30000,
    FpuPrecision53 = 0x10000,
    FpuPrecision24 = 0x20000,
    FpuAffineInfinity = 0x40000,
};
/// Changes the masked settings and returns all of them.
uint32_t FpuControlPortable(uint32_t value, uint32_t mask);
uint32_t FpuStatusPortable();
/// The flags from before they are cleared.
uint32_t FpuClearStatusPortable();

uint32_t FpuIsNaN_F64(double x);
uint32_t FpuIsFinite_F64(double x);
