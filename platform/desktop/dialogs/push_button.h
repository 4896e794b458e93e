// A button for the platform's own dialogs, which have no skin.
#pragma once

#include "platform/desktop/controls/control.h"

namespace platform {

// The one with the id IDOK is the dialog's main button.
class PushButton : public NativeControl {
 public:
    PushButton() : NativeControl(u"Button") {}

 private:
    void paint_event(HDC dc) override;
    void press_event(POINT, uint32_t, bool) override;
    void release_event(POINT at) override;
    void key_event(uint32_t key) override;
    bool wants_key(uint32_t key) const override { return key == VK_RETURN; }
};

}  // namespace platform
