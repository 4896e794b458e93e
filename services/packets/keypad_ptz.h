// What the PTZ keys of a keypad mean, for the watch console and for the recorder's spot monitor.
#pragma once

#include <algorithm>
#include <utility>

#include "services/packets/device_commands.h"

namespace zn {

// The data of kKeyMove. The other PTZ keys that have a value have it in the place of `pan_speed`.
struct KeypadMove {
    uint8_t address, unused;
    uint16_t directions;
    int32_t pan_speed, tilt_speed;
};
static_assert(sizeof(KeypadMove) == 12);

constexpr bool ends_move(uint32_t key, const KeypadMove& move) {
    return key == kKeyMove && !move.directions;
}

// Calls send(command, value) for each command that the camera is to get.
template <class Send>
void steer(const KeypadMove& move, Send send) {
    constexpr int32_t kSlowest = 1, kFastest = 10;
    const struct {
        uint16_t bit;
        PtzCommand command;
        int32_t speed;
    } directions[] = {{kTowardsLeft, kPtzLeft, move.pan_speed},
                      {kTowardsRight, kPtzRight, move.pan_speed},
                      {kTowardsTop, kPtzUp, move.tilt_speed},
                      {kTowardsBottom, kPtzDown, move.tilt_speed}};
    if (!move.directions) send(kPtzStop, 0);
    for (const auto& [bit, command, speed] : directions) {
        if (!(move.directions & bit)) continue;
        send(kPtzSpeed, std::clamp(speed, kSlowest, kFastest));
        send(command, 0);
    }
    // Many cameras obey only the last command, so one for the diagonal follows those for the two
    // axes.
    const bool pans = move.directions & (kTowardsLeft | kTowardsRight);
    const bool tilts = move.directions & (kTowardsTop | kTowardsBottom);
    if (!pans || !tilts) return;
    const bool is_low = move.directions & kTowardsBottom;
    if (move.directions & kTowardsLeft) {
        send(is_low ? kPtzLeftDown : kPtzLeftUp, 0);
    } else {
        send(is_low ? kPtzRightDown : kPtzRightUp, 0);
    }
}

constexpr bool is_lens_key(uint32_t key) { return key >= kKeyIrisOpen && key <= kKeyFocusOut; }

constexpr PtzCommand lens_command(uint32_t lens_key) {
    constexpr PtzCommand kByKey[] = {kPtzIrisOpen, kPtzIrisClose, kPtzZoomIn,
                                     kPtzZoomOut,  kPtzFocusIn,   kPtzFocusOut};
    return kByKey[lens_key - kKeyIrisOpen];
}

// For each key that is passed on to the camera, the command that the camera gets. The key's value,
// such as the number of a preset, goes with the command.
constexpr std::pair<KeypadCommand, PtzCommand> kPassedOn[] = {{kKeyPreset, kPtzGoToPreset},
                                                              {kKeySetPreset, kPtzSetPreset},
                                                              {kKeyPattern, kPtzRunPattern},
                                                              {kKeyAuxOn, kPtzAuxOn},
                                                              {kKeyAuxOff, kPtzAuxOff}};

constexpr uint32_t kLensStepMs = 100;  // how long the lens runs for a key that makes a step

}  // namespace zn
