// The commands that only the playback console knows, with their parameters. Pointers live for the
// call.
#pragma once

#include "app/panels/status/commands.h"
#include "common/types.h"

namespace zn {

enum PlaybackCommand : uint32_t {
    kCmdPrint = 1145,
    kCmdSnapshot = 1151,
    kCmdFit = 1170,
    kCmdEnlarge = 1171,

    kCmdRefreshMonth = 1182,  // year, month
    kCmdShowCamera = 1183,    // the camera
    kCmdSelectionChanged = 1184,
    kCmdGoToDate = 1185,      // const utime*
    kCmdGoToTime = 1186,      // const GoToTime*
    kCmdCameraChosen = 1187,  // the camera
    kCmdAllCameras = 1188,    // 1: all are selected now; 0: none
    kCmdRangeMarked = 1189,   // two const utime*
    kCmdFillEvents = 1191,    // the EvtPanel* that asks, or 0
    kCmdSpeedChanged = 1192,  // the speed

    kCmdStopSearch = 1195,  // whether the user is told
    kCmdToggleSearch = 1197,
    kCmdSearchType = 1198,  // a SearchType
};

struct GoToTime {
    uint64_t cameras;
    utime time, end;
    bool back = false;  // to the last picture up to `time`, not to the next one after it
};

}  // namespace zn
