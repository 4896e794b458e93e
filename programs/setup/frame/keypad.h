// What the keys of a recorder's keypad do in the setup console, and what the keypad is told about
// it.
#pragma once

#include "app/panels/consoles/keypad.h"

namespace zn {

class LivePreview;

class SetupKeypad : public Keypad {
 public:
    SetupKeypad(const CWnd& frame, const LivePreview& preview);

 private:
    KeypadStatus status() const override { return kKeypadSetup; }
    int division() const override;  // 1, for one picture, while the preview is shown; otherwise -1

    const LivePreview& preview_;
};

}  // namespace zn
