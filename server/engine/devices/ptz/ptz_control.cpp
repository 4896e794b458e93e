#include "server/engine/devices/ptz/ptz_control.h"

#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/ptz/ptz_serial.h"
#include "services/packets/device_commands.h"

namespace zn {
namespace {

constexpr bool kWithValue = true;

// How the PTZ scripts name each command: `name`, or `in_menu` while the camera's menu is open.
constexpr struct Row {
    PtzCommand command;
    const char* name;
    bool has_value = false;
    const char* in_menu = name;
} kCommands[] = {
    {kPtzUp, "up", false, "osd_up"},
    {kPtzDown, "down", false, "osd_down"},
    {kPtzLeft, "left", false, "osd_left"},
    {kPtzRight, "right", false, "osd_right"},
    {kPtzStop, "movestop"},
    {kPtzLeftUp, "left_up"},
    {kPtzLeftDown, "left_down"},
    {kPtzRightUp, "right_up"},
    {kPtzRightDown, "right_down"},
    {kPtzPanStop, "panstop"},
    {kPtzTiltStop, "tiltstop"},
    {kPtzPanTiltStop, "panstop"},
    {kPtzPanTiltStop, "tiltstop"},
    {kPtzZoomIn, "zoomin"},
    {kPtzZoomOut, "zoomout"},
    {kPtzFocusIn, "focusin"},
    {kPtzFocusOut, "focusout"},
    {kPtzIrisOpen, "irisopen"},
    {kPtzIrisClose, "irisclose"},
    {kPtzFocusAuto, "focusauto"},
    {kPtzFocusManual, "focusmanual"},
    {kPtzIrisAuto, "irisauto"},
    {kPtzIrisManual, "irismanual"},
    {kPtzGoToPreset, "loadpreset", kWithValue},
    {kPtzSetPreset, "setpreset", kWithValue},
    {kPtzAutoPanStart, "autopan_start"},
    {kPtzAutoPanStop, "autopan_stop"},
    {kPtzSetAutoPanStart, "autopan_start_pos_set"},
    {kPtzSetAutoPanEnd, "autopan_end_pos_set"},
    {kPtzRunPattern, "runpattern", kWithValue},
    {kPtzBeginPattern, "set_pattern_start", kWithValue},
    {kPtzEndPattern, "set_pattern_stop", kWithValue},
    {kPtzAuxOn, "aux_on", kWithValue},
    {kPtzAuxOff, "aux_off", kWithValue},
    {kPtzMenuOn, "osdon"},
    // A stop follows osd_enter and osdoff: in many protocols, these are the commands that open and
    // close the iris, which would then go on moving.
    {kPtzMenuEnter, nullptr, false, "osd_enter"},
    {kPtzMenuEnter, nullptr, false, "movestop"},
    {kPtzMenuOff, "osdoff"},
    {kPtzMenuOff, "movestop"},
};

}  // namespace

PTZControl::PTZControl(ServerSettings& settings, ServerLog& log) : settings_(settings), log_(log) {}

PTZControl::~PTZControl() = default;

void PTZControl::ReloadPTZ() {
    std::lock_guard reloading(reloading_);
    Stop();
    const auto cameras = settings_.Get<cfgSET_PTZ_CAM>();
    Ports ports;
    for (const cfgSET_PTZINFO& camera : cameras->items) {
        if (!camera.bPTZUsed || camera.uPort == 0 || ports.contains(camera.uPort)) continue;
        ports[camera.uPort] = std::make_unique<PTZSerial>(settings_, log_, camera.uPort, *cameras);
    }
    std::lock_guard guard(lock_);
    cameras_ = cameras;
    ports_.swap(ports);
}

void PTZControl::Stop() {
    std::lock_guard reloading(reloading_);
    Ports ended;  // their threads are waited for outside the lock
    std::lock_guard guard(lock_);
    ports_.swap(ended);
}

void PTZControl::SendCommand(uint32_t command, int camera, int value) {
    std::lock_guard guard(lock_);
    if (ports_.empty()) return;
    const cfgSET_PTZINFO& settings = cameras_->items.get(camera);
    const auto port = ports_.find(settings.uPort);
    if (!settings.bPTZUsed || port == ports_.end()) return;

    if (command == kPtzSpeed) port->second->Queue({camera, nullptr, {}, value});
    for (const Row& row : kCommands) {
        if (row.command != command || (row.has_value && value < 0)) continue;
        port->second->Queue({camera, in_menu_ ? row.in_menu : row.name,
                             row.has_value ? std::optional(value) : std::nullopt});
    }
    if (command == kPtzMenuOn || command == kPtzMenuOff) in_menu_ = command == kPtzMenuOn;
}

}  // namespace zn
