#include "numeric/dispatch/processor_level.h"

#include <gtest/gtest.h>

#include "numeric/dispatch/cpuid.h"
#include "numeric/dispatch/memory.h"

TEST(ProcessorLevel, FollowsTheFeatures) {
    struct {
        uint64_t features;
        int level, variant = 0;
    } cases[] = {
        {CpuSse2, 0},
        {CpuSse3, 1},
        {CpuSse3 | CpuSsse3 | CpuMovbe, 2, 1},
        {CpuSse3 | CpuSsse3, 2},
        {CpuSse3 | CpuSsse3 | CpuSse41 | CpuMovbe, 3},
        {CpuSse3 | CpuSsse3 | CpuSse41 | CpuAvx, 3},  // the system does not save the registers
        {CpuSse3 | CpuSsse3 | CpuSse41 | CpuAvx | CpuAvxUsable, 4},
    };
    for (auto& c : cases) {
        EXPECT_EQ(LevelOfFeatures(c.features), c.level) << c.features;
        EXPECT_EQ(VariantOfFeatures(c.features), c.variant) << c.features;
    }
}

TEST(ProcessorLevel, CodesForceOnlyLevelsThatRunHere) {
    uint64_t features = 0;
    ASSERT_EQ(DspGetCpuFeatures(&features, nullptr), DspOk);
    int chosen = CpuLevel, highest = LevelOfFeatures(features);
    EXPECT_EQ(chosen, highest) << "loading chooses the level";
    struct {
        int code, level;
    } cases[] = {{-1, 0}, {66, 1}, {36, 2}, {38, 3}, {70, 4}};
    for (auto& c : cases) {
        CpuLevel = 0;
        EXPECT_EQ(DspSetLevelByCode(c.code), c.level <= highest ? DspOk : DspUnknownProcessor);
        EXPECT_EQ(CpuLevel, c.level <= highest ? c.level : 0);
        if (c.level <= highest) {
            EXPECT_EQ(CpuLevelVariant, c.code == 36);
        }
    }
    CpuLevel = chosen;
    for (int code : {-2, 1, 31, 64, 71, 97, INT32_MIN}) {
        EXPECT_EQ(DspSetLevelByCode(code), DspUnknownProcessor) << code;
        EXPECT_EQ(CpuLevel, chosen);
    }
}

TEST(ProcessorLevel, TellsACacheSizeOrWhyNot) {
    int32_t bytes = -1;
    const DspStatus status = DspGetMaxCacheSize(&bytes);
    EXPECT_EQ(status == DspNoProcessorInfo, !DspIsGenuineIntel());
    EXPECT_TRUE(status == DspOk ? bytes >= 16 * 1024 : bytes == 0) << bytes;
    EXPECT_EQ(DspGetMaxCacheSize(nullptr), DspNullPointer);
}

TEST(Memory, BlocksAreAlignedAndRefusalsAreNull) {
    for (int bytes : {1, 31, 32, 33, 1000}) {
        auto* block = static_cast<char*>(DspMalloc(bytes));
        EXPECT_EQ(uintptr_t(block) % 32, 0u);
        std::fill_n(block, bytes, 'x');  // the sanitizer watches the ends
        DspFree(block);
    }
    EXPECT_EQ(DspMalloc(0), nullptr);
    EXPECT_EQ(DspMalloc(-5), nullptr);
    DspFree(nullptr);
}
