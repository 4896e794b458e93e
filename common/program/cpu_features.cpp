#include "common/program/cpu_features.h"

#if defined(__x86_64__) || defined(__i386__)
#include <cpuid.h>

#include <cstring>
#endif

namespace zn {
namespace {

#if defined(__x86_64__) || defined(__i386__)

struct Bit {
    int bit;  // in EDX
    uint32_t flags;
};

constexpr Bit kBasicBits[] = {
    {4, kCpuTimeStamp},
    {12, kCpuRangeRegisters},
    {15, kCpuConditionalMove},
    {23, kCpuMmx},
    {25, kCpuSse | kCpuSseState | kCpuMmxExtended},
    {26, kCpuSse2},
};
constexpr Bit kExtendedBits[] = {{31, kCpu3dNow}};
constexpr Bit kAmdBits[] = {{22, kCpuMmxExtended}, {30, kCpu3dNowExtended}};

template <size_t N>
uint32_t flags_of(const Bit (&bits)[N], unsigned edx) {
    uint32_t flags = 0;
    for (const Bit& b : bits) {
        if (edx >> b.bit & 1) flags |= b.flags;
    }
    return flags;
}

uint32_t detect() {
    unsigned eax, ebx, ecx, edx;
    if (!__get_cpuid(0, &eax, &ebx, &ecx, &edx)) return 0;
    const unsigned vendor[] = {ebx, edx, ecx};
    const bool amd = memcmp(vendor, "AuthenticAMD", sizeof vendor) == 0;
    uint32_t flags = kCpuId;
    if (__get_cpuid(1, &eax, &ebx, &ecx, &edx)) {
        flags |= kCpuBasicLeaf | flags_of(kBasicBits, edx);
        const unsigned model = eax & 0xFFF;
        if (amd && model >= 0x588 && model <= 0x5FF) flags |= kCpuK6;
    }
    if (__get_cpuid(0x80000001, &eax, &ebx, &ecx, &edx)) {
        flags |= kCpuExtendedLeaf | flags_of(kExtendedBits, edx);
        if (amd) flags |= flags_of(kAmdBits, edx);
    }
    return flags;
}

#else

uint32_t detect() { return 0; }

#endif

}  // namespace

uint32_t GetCpuFeatureFlags() {
    static const uint32_t flags = detect();
    return flags;
}

}  // namespace zn
