#include "server/engine/devices/keypads/keypad_handler.h"

#include <set>

#include "common/time/clocks.h"
#include "config/records/devices.h"
#include "server/engine/context/context.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/keypads/keypad_line.h"
#include "server/engine/devices/spot/spot_monitor.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/workers/server_workers.h"
#include "services/identity/app_id.h"
#include "services/packets/device_commands.h"
#include "services/packets/notification_bodies.h"

namespace zn {
namespace {

constexpr int64_t kHoldsFor = 30'000;
constexpr uint16_t kInFront = 10000;  // the console that last said that it is in front

// Which program gets a key.
constexpr struct {
    KeypadCommand first, last;
    uint16_t application;
} kRoutes[] = {
    {kKeyWatch, kKeyWatch, kInFront},
    {kKeyLogIn, kKeyFullScreen, kAppWatch},
    {kKeyPlayback, kKeyPlayback, kInFront},
    {kKeySearch, kKeySearchStart, kAppPlayback},
    {kKeySetup, kKeySetup, kInFront},
    {kKeyBackup, kKeyBackupConsole, kInFront},
    {kKeyLocalRecorder, kKeyLocalRecorder, kAppPlayback},
    {kKeySelect, kKeySelect, kInFront},
    {kKeyFirst, kKeyLast, kInFront},
    {kKeyRefresh, kKeySlower, kInFront},
    {kKeyKeyboard, kKeyCancel, kInFront},
    {kKeyApply, kKeyApply, kAppSetup},
    {kKeyEnter, kKeyEscape, kInFront},
    {kKeyJog, kKeyJog, kInFront},
    {kKeyPtzOn, kKeyPtzOff, kAppWatch},
    {kKeyMove, kKeyLastMove, kAppWatch},
    {kKeyIrisOpen, kKeyFocusOut, kAppWatch},
    {kKeyPreset, kKeySpot2, kAppWatch},
    {kKeyMouse, kKeyMouseButtons, kInFront},
};

void forward_to_consoles(DvrSvrCtx& context, const KeypadLine& line) {
    for (const auto& [first, last, application] : kRoutes) {
        if (line.command < first || line.command > last) continue;
        const uint16_t target =
            application == kInFront ? context.spot().console.top_app.load() : application;
        if (target == kAppNone) return;
        context.clients().PushToAll(
            [&](const ZnClient& each) {
                return each.is_console() && each.login().application == target;
            },
            make_packet(kNotifyKeypad, write_body(PKB_KPD_CMD_ASK{line.command, line.data})));
    }
}

}  // namespace

KpdHandler::KpdHandler(DvrSvrCtx& context)
    : context_(context),
      hand_(context.ptz()),
      spot_ptz_(
          context.settings(), context.spot(), context.workers().spot_outputs,
          [this](int command, int camera, int value) { hand_.Send(command, camera, value); }) {}

void KpdHandler::Start() {
    std::lock_guard guard(ports_lock_);
    running_ = true;
    OpenPorts();
}

void KpdHandler::Stop() {
    std::lock_guard guard(ports_lock_);
    running_ = false;
    ClosePorts();
}

void KpdHandler::UpdateKeypadInfo() {
    std::lock_guard guard(ports_lock_);
    if (running_) OpenPorts();
}

// Keypads on one bus have the line settings of the first.
void KpdHandler::OpenPorts() {
    ClosePorts();
    const auto record = context_.settings().Get<cfgSET_KEYPAD>();
    std::set<int> opened;
    for (int i = 0; i < kMostKeypads; i++) {
        const cfgSET_KEYPAD_INFO& keypad = record->items.get(i);
        if (!keypad.bUse || !opened.insert(keypad.uPort).second) continue;
        const auto hear = [this, record, port = keypad.uPort](std::string_view text) {
            return Hear(*record, port, text);
        };
        ports_.emplace_back(context_.log(), u"keypad",
                            serial_line(keypad.uPort, keypad.uMode, keypad.nBps, keypad.uDatabit,
                                        keypad.uParity, keypad.uStopbit),
                            LineReader::Listener{.line = hear, .pause = [this](bool gone) {
                                                     if (gone) LetGo();
                                                 }});
    }
}

void KpdHandler::ClosePorts() {
    ports_.clear();
    LetGo();
}

std::string KpdHandler::Hear(const cfgSET_KEYPAD& record, int port, std::string_view text) {
    const std::optional<KeypadLine> line = read_keypad_line(text);
    if (!line || line->recorder != record.uDvrId) return {};
    for (int i = 0; i < kMostKeypads; i++) {
        const cfgSET_KEYPAD_INFO& keypad = record.items.get(i);
        if (!keypad.bUse || keypad.uPort != port || keypad.nAddress != line->keypad) continue;
        const bool for_consoles = keypad.uControl == kKeypadDrivesConsoles;
        std::lock_guard guard(lock_);
        if (line->command == KeypadLine::kAsksStatus) return Status(for_consoles);
        SetCmd(i + 1, for_consoles, *line);
        break;
    }
    return {};
}

void KpdHandler::SetCmd(int keypad, bool for_consoles, const KeypadLine& line) {
    if (for_consoles) {
        current_ = keypad;
        last_console_key_ = hqtime_now_ms();
        // The spot monitor's keypads are ignored now, so they can't stop the cameras that they
        // move.
        hand_.LetGo();
        moves_on_console_ = line.command >= kKeyMove && line.command <= kKeyFocusOut;
        return forward_to_consoles(context_, line);
    }
    if (GetCurKeypad() != 0 && GetCurKeypad() != keypad) return;
    const uint32_t command = line.command == kKeyPtzOff ? kKeyLeaveSpotPtz : line.command;
    if (context_.spot().SetExtSpotCmd(command, line.data)) {
        hand_.LetGo();  // the camera that moves may no longer be the selected one
    } else {
        spot_ptz_.ExecExtSpotPtz(command, line.data);
    }
}

// Stops all cameras that keypads move. Called when a keypad is gone, and when the ports are closed.
void KpdHandler::LetGo() {
    std::lock_guard guard(lock_);
    spot_ptz_.EndTour();
    hand_.LetGo();
    if (std::exchange(moves_on_console_, false))
        forward_to_consoles(context_, {.command = kKeyPtzOff});
}

int KpdHandler::GetCurKeypad() const {
    return hqtime_now_ms() - last_console_key_ > kHoldsFor ? 0 : current_;
}

std::string KpdHandler::Status(bool for_consoles) const {
    const SpotMonitor& spot = context_.spot();
    const uint16_t in_front = spot.console.top_app;
    const bool shows_cameras = in_front >= kAppWatch && in_front <= kAppQuery;
    const int state = for_consoles ? spot.console.status.load() : spot.GetExtSpotSts();
    int64_t camera = spot.GetExtSpotSelCam();
    if (for_consoles) camera = shows_cameras ? spot.console.selected_camera.load() : -1;
    return "status " + std::to_string(GetCurKeypad()) + ' ' + std::to_string(state) + ' ' +
           std::to_string(camera + 1) + ' ' + std::to_string(context_.GetCamCount()) + "\r\n";
}

}  // namespace zn
