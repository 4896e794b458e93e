#include "app/panels/consoles/keypad.h"

#include "app/panels/shared/panel_help.h"
#include "platform/desktop/input/input.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr Keypad::Key kDialogKeys[] = {{kKeyKeyboard, kCmdKeyboard},
                                       {kKeyOk, kCmdOk},
                                       {kKeyCancel, kCmdCancel},
                                       {kKeyApply, kCmdApply}};

struct PlayKey {
    uint32_t code, command;
    bool only_when_idle;
};
constexpr PlayKey kPlayKeys[] = {
    {kKeyFirst, kCmdFirst, true},
    {kKeyStepBack, kCmdStepBack, true},
    {kKeyPlayBack, kCmdPlayBack, true},
    {kKeyPlay, kCmdPlay, true},
    {kKeyPause, kCmdPause, false},
    {kKeyStop, kCmdStop, false},
    {kKeyStep, kCmdStep, true},
    {kKeyLast, kCmdLast, true},
    {kKeyRefresh, kCmdRefreshTimeline, true},
    {kKeyRefresh, kCmdRefreshDays, true},
    {kKeySlower, kCmdSlower, false},
    {kKeyFaster, kCmdFaster, false},
};

struct Choice {
    int32_t division, camera;
};
struct MouseMove {
    uint8_t directions, unused[3];
    int32_t dx, dy;
};

bool send_listed(std::span<const Keypad::Key> keys, uint32_t code) {
    for (const Keypad::Key& key : keys) {
        if (key.code == code) return SendCmd(key.command, key.first), true;
    }
    return false;
}

void type(uint32_t key) {
    make_key_input(key, true);
    make_key_input(key, false);
}

void move_mouse(const MouseMove& move) {
    constexpr int kPixelsAStep = 2, kMostSteps = 10'000;
    const auto way = [&](int steps, uint8_t back, uint8_t forth) {
        return kPixelsAStep * std::clamp(steps, -kMostSteps, kMostSteps) *
               (!!(move.directions & forth) - !!(move.directions & back));
    };
    const POINT at = cursor_position();
    set_cursor_position({at.x + way(move.dx, kTowardsLeft, kTowardsRight),
                         at.y + way(move.dy, kTowardsTop, kTowardsBottom)});
}

void press_buttons(uint32_t buttons) {
    if ((buttons & kLeftButtonDown) && (buttons & kRightButtonDown)) {  // a double click
        make_button_input(MK_LBUTTON, true);
        return make_button_input(MK_LBUTTON, true);
    }
    if (buttons & kRightButtonUp) make_button_input(MK_RBUTTON, false);
    if (buttons & kRightButtonDown) make_button_input(MK_RBUTTON, true);
    if (buttons & kLeftButtonUp) make_button_input(MK_LBUTTON, false);
    if (buttons & kLeftButtonDown) make_button_input(MK_LBUTTON, true);
}

bool is_of_this_pc(const ipkey& recorder) {
    const AppCtx* const local = GetCtxMgr() ? GetCtxMgr()->GetLocalCtx() : nullptr;
    return local && local->GetKey() == recorder;
}

}  // namespace

void Keypad::take_setup(const cfgSET_KEYPAD& setup) {
    in_use_ = false;
    for (int n = 0; n < kMostKeypads; ++n) in_use_ |= setup.items.get(n).bUse != 0;
    report_top_app();
}

void Keypad::press(const ipkey& recorder, const PKB_KPD_CMD_ASK& key) {
    if (send_listed(keys_, key.command) || send_listed(kDialogKeys, key.command)) return;
    if (play(key.command) || make_input(key, is_of_this_pc(recorder))) return;
    key.command == kKeySelect ? select(key) : other_key(key);
}

bool Keypad::play(uint32_t code) const {
    const bool idle = GetAppSts()->is_idle();
    bool known = false;
    for (const PlayKey& key : kPlayKeys) {
        if (key.code != code) continue;
        known = true;
        if (is_listening() && (idle || !key.only_when_idle)) SendCmd(key.command);
    }
    return known;
}

bool Keypad::make_input(const PKB_KPD_CMD_ASK& key, bool allowed) const {
    switch (key.command) {
        case kKeyEnter:
        case kKeyEscape:
            if (allowed) type(key.command == kKeyEnter ? VK_RETURN : VK_ESCAPE);
            return true;
        case kKeyMouse:
            if (allowed && in_use_) move_mouse(data_of<MouseMove>(key));
            return true;
        case kKeyMouseButtons:
            if (allowed && in_use_) press_buttons(data_of<uint32_t>(key));
            return true;
        default:
            return false;
    }
}

void Keypad::select(const PKB_KPD_CMD_ASK& key) {
    if (!listener() || key.data.empty() || !GetAppSts()->IsLogined()) return;
    const auto choice = data_of<Choice>(key);
    if (choice.camera >= 0) return choose_camera(choice.camera);
    if (choice.division > 0) SendCmd(kCmdDivision, choice.division);
}

ZnSession* Keypad::listener() const { return is_listening() ? current_session() : nullptr; }

void Keypad::report_status() const {
    if (ZnSession* const session = listener()) session->SetKpdAppSts(status());
}

void Keypad::report_camera(int camera) const {
    if (ZnSession* const session = listener(); session && camera >= -1)
        session->SetKpdSelCam(camera);
}

void Keypad::report_division(int division) const {
    if (ZnSession* const session = listener()) session->SetKpdAppDiv(division);
}

void Keypad::report_top_app() const {
    if (!listener()) return;
    report_status();
    report_camera(selected_camera());
    report_division(division());
    listener()->SetKpdTopApp(GetZnApp());
}

}  // namespace zn
