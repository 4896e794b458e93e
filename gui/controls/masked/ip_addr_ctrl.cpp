#include "gui/controls/masked/ip_addr_ctrl.h"

#include <algorithm>

#include "gui/controls/fields/edit.h"

namespace zn {
namespace {

constexpr int kBytes = 4, kMostByte = 255;
constexpr int kGapAtDots = 2;

}  // namespace

void IpAddrCtrl::OnInit(InitEvent* event) {
    MaskEdit::OnInit(event);
    gap_ = kGapAtDots;
    SetFormat(u"###.###.###.###", u'#', kDigits);
}

// Takes at most 255 of each field, because Enter can confirm a dialog while a field still holds
// more.
void IpAddrCtrl::GetIpv4(uint32_t& address) const {
    address = 0;
    for (int field = 0; field < kBytes; ++field)
        address = address << 8 | std::clamp(field_number(field, 0), 0, kMostByte);
}

void IpAddrCtrl::SetIpv4(uint32_t address) {
    for (int field = 0; field < kBytes; ++field)
        SetFieldText(field, address >> 8 * (kBytes - 1 - field) & kMostByte);
}

void IpAddrCtrl::OnEditNotify(int item, uint32_t code) {
    const int field = Index2Field(item);
    if (code == EN_KILLFOCUS && field_number(field, 0) > kMostByte) SetFieldText(field, kMostByte);
}

}  // namespace zn
