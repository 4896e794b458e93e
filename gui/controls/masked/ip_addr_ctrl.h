// An IPv4 address in four fields.
#pragma once

#include "gui/controls/masked/mask_edit.h"

namespace zn {

class IpAddrCtrl : public MaskEdit {
 public:
    IpAddrCtrl() : MaskEdit(kCtrlIpAddress) {}

    // The first field is the highest byte. An empty one is 0.
    void GetIpv4(uint32_t& address) const;
    void SetIpv4(uint32_t address);
    std::u16string GetIpText() const { return GetText(); }
    int SetIpText(const char16_t* text) { return SetText(text); }

    void OnInit(InitEvent* event) override;

 private:
    void OnEditNotify(int item, uint32_t code) override;
};

}  // namespace zn
