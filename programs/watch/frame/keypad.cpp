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

// The first press of a camera's key selects its view, the second enlarges it, the third brings all
// views back.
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
    if (key.command == kKeyFullScreen)
        return frame_.views.set_full_screen(!GetAppSts()->IsFullScrn());

    PtzPanel* const panel = GetPtzPanel();
    const auto data = data_of<KeypadMove>(key);
    // Takes the end of a move even while another window is in front. Otherwise the camera would go
    // on turning.
    const bool is_for_us = is_listening() || ends_move(key.command, data);
    if (!is_for_us || !GetAppSts()->IsPtzMode() || !panel) return;
    const int address = frame_.ptz.setup_of(panel->GetPtzNum() - 1).nPTZAddress;
    if (data.address == address || key.command == kKeyPtzOff) panel->PressKey(key.command, data);
}

}  // namespace zn
