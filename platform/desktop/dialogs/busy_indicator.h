// Shows that the program is at work: of a row of blocks one is lit, and goes to and fro. The
// window's text stands over them.
#pragma once

#include "platform/desktop/controls/control.h"

namespace platform {

class BusyIndicator : public NativeControl {
 public:
    BusyIndicator() : NativeControl(u"Busy") {}

    bool Create(uint32_t style, const RECT& rect, CWnd* parent, uint32_t id) override;
    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    std::u16string Describe() const override;  // which block is lit, from 0

 private:
    void paint_event(HDC dc) override;

    int lit_ = 0, step_ = 1;
};

}  // namespace platform
