// IDP_PTZ: turns the camera that the frame has chosen. All goes out as kCmdPtz; the frame knows
// which camera that is, and whether the user may.
#pragma once

#include <set>
#include <vector>

#include "app/panels/ptz/tour.h"
#include "gui/engine/panels/panel.h"

namespace zn {

class PtzPanel : public Panel {
 public:
    // From 1; 0 is none. Another one first ends a movement, a tour and the menu, so the frame
    // calls this while its commands still go to the camera before.
    void SetPtzNum(int number);
    int GetPtzNum() const { return number_; }

    uint8_t GetSpotOutState() const;  // 0x0F for the first output, 0xF0 for the second
    void SetSpotOutBtnState(int output, int on);

    // As the buttons do.
    void SpotOutFromKpd(int output);
    void RunTourFromKpd(int number);
    void OnPtzModeRestore();

    // For whoever else moves the camera.
    void StopTour();

    void OnInit(InitEvent* event) override;
    void OnWndPosChanged(WndPosEvent* event) override;
    void onIdleUpdUI() override;
    int OnCommand(CmdEvent* event) override;
    int OnTimer(TimerEvent* event) override;

 private:
    bool begin_move(uint32_t button);
    void end_move();
    void click(uint32_t button);
    void close_menu();
    void end_lesson();
    void switch_aux();   // the one of the typed number
    int typed_number();  // 0, with the field marked, unless it is one that a camera knows
    void walk_on();

    int number_ = 0;
    HWND held_ = nullptr;  // the button whose movement runs
    std::set<int> aux_on_;
    int taught_ = 0;  // the pattern that is being recorded
    std::vector<TourStop> tour_;
    size_t next_stop_ = 0;
};

PtzPanel* GetPtzPanel();  // null when the frame has none

}  // namespace zn
