// The commands that consoles send to cameras that turn, and those that keypads send to consoles.
#pragma once

#include <cstdint>

namespace zn {

// PKB_PTZ_REQ::command.
enum PtzCommand : uint32_t {
    kPtzUp = 201,
    kPtzDown,
    kPtzLeft,
    kPtzRight,
    kPtzStop,
    kPtzLeftUp,
    kPtzLeftDown,
    kPtzRightUp,
    kPtzRightDown,
    kPtzPanStop,
    kPtzTiltStop,
    kPtzPanTiltStop,

    kPtzZoomIn = 301,
    kPtzZoomOut,
    kPtzFocusIn,
    kPtzFocusOut,
    kPtzIrisOpen,
    kPtzIrisClose,
    kPtzFocusAuto = 309,
    kPtzFocusManual,
    kPtzIrisAuto,
    kPtzIrisManual,

    kPtzGoToPreset = 401,  // value: its number
    kPtzSetPreset,         // the same
    kPtzAutoPanStart = 405,
    kPtzAutoPanStop,
    kPtzSetAutoPanStart,
    kPtzSetAutoPanEnd,
    kPtzRunPattern = 410,  // value of these five: the number of the pattern or the output
    kPtzBeginPattern,
    kPtzEndPattern,
    kPtzAuxOn,
    kPtzAuxOff,

    kPtzMenuOn = 701,  // the camera's own menu, in which the four directions then move
    kPtzMenuEnter,
    kPtzMenuOff = 705,

    kPtzSpeed = 801,  // value: 1 to 10, for the movements that follow
};

constexpr bool goes_on_until_stop(uint32_t command) {
    return (command >= kPtzUp && command <= kPtzRightDown) ||
           (command >= kPtzZoomIn && command <= kPtzIrisClose);
}

// PKB_KPD_CMD_ASK::command. The comments name its data, which are 32-bit numbers unless noted.
enum KeypadCommand : uint32_t {
    kKeyWatch = 0x1000,
    kKeyLogIn,
    kKeyLogOut,
    kKeyInstantPlayback,
    kKeyInstantRecord,
    kKeyInstantBackup,
    kKeySequence,
    kKeyFullScreen,

    kKeyPlayback = 0x2000,
    kKeySearch = 0x3000,
    kKeySearchEvents,
    kKeySearchSequence,
    kKeySearchThumbnails,
    kKeySearchObjects,
    kKeySearchTills,
    kKeySearchStart,
    kKeySetup = 0x4000,
    kKeyBackup = 0x5000,
    kKeyBackupConsole,
    kKeyLocalRecorder,

    kKeySelect = 0x6000,  // division, camera; the division counts only when the camera is below 0

    kKeyFirst = 0x7001,
    kKeyStepBack,
    kKeyPlayBack,
    kKeyPlay,
    kKeyPause,
    kKeyStop,
    kKeyStep,
    kKeyLast,
    kKeyRefresh = 0x7011,
    kKeyFaster,
    kKeySlower = 0x7015,

    kKeyKeyboard = 0x8011,
    kKeyOk,
    kKeyCancel,
    kKeyApply,
    kKeyEnter,
    kKeyEscape,
    kKeyLeaveSpotPtz = 0x8018,

    kKeyJog = 0x9000,  // forward or not, amount

    kKeyPtzOn = 0xA000,
    kKeyPtzOff,
    kKeyMove = 0xA011,  // a KeypadMove
    kKeyLastMove = 0xA015,
    kKeyIrisOpen = 0xA021,  // these six: PTZ address
    kKeyIrisClose,
    kKeyZoomIn,
    kKeyZoomOut,
    kKeyFocusIn,
    kKeyFocusOut,
    kKeyPreset = 0xA031,  // these seven: PTZ address, value
    kKeySetPreset,
    kKeyTour,
    kKeyPattern = 0xA035,
    kKeyRecordPattern,
    kKeyAuxOn,
    kKeyAuxOff,
    kKeySpot1,  // these two: PTZ address
    kKeySpot2,

    kKeyMouse = 0xB000,  // KeypadDirection, dx, dy
    kKeyMouseButtons,    // KeypadButton
};

enum KeypadDirection : uint8_t {
    kTowardsLeft = 0x10,
    kTowardsRight = 0x20,
    kTowardsTop = 0x40,
    kTowardsBottom = 0x80,
};

enum KeypadButton : uint8_t {
    kRightButtonUp = 1,
    kRightButtonDown = 2,
    kLeftButtonUp = 4,
    kLeftButtonDown = 8,
};

}  // namespace zn
