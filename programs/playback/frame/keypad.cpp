#include "programs/playback/frame/keypad.h"

#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/tmln_panel.h"
#include "client/media/display/display.h"
#include "common/time/utime.h"
#include "gui/controls/hours/recorded_day.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/pages/search_page.h"

namespace zn {
namespace {

constexpr Keypad::Key kKeys[] = {
    {kKeyWatch, kCmdWatch},
    {kKeyPlayback, kCmdPlayback},
    {kKeySearch, kCmdSearch},
    {kKeySearchEvents, kCmdSearchType, kSearchEvents},
    {kKeySearchSequence, kCmdSearchType, kSearchSequence},
    {kKeySearchThumbnails, kCmdSearchType, kSearchThumbnails},
    {kKeySearchObjects, kCmdSearchType, kSearchObjects},
    {kKeySearchTills, kCmdSearchType, kSearchSales},
    {kKeySearchStart, kCmdToggleSearch},
    {kKeySetup, kCmdSetup},
    {kKeyBackup, kCmdBackup},
    {kKeyBackupConsole, kCmdBackupConsole},
    {kKeyLocalRecorder, kCmdLocalRecorder},
};

struct Jog {
    int32_t forward, amount;
};

}  // namespace

utime jogged(utime time, bool forward, int32_t amount) {
    constexpr int32_t kMoreThanADay = 1000;
    const utime turned = std::clamp(amount, -kMoreThanADay, kMoreThanADay);
    RecordedDay day;
    day.set_day(time);
    return day.clamped(time + (forward ? 1 : -1) * turned * turned * kSecond);
}

PlbKeypad::PlbKeypad(PlbFrame& frame) : Keypad(frame, kKeys), console_(frame) {}

KeypadStatus PlbKeypad::status() const {
    return PlbFrame::IsQryMode() ? kKeypadSearch : kKeypadPlayback;
}

int PlbKeypad::selected_camera() const {
    UCAMID camera;
    console_.GetMdDisp()->GetUCAMID(console_.views().close_up(), camera);
    return camera.camera;
}

int PlbKeypad::division() const { return console_.GetMdDisp()->GetCurPageDiv(); }

void PlbKeypad::choose_camera(int camera) {
    if (PlbFrame::IsQryMode()) return void(SendCmd(kCmdCameraChosen, camera));
    const MdDisp& display = *console_.GetMdDisp();
    const int32_t process = current_ctx()->GetProcId(kProcPlayback);
    const int position = display.GetPos({process, camera}, 0), before = display.GetFullViewPos();
    console_.views().leave_full_view();
    if (position != before) console_.views().enter_full_view(position);
}

void PlbKeypad::other_key(const PKB_KPD_CMD_ASK& key) {
    TmlnPanel* const timeline = GetTmlnPanel();
    if (key.command != kKeyJog || !is_listening() || !GetAppSts()->is_idle() || !timeline) return;
    const auto jog = data_of<Jog>(key);
    timeline->SetCurTime(jogged(timeline->GetCurTime(), jog.forward, jog.amount));
}

}  // namespace zn
