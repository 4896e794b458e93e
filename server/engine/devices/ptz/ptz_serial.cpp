#include "server/engine/devices/ptz/ptz_serial.h"

#include <utility>

#include "config/ptz_scripts.h"
#include "platform/text/utf.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"

namespace zn {
namespace {

using platform::format;

constexpr size_t kMostWaiting = 64;
constexpr int kBetweenCommands = 50;  // ms; cameras miss a command that follows another at once

}  // namespace

PTZSerial::PTZSerial(ServerSettings& settings, ServerLog& log, int port,
                     const cfgSET_PTZ_CAM& cameras)
    : settings_(settings), log_(log), number_(port), cameras_(cameras) {
    Open();
}

PTZSerial::~PTZSerial() {
    port_.interrupt();
    thread_.Stop();
}

void PTZSerial::Queue(const Order& order) {
    std::lock_guard guard(lock_);
    if (waiting_.size() == kMostWaiting) waiting_.pop_front();
    waiting_.push_back(order);
    thread_.Post([this] { SendWaiting(); });
}

void PTZSerial::SendWaiting() {
    while (!thread_.stopping()) {
        std::unique_lock guard(lock_);
        if (waiting_.empty()) return;
        const Order order = waiting_.front();
        waiting_.pop_front();
        guard.unlock();
        Send(order);
    }
}

void PTZSerial::Send(const Order& order) {
    speed_ = order.speed.value_or(speed_);
    preset_ = order.preset.value_or(preset_);
    if (!order.command) return;
    const cfgSET_PTZINFO& camera = cameras_.items.get(order.camera);
    const auto bytes = Translate(order, camera);
    if (!bytes || bytes->empty() || !Open()) return;

    const SerialLine line = serial_line(number_, camera.uMode, camera.nPTZBps, camera.uDatabit,
                                        camera.uParity, camera.uStopbit - 1);
    if (!port_.configure(line.settings)) {
        return Complain(format(u"COM%d refuses the PTZ settings of %s.", number_,
                               camera_text(settings_, order.camera)));
    }
    // Drops what the cameras have answered, and what a port that stalled still holds.
    port_.purge();
    const bool sent = send_on_line(port_, line, *bytes);
    if (!thread_.Pause(kBetweenCommands) || sent) return;
    Complain(format(u"the PTZ port COM%d takes no commands.", number_));
}

std::optional<std::vector<uint8_t>> PTZSerial::Translate(const Order& order,
                                                         const cfgSET_PTZINFO& camera) {
    auto script = scripts_.find(order.camera);
    if (script == scripts_.end()) {
        const char16_t* const model = camera.szPTZModelName;
        if (!*model || ZnStringW(model).compare_nocase(u"Unknown") == 0) return std::nullopt;
        const std::u16string path = find_ptz_script(ptz_script_folder(), model);
        if (path.empty()) {
            Complain(format(u"there is no script for the PTZ model \"%s\".", model));
            return std::nullopt;
        }
        script = scripts_.try_emplace(order.camera, path).first;
    }
    auto bytes =
        script->second.Call(order.command, camera.nPTZAddress, speed_, std::max(preset_, 1));
    if (!bytes) {
        Complain(format(u"the PTZ script of %s failed: %s", camera_text(settings_, order.camera),
                        platform::to_utf16(script->second.error())));
    }
    return bytes;
}

bool PTZSerial::Open() {
    if (port_.is_plugged()) return true;
    if (port_.open(number_) == platform::SerialPort::kOpen) {
        complaint_.clear();  // the next failure is news again
        return true;
    }
    Complain(format(u"the PTZ port COM%d cannot be opened: %s.", number_, why_closed(number_)));
    return false;
}

// Logs a fault once, not at every move of a joystick.
void PTZSerial::Complain(const std::u16string& text) {
    if (std::exchange(complaint_, text) != text)
        log_.WriteLog(kLogCritical, kLogSystem, u"%s", text);
}

}  // namespace zn
