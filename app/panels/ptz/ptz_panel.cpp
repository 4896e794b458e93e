#include "app/panels/ptz/ptz_panel.h"

#include <utility>

#include "app/panels/shared/panel_help.h"
#include "config/setup_types.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"

namespace zn {
namespace {

constexpr uint32_t kTourTimer = 0x4000, kLensTimer = 0x4001;
constexpr int kSlowest = 1, kUsualSpeed = 3, kFastest = 10, kLargestNumber = 255;

struct Action {
    const char16_t* button;
    PtzCommand command;
};
// These run while their button is held.
constexpr Action kMoves[] = {
    {u"IDC_PTZ_UP", kPtzUp},
    {u"IDC_PTZ_DOWN", kPtzDown},
    {u"IDC_PTZ_LEFT", kPtzLeft},
    {u"IDC_PTZ_RIGHT", kPtzRight},
    {u"IDC_PTZ_LEFT_UP", kPtzLeftUp},
    {u"IDC_PTZ_LEFT_DOWN", kPtzLeftDown},
    {u"IDC_PTZ_RIGHT_UP", kPtzRightUp},
    {u"IDC_PTZ_RIGHT_DOWN", kPtzRightDown},
    {u"IDC_PTZ_ZOOM_IN", kPtzZoomIn},
    {u"IDC_PTZ_ZOOM_OUT", kPtzZoomOut},
    {u"IDC_PTZ_FOCUS_IN", kPtzFocusIn},
    {u"IDC_PTZ_FOCUS_OUT", kPtzFocusOut},
    {u"IDC_PTZ_IRIS_OPEN", kPtzIrisOpen},
    {u"IDC_PTZ_IRIS_CLOSE", kPtzIrisClose},
};
// These take the typed number.
constexpr Action kNumbered[] = {{u"IDC_PTZ_GO", kPtzGoToPreset},
                                {u"IDC_PTZ_SET", kPtzSetPreset},
                                {u"IDC_PTZ_PATTERN", kPtzRunPattern}};

struct Switch {
    const char16_t* button;
    PtzCommand on, off;
};
constexpr char16_t kMenu[] = u"IDC_PTZ_MENU", kTour[] = u"IDC_PTZ_TOUR";
constexpr char16_t kRecord[] = u"IDC_PTZ_RECORD", kAux[] = u"IDC_PTZ_AUX";
constexpr Switch kSwitches[] = {{u"IDC_PTZ_AUTO_PAN", kPtzAutoPanStart, kPtzAutoPanStop},
                                {kMenu, kPtzMenuOn, kPtzMenuOff}};

constexpr const char16_t* kSpots[] = {u"IDC_PTZ_SPOT_1", u"IDC_PTZ_SPOT_2"};

void send(PtzCommand command, int value = 0) { SendCmd(kCmdPtz, command, value); }

}  // namespace

PtzPanel* GetPtzPanel() { return find_panel<PtzPanel>(u"IDP_PTZ"); }

void PtzPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    if (auto* const speed = GetCtrl<SliderCtrl>(u"IDC_PTZ_SPEED")) {
        speed->SetRange(kSlowest, kFastest);
        speed->SetPos(kUsualSpeed);
    }
    SetChildWndText(u"IDC_PTZ_NUMBER", 1);
}

void PtzPanel::SetPtzNum(int number) {
    if (number == number_) return;
    end_move();
    end_tasks();
    for (const Switch& one : kSwitches) check_button(*this, one.button, false);
    number_ = number;
    SetChildWndText(u"IDC_PTZ_NUM", number ? format(u"%02d", number) : u"");
}

void PtzPanel::OnPtzModeRestore() {
    end_tasks();
    mover_ = 0;
    send(kPtzStop);
    SendCmd(kCmdLeavePtz);
}

void PtzPanel::end_tasks() {
    StopTour();
    if (is_checked(*this, kMenu)) click(Id(kMenu));
    if (taught_) record_pattern(0);
}

int PtzPanel::OnCommand(CmdEvent* event) {
    if (event->code == BN_PUSHED || event->code == BN_DOUBLECLICKED) return press(event->id);
    if (event->code != BN_CLICKED) return 0;
    if (event->id == mover_) end_move();
    click(event->id);
    return 1;
}

// ---- Movements

bool PtzPanel::press(uint32_t button) {
    for (const Action& move : kMoves) {
        if (button == Id(move.button)) return StopTour(), begin_move(move.command, button), true;
    }
    return false;
}

void PtzPanel::begin_move(PtzCommand command, uint32_t mover) {
    end_move();
    const auto* const speed = GetCtrl<SliderCtrl>(u"IDC_PTZ_SPEED");
    if (command < kPtzZoomIn) send(kPtzSpeed, speed ? speed->GetPos() : kUsualSpeed);
    send(command);
    mover_ = mover;
}

void PtzPanel::end_move() {
    StopTimer(kLensTimer);
    if (std::exchange(mover_, 0)) send(kPtzStop);
}

// Ends the movement when its button no longer has the mouse. A button says nothing when it is let
// go outside itself, loses the mouse or is hidden.
void PtzPanel::onIdleUpdUI() {
    const CWnd* const held = GetWndItem(mover_);  // null when a keypad's key moves the camera
    if (held && held->m_hWnd != capture_window()) end_move();
    enable_ctrl(*this, u"IDC_PTZ_ENTER", is_checked(*this, kMenu));
    int number = 0;
    GetChildWndText(u"IDC_PTZ_NUMBER", number);
    check_button(*this, kAux, aux_on_.contains({number_, number}));
}

// ---- The other buttons

void PtzPanel::click(uint32_t button) {
    for (const Action& action : kNumbered) {
        const int number = button == Id(action.button) ? typed_number() : 0;
        if (number) StopTour(), send(action.command, number);
    }
    for (const Switch& one : kSwitches) {
        if (button != Id(one.button)) continue;
        const bool on = !is_checked(*this, button);
        if (on) StopTour();
        check_button(*this, button, on);
        send(on ? one.on : one.off);
    }
    if (button == Id(kRecord)) record_pattern(taught_ ? 0 : typed_number());
    if (button == Id(kAux)) switch_aux();
    for (int output = 0; output < std::ssize(kSpots); ++output) {
        if (button == Id(kSpots[output])) SpotOutFromKpd(output);
    }
    if (button == Id(kTour)) RunTourFromKpd(tour_.empty() ? typed_number() : 0);
    if (button == Id(u"IDC_PTZ_ENTER")) send(kPtzMenuEnter);
    if (button == Id(u"IDC_PTZ_CLOSE")) OnPtzModeRestore();
}

void PtzPanel::record_pattern(int number) {
    if (taught_) {
        send(kPtzEndPattern, std::exchange(taught_, 0));
    } else if (number) {
        StopTour();
        send(kPtzBeginPattern, taught_ = number);
    }
    check_button(*this, kRecord, taught_);
}

void PtzPanel::switch_aux() {
    const int number = typed_number();
    if (!number) return;
    const bool on = aux_on_.insert({number_, number}).second;
    if (!on) aux_on_.erase({number_, number});
    send(on ? kPtzAuxOn : kPtzAuxOff, number);
}

int PtzPanel::typed_number() {
    int number = 0;
    GetChildWndText(u"IDC_PTZ_NUMBER", number);
    if (number >= 1 && number <= kLargestNumber) return number;
    if (auto* const field = GetCtrl<Edit>(u"IDC_PTZ_NUMBER")) {
        field->SetFocus();
        field->SetSel(0, -1);
    }
    return 0;
}

uint8_t PtzPanel::GetSpotOutState() const {
    return (is_checked(*this, kSpots[0]) ? 0x0F : 0) | (is_checked(*this, kSpots[1]) ? 0xF0 : 0);
}

void PtzPanel::SetSpotOutBtnState(int output, int on) {
    check_button(*this, kSpots[output != 0], on);
}

void PtzPanel::SpotOutFromKpd(int output) {
    const bool on = !is_checked(*this, kSpots[output != 0]);
    SetSpotOutBtnState(output, on);
    SendCmd(kCmdSpotOutput, output != 0, on);
}

// ---- A keypad's keys

void PtzPanel::PressKey(uint32_t key, const KeypadMove& data) {
    const int number = data.pan_speed;
    if (ends_move(key, data)) return end_move();
    if (key == kKeyMove || is_lens_key(key) || key == kKeyPreset || key == kKeyPattern) StopTour();
    if (key == kKeyMove) {
        if (mover_ != key) end_move();
        steer(data, send);
        mover_ = key;
    }
    if (is_lens_key(key)) move_lens(key);
    for (const auto& [own, passed] : kPassedOn) {
        if (own == key) send(passed, number);
    }
    if (key == kKeyTour) RunTourFromKpd(number);
    if (key == kKeyRecordPattern) record_pattern(number);
    if (key == kKeySpot1 || key == kKeySpot2) SpotOutFromKpd(key - kKeySpot1);
    if (key == kKeyPtzOff) OnPtzModeRestore();
}

// A zoom key starts the zoom, and ends it when it is pressed again. Iris and focus keys make one
// step for each press.
void PtzPanel::move_lens(uint32_t key) {
    const bool zooms = key == kKeyZoomIn || key == kKeyZoomOut;
    if (zooms && key == mover_) return end_move();
    begin_move(lens_command(key), key);
    if (!zooms) StartTimer(kLensTimer, kLensStepMs);
}

// ---- Tours

void PtzPanel::RunTourFromKpd(int number) {
    if (!tour_.empty()) return StopTour();
    cfgSET_PRESET_TOUR tours;
    uint32_t size = 0;
    if (number < 1 || number > kLargestNumber || !current_session() ||
        !current_session()->LoadSyncSetup(kSetupPresetTour, size, &tours))
        return;
    tour_ = tour_round(tours, number_ - 1, number);
    next_stop_ = 0;
    SetChildWndText(u"IDC_PTZ_MSG", tour_.empty() ? LoadStringW(u"IDS_PTZ_NO_TOUR") : u"");
    if (tour_.empty()) return;
    check_button(*this, kTour, true);
    walk_on();
}

void PtzPanel::walk_on() {
    const TourStop stop = tour_[next_stop_++ % tour_.size()];
    StartTimer(kTourTimer, stop.stay_ms);
    send(kPtzGoToPreset, stop.preset);
}

void PtzPanel::StopTour() {
    StopTimer(kTourTimer);
    tour_.clear();
    check_button(*this, kTour, false);
    SetChildWndText(u"IDC_PTZ_MSG", u"");
}

int PtzPanel::OnTimer(TimerEvent* event) {
    if (event->id == kLensTimer) return end_move(), 1;
    if (event->id != kTourTimer || tour_.empty()) return Panel::OnTimer(event);
    return walk_on(), 1;
}

}  // namespace zn
