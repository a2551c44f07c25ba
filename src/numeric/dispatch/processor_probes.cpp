#include "numeric/dispatch/processor_probes.h"

#include <x86intrin.h>

#include <cmath>
#include <cstring>

void CpuGetInfo(CpuInfo* info) {
    const CpuidRegisters features = DspCpuid(1), caches = DspCpuid(2);
    const uint32_t version = features.eax;
    *info = {
        .family = version >> 8 & 15,
        .stepping = version & 15,
        .model = version >> 4 & 15,
        .processorType = version >> 12 & 3,
        .featureFlags = features.edx,
        .cacheDescriptors1 = caches.eax,
        .cacheDescriptors2 = caches.edx,
        .hasMmx = CpuHasMmx(),
        .hasSse = CpuHasSse(),
        .hasSse2 = CpuHasSse2(),
        .hasMultipleLogical = CpuHasMultipleLogical(),
        .hasSse3 = CpuHasSse3(),
        .hasLongMode = CpuHasLongMode(),
        .hasSsse3 = CpuHasSsse3(),
        .coresPerPackage = CpuGetCoresPerPackage(),
        .hasSse41 = CpuHasSse41(),
        .hasSse42 = CpuHasSse42(),
        .extendedFamily = version >> 20 & 255,
        .extendedModel = version >> 16 & 15,
        .hasMovbe = CpuHasMovbe(),
        .hasAvx = Bit(features.ecx, 28),
        .hasOsxsave = Bit(features.ecx, 27),
    };
}

uint32_t CpuHasMultipleLogical() {
    const CpuidRegisters leaf = DspCpuid(1);
    return Bit(leaf.edx, 28) && (leaf.ebx >> 16 & 255) > 1;
}

uint32_t CpuHasLongMode() {
    return DspCpuid(0x80000000).eax >= 0x80000001 && Bit(DspCpuid(0x80000001).edx, 29);
}

uint32_t CpuHasDenormalsAreZero() {
    alignas(16) char image[512] = {};
    _fxsave(image);
    uint32_t mask;
    std::memcpy(&mask, image + 28, sizeof mask);
    return Bit(mask, 6);
}

uint32_t CpuGetCoresPerPackage() {
    return int32_t(DspMaxCpuidLeaf()) < 4 ? 1 : (DspCpuid(4).eax >> 26) + 1;
}

uint64_t CpuReadTimeStamp() {
    return __rdtsc();
}

uint32_t FpuGetMxcsr() {
    return _mm_getcsr();
}
void FpuLoadMxcsr(uint32_t value) {
    _mm_setcsr(value);
}

uint32_t FpuResetMxcsr() {
    return FpuSetMxcsrMasked(0x1F80, ~0u);
}

uint32_t FpuSetMxcsrMasked(uint32_t value, uint32_t mask) {
    const uint32_t old = _mm_getcsr();
    _mm_setcsr((old & ~mask) | (value & mask));
    return old;
}

uint32_t FpuSetMxcsrRounding(uint32_t rc) {
    const uint32_t old = _mm_getcsr();
    if ((old & kMxcsrRounding) != rc) _mm_setcsr((old & ~kMxcsrRounding) | rc);
    return old;
}

uint16_t FpuGetX87Control() {
    uint16_t control;
    __asm__ volatile("fnstcw %0" : "=m"(control));
    return control;
}

void FpuLoadX87Control(uint16_t value) {
    __asm__ volatile("fldcw %0" : : "m"(value));
}

uint16_t FpuSetX87ControlMasked(uint16_t value, uint16_t mask) {
    const uint16_t old = FpuGetX87Control();
    FpuLoadX87Control(uint16_t((old & ~mask) | (value & mask)));
    return old;
}

uint16_t FpuSetX87ControlIfChanged(uint16_t value, uint16_t mask) {
    const uint16_t old = FpuGetX87Control();
    if ((old & mask) != value) FpuLoadX87Control(uint16_t((old & ~mask) | value));
    return old;
}

uint16_t FpuGetX87Status() {
    uint16_t status;
    __asm__ volatile("fnstsw %0" : "=m"(status));
    return status;
}

uint16_t FpuGetClearX87Status() {
    const uint16_t status = FpuGetX87Status();
    __asm__ volatile("fnclex");
    return status;
}

namespace {

struct Pair {
    uint32_t portable, x87;
};
// Flags raised in the status word, and exceptions masked in the control word.
constexpr Pair kExceptions[] = {{FpuInexact, 0x20},   {FpuUnderflow, 0x10}, {FpuOverflow, 0x08},
                                {FpuZeroDivide, 0x4}, {FpuInvalid, 0x01},   {FpuDenormal, 0x02}};

uint32_t PortableExceptions(uint32_t word) {
    uint32_t portable = 0;
    for (const Pair& flag : kExceptions)
        if (word & flag.x87) portable |= flag.portable;
    return portable;
}

}  // namespace

uint32_t FpuControlPortable(uint32_t value, uint32_t mask) {
    const uint32_t old = FpuGetX87Control();
    const uint32_t precision = old & 0x300;
    uint32_t current = PortableExceptions(old) | (old >> 10 & 3) << 8;
    if (precision == 0) current |= FpuPrecision24;
    if (precision == 0x200) current |= FpuPrecision53;
    if (old & 0x1000) current |= FpuAffineInfinity;

    const uint32_t wanted = (value & mask) | (current & ~mask);
    uint32_t control = (wanted & FpuRounding) << 2;
    for (const Pair& exception : kExceptions)
        if (wanted & exception.portable) control |= exception.x87;
    if (!(wanted & FpuPrecision)) control |= 0x300;
    if ((wanted & FpuPrecision) == FpuPrecision53) control |= 0x200;
    if (wanted & FpuAffineInfinity) control |= 0x1000;
    FpuLoadX87Control(uint16_t(control));
    return wanted;
}

uint32_t FpuStatusPortable() {
    return PortableExceptions(FpuGetX87Status());
}
uint32_t FpuClearStatusPortable() {
    return PortableExceptions(FpuGetClearX87Status());
}

uint32_t FpuIsNaN_F64(double x) {
    return std::isnan(x);
}
uint32_t FpuIsFinite_F64(double x) {
    return std::isfinite(x);
}
