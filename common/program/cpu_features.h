// What the processor can do, as a word of flags. Only programs outside the suite use it.
#pragma once

#include <cstdint>

namespace zn {

enum CpuFeature : uint32_t {
    kCpuId = 0x1,
    kCpuBasicLeaf = 0x2,
    kCpuExtendedLeaf = 0x4,
    kCpuTimeStamp = 0x10,
    kCpuMmx = 0x20,
    kCpuConditionalMove = 0x40,
    kCpu3dNow = 0x80,
    kCpu3dNowExtended = 0x100,
    kCpuMmxExtended = 0x200,
    kCpuSse = 0x400,
    kCpuK6 = 0x800,
    kCpuRangeRegisters = 0x1000,
    kCpuSseState = 0x2000,
    kCpuSse2 = 0x4000,
};

uint32_t GetCpuFeatureFlags();

}  // namespace zn
