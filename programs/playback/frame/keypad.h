// What the keys of a recorder's keypad do in the playback console, and what the keypad shows of it.
#pragma once

#include "app/panels/consoles/keypad.h"

namespace zn {

class PlbFrame;

class PlbKeypad : public Keypad {
 public:
    explicit PlbKeypad(PlbFrame& frame);

    void report_selected_camera() const { report_camera(selected_camera()); }

 private:
    KeypadStatus status() const override;
    int selected_camera() const override;
    int division() const override;
    void choose_camera(int camera) override;
    void other_key(const PKB_KPD_CMD_ASK& key) override;

    PlbFrame& console_;
};

// Where a turn of the jog dial moves the cursor: by the square of `amount` in seconds, but not out
// of its day.
utime jogged(utime time, bool forward, int32_t amount);

}  // namespace zn
