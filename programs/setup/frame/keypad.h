// What a recorder's keypad does in the setup console, and what it is told of it.
#pragma once

#include "app/panels/consoles/keypad.h"

namespace zn {

class LivePreview;

class SetupKeypad : public Keypad {
 public:
    SetupKeypad(const CWnd& frame, const LivePreview& preview);

 private:
    KeypadStatus status() const override { return kKeypadSetup; }
    int division() const override;  // that of the preview

    const LivePreview& preview_;
};

}  // namespace zn
