// The watch console's own commands, messages and timers. Those that it shares with other consoles
// stand in app/panels/status/commands.h.
#pragma once

#include <cstdint>

namespace zn {

enum WatchCommand : uint32_t {
    kCmdBackToLive = 1144,
    kCmdSound = 1192,
    kCmdFullView = 1193,  // const POINT* on the screen, or else const int* of a camera
    kCmdRestoreView = 1194,
};

enum WatchMessage : uint32_t {
    kMsgExit = 2076,  // an application id

    // From media processes
    kMsgMediaEnded = 11024,  // MdEnd*, MdEndReason
    kMsgSoundHeard = 11025,  // MdSound*

    // From the display
    kMsgDisplayMode = 11039,
    kMsgViewAssigned = 11040,
    kMsgViewRemoved = 11041,
    kMsgShownCameras = 11043,
    kMsgSelection = 11044,
    kMsgDivision = 11045,
    kMsgSubPage = 11046,
    kMsgFullView = 11052,
    kMsgLogo = 11053,
    kMsgPictureFormat = 11054,

    // From sessions
    kMsgResponse = 11074,
    kMsgSessionEnded = 11075,

    // From the context manager
    kMsgLoggedIn = 11124,
    kMsgMediaConnected = 11125,
    kMsgLoginFailed = 11126,
    kMsgRecorderAdded = 11127,
    kMsgRecorderRemoved = 11129,
};

enum WatchTimer : uint32_t {
    kTimerCycle = 16385,
    kTimerTakeDisplay = 16386,
    kTimerSweep = 16387,
    kTimerEventView = 16388,
    kTimerReplayWithSound = 16390,
    kTimerLens = 16391,
    kTimerBackupSize = 16392,
    kTimerFirstContact = 16393,
};

}  // namespace zn
