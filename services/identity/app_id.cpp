#include "services/identity/app_id.h"

namespace zn {
namespace {

struct IdField {
    int shift, width;

    uint32_t mask() const { return ((1u << width) - 1) << shift; }
    uint32_t of(uint32_t id) const { return (id & mask()) >> shift; }
    uint32_t replaced(uint32_t id, uint32_t value) const { return (id & ~mask()) | value << shift; }
};

constexpr IdField kFamily{26, 6}, kOem{18, 8}, kProject{12, 6}, kEdition{6, 6}, kApplication{0, 6};

constexpr uint32_t kLastOem = 8;

uint32_t own_id = 0;

}  // namespace

void SetZnAppId(ZnBem family, ZnOem oem, ZnPrj project, ZnEdt edition, ZnApp application) {
    own_id = family << kFamily.shift | oem << kOem.shift | project << kProject.shift |
             edition << kEdition.shift | application << kApplication.shift;
}

uint32_t GetZnAppId() { return own_id; }
int IsZnAppId(uint32_t id) { return id == own_id; }

ZnBem GetZnBem(uint32_t id) { return ZnBem(kFamily.of(id)); }
ZnOem GetZnOem(uint32_t id) { return ZnOem(kOem.of(id)); }
ZnPrj GetZnPrj(uint32_t id) { return ZnPrj(kProject.of(id)); }
ZnEdt GetZnEdt(uint32_t id) { return ZnEdt(kEdition.of(id)); }
ZnApp GetZnApp(uint32_t id) { return ZnApp(kApplication.of(id)); }

uint32_t GetZnAppId(ZnBem family) { return kFamily.replaced(own_id, family); }
uint32_t GetZnAppId(ZnOem oem) { return kOem.replaced(own_id, oem); }
uint32_t GetZnAppId(ZnPrj project) { return kProject.replaced(own_id, project); }
uint32_t GetZnAppId(ZnEdt edition) { return kEdition.replaced(own_id, edition); }
uint32_t GetZnAppId(ZnApp application) { return kApplication.replaced(own_id, application); }

ZNVER GetZnsVersion(uint32_t id) {
    ZNVER version{};
    const ZnOem oem = GetZnOem(id);
    if (oem == kOemKro) {
        ver_get_kro_zns(&version);
    } else if (oem == kOemPim) {
        ver_get_pim_zns(&version);
    } else if (oem != kOemNone && oem != kOemVyr && oem <= kLastOem) {
        ver_get_zns(&version);
    }
    return version;
}

ZNVER GetCmsVersion(uint32_t id) {
    ZNVER version{};
    const ZnOem oem = GetZnOem(id);
    if (IsZnBem(id, kFamilyOwn) && oem != kOemNone && oem != kOemKro && oem <= kLastOem) {
        ver_get_zncms(&version);
    }
    if (IsZnBem(id, kFamilyKro) && oem == kOemKro) ver_get_kro_cms(&version);
    if (IsZnBem(id, kFamilyKro) && oem == kOemPim) ver_get_pim_cms(&version);
    return version;
}

int ChToDiv(int channels) {
    constexpr struct {
        int channels, division;
    } kDivisions[] = {{4, 4}, {8, 9}, {16, 16}, {32, 33}, {64, 64}};
    for (const auto& row : kDivisions) {
        if (row.channels == channels) return row.division;
    }
    return -1;
}

}  // namespace zn
