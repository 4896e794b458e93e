// IDP_PTZ: its buttons, and a keypad's keys, turn the camera that the frame has chosen. The panel
// sends what is meant for the camera as kCmdPtz; the frame knows which camera that is, and whether
// the user may turn it.
#pragma once

#include <set>
#include <vector>

#include "app/panels/ptz/tour.h"
#include "gui/engine/panels/panel.h"
#include "services/packets/keypad_ptz.h"

namespace zn {

class PtzPanel : public Panel {
 public:
    // Chooses the camera, from 1; 0 is none. First ends what the previous camera is in the middle
    // of. So the frame calls this while commands still go to the previous camera.
    void SetPtzNum(int number);
    int GetPtzNum() const { return number_; }

    uint8_t GetSpotOutState() const;  // bits 0x0F for the first output, 0xF0 for the second
    void SetSpotOutBtnState(int output, int on);

    // These do the same as the panel's buttons.
    void SpotOutFromKpd(int output);
    void RunTourFromKpd(int number);
    void OnPtzModeRestore();

    // Does for this camera what a keypad's key (a KeypadCommand) asks.
    void PressKey(uint32_t key, const KeypadMove& data);

    // Call this before the camera is moved in another way.
    void StopTour();

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    int OnCommand(CmdEvent* event) override;
    int OnTimer(TimerEvent* event) override;

 private:
    bool press(uint32_t button);
    void begin_move(PtzCommand command, uint32_t mover);
    void end_move();
    void end_tasks();  // a tour, the menu, and a pattern that is being recorded
    void click(uint32_t button);
    void record_pattern(int number);  // or ends the one that is being recorded
    void switch_aux();                // the auxiliary output with the typed number
    int typed_number();  // 0 for a number that is not 1 to 255; the field then gets the focus
    void move_lens(uint32_t key);
    void walk_on();

    int number_ = 0;
    uint32_t mover_ = 0;                    // the button or the keypad's key whose movement runs
    std::set<std::pair<int, int>> aux_on_;  // cameras with their auxiliary outputs
    int taught_ = 0;                        // the pattern that is being recorded
    std::vector<TourStop> tour_;
    size_t next_stop_ = 0;
};

PtzPanel* GetPtzPanel();  // null when the frame has none

}  // namespace zn
