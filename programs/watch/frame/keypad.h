// The keypad's keys in the watch console: its commands, choosing a camera, and turning it.
#pragma once

#include "app/panels/consoles/keypad.h"

namespace zn {

class PtzPanel;
class WchFrame;

class WatchKeypad : public Keypad {
 public:
    explicit WatchKeypad(WchFrame& frame);

    // Ends a movement of the lens that a key has begun.
    void stop_lens();

 private:
    KeypadStatus status() const override;
    int selected_camera() const override;
    int division() const override;
    void choose_camera(int camera) override;
    void other_key(const PKB_KPD_CMD_ASK& key) override;

    void move_lens(uint32_t key);
    void use_number(PtzPanel& panel, const PKB_KPD_CMD_ASK& key);

    WchFrame& frame_;
    uint32_t lens_key_ = 0;  // whose movement runs
    bool teaches_pattern_ = false;
};

}  // namespace zn
