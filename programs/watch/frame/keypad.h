// What a keypad's keys do in the watch console: they run its commands and choose a camera. The keys
// that turn a camera go to the PTZ panel.
#pragma once

#include "app/panels/consoles/keypad.h"

namespace zn {

class WchFrame;

class WatchKeypad : public Keypad {
 public:
    explicit WatchKeypad(WchFrame& frame);

 private:
    KeypadStatus status() const override;
    int selected_camera() const override;
    int division() const override;
    void choose_camera(int camera) override;
    void other_key(const PKB_KPD_CMD_ASK& key) override;

    WchFrame& frame_;
};

}  // namespace zn
