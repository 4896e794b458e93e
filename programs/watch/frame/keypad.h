// The keypad's keys in the watch console: its commands, choosing a camera, and turning it.
#pragma once

#include "app/panels/consoles/keypad.h"

namespace zn {

class PtzPanel;
class WchFrame;

class WatchKeypad : public Keypad {
 public:
    explicit WatchKeypad(WchFrame& frame);

    // Ends what a key has begun: the release may come when another camera is selected.
    void end_move();
    void leave_camera();  // also what it is being taught

 private:
    KeypadStatus status() const override;
    int selected_camera() const override;
    int division() const override;
    void choose_camera(int camera) override;
    void other_key(const PKB_KPD_CMD_ASK& key) override;

    void move_lens(uint32_t key);
    void use_number(PtzPanel& panel, const PKB_KPD_CMD_ASK& key);

    WchFrame& frame_;
    uint32_t moving_key_ = 0;  // whose movement goes on
    int taught_pattern_ = 0;
};

}  // namespace zn
