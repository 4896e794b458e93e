#include "programs/watch/frame/keypad.h"

#include "app/panels/ptz/ptz_panel.h"
#include "media/core/model/md_proc.h"
#include "programs/watch/frame/frame.h"
#include "services/packets/keypad_ptz.h"

namespace zn {
namespace {

constexpr Keypad::Key kKeys[] = {
    {kKeyLogIn, kCmdLogin},
    {kKeyLogOut, kCmdLogin},
    {kKeyInstantPlayback, kCmdInstantPlayback},
    {kKeyInstantRecord, kCmdInstantRecord},
    {kKeyInstantBackup, kCmdInstantBackup},
    {kKeySequence, kCmdCycle},
    {kKeyPlayback, kCmdPlayback},
    {kKeySetup, kCmdSetup},
    {kKeyBackupConsole, kCmdBackupConsole},
};

struct Numbered {
    uint8_t address, unused[3];
    int32_t value;
};

void send(PtzCommand command, int value = 0) { SendCmd(kCmdPtz, command, value); }

}  // namespace

WatchKeypad::WatchKeypad(WchFrame& frame) : Keypad(frame, kKeys), frame_(frame) {}

KeypadStatus WatchKeypad::status() const {
    const AppSts& status = *GetAppSts();
    if (status.IsPtzMode()) return kKeypadPtz;
    if (status.IsIRec()) return kKeypadInstantRecord;
    if (status.IsFullScrn()) return kKeypadFullScreen;
    if (status.IsCycling()) return kKeypadCycling;
    return status.IsInstPlb() ? kKeypadInstantPlayback : kKeypadWatch;
}

int WatchKeypad::selected_camera() const { return frame_.screen.selected_camera().camera; }

int WatchKeypad::division() const { return frame_.screen.display().GetCurPageDiv(); }

// The first press selects it; further ones enlarge it, and go back.
void WatchKeypad::choose_camera(int camera) {
    MdDisp& display = frame_.screen.display();
    const auto position = [&] {
        const int played = display.GetPos(camera_of(*current_ctx(), kProcPlayback, camera), 0);
        return played >= 0 ? played
                           : display.GetPos(camera_of(*current_ctx(), kProcWatch, camera), 0);
    };
    if (position() == display.GetSelPos() && !display.IsFullView())
        return void(display.FullView(position()));
    frame_.views.restore();
    frame_.views.select(position());
}

void WatchKeypad::other_key(const PKB_KPD_CMD_ASK& key) {
    const uint32_t code = key.command;
    if (code == kKeyFullScreen) return frame_.views.set_full_screen(!GetAppSts()->IsFullScrn());

    PtzPanel* const panel = GetPtzPanel();
    if (!is_listening() || !GetAppSts()->IsPtzMode() || !panel) return;
    if (code == kKeyPtzOff) return leave_camera(), panel->OnPtzModeRestore();
    if (data_of<uint8_t>(key) != frame_.ptz.setup_of(panel->GetPtzNum() - 1).nPTZAddress) return;

    if (code == kKeyMove) {
        panel->StopTour();
        if (moving_key_ != code) end_move();
        const auto move = data_of<KeypadMove>(key);
        steer(move, send);
        moving_key_ = move.directions ? code : 0;
    } else if (is_lens_key(code)) {
        panel->StopTour();
        move_lens(code);
    } else {
        use_number(*panel, key);
    }
}

// The zoom runs until the next key; iris and focus make a step.
void WatchKeypad::move_lens(uint32_t key) {
    const bool zooms = key == kKeyZoomIn || key == kKeyZoomOut;
    const bool only_stops = zooms && key == moving_key_;
    end_move();
    if (only_stops) return;
    send(lens_command(key));
    moving_key_ = key;
    if (!zooms) frame_.StartTimer(kTimerLens, kLensStepMs);
}

void WatchKeypad::end_move() {
    frame_.StopTimer(kTimerLens);
    if (std::exchange(moving_key_, 0)) send(kPtzStop);
}

void WatchKeypad::leave_camera() {
    end_move();
    if (const int taught = std::exchange(taught_pattern_, 0)) send(kPtzEndPattern, taught);
}

void WatchKeypad::use_number(PtzPanel& panel, const PKB_KPD_CMD_ASK& key) {
    const int number = data_of<Numbered>(key).value;
    switch (key.command) {
        case kKeyPreset:
            return panel.StopTour(), send(kPtzGoToPreset, number);
        case kKeySetPreset:
            return send(kPtzSetPreset, number);
        case kKeyTour:
            return panel.RunTourFromKpd(number);
        case kKeyPattern:
            return panel.StopTour(), send(kPtzRunPattern, number);
        case kKeyRecordPattern:
            if (taught_pattern_) return send(kPtzEndPattern, std::exchange(taught_pattern_, 0));
            return send(kPtzBeginPattern, taught_pattern_ = number);
        case kKeyAuxOn:
            return send(kPtzAuxOn, number);
        case kKeyAuxOff:
            return send(kPtzAuxOff, number);
        case kKeySpot1:
        case kKeySpot2:
            return panel.SpotOutFromKpd(key.command - kKeySpot1);
    }
}

}  // namespace zn
