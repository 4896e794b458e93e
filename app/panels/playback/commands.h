// The commands of the playback console, with their parameters. Pointers live for the call.
#pragma once

#include "common/types.h"

namespace zn::plb {

enum : uint32_t {
    kCmdStop = 1100,
    kCmdPlay = 1101,
    kCmdPlayBack = 1102,
    kCmdStepBack = 1103,
    kCmdStep = 1104,
    kCmdFirst = 1105,
    kCmdLast = 1106,
    kCmdPause = 1107,

    kCmdOpenFolder = 1129,  // of a native backup
    kCmdWatchConsole = 1130,
    kCmdPlaybackMode = 1131,  // both switch to the other mode
    kCmdSearchMode = 1132,
    kCmdSetupConsole = 1134,
    kCmdBackup = 1135,
    kCmdBackupConsole = 1137,
    kCmdDivision = 1140,  // 1 to 16
    kCmdPrint = 1145,
    kCmdSnapshot = 1151,
    kCmdDeinterlace = 1155,  // the filter
    kCmdFit = 1170,
    kCmdEnlarge = 1171,

    kCmdAskRecordedDays = 1180,  // of the calendar's month
    kCmdAskTimeline = 1181,      // of the calendar's day
    kCmdAskMonth = 1182,         // year, month
    kCmdSelectionChanged = 1184,
    kCmdGoToDate = 1185,      // const utime*
    kCmdGoToTime = 1186,      // const GoToTime*
    kCmdCameraChosen = 1187,  // the camera
    kCmdAllCameras = 1188,    // all, or none
    kCmdRangeMarked = 1189,   // two const utime*
    kCmdUserChanged = 1190,   // to all: AppCtx*, the console's application id
    kCmdFillEvents = 1191,    // EvtPanel*, or 0 for the frame's
    kCmdSpeedChanged = 1192,  // the speed
    kCmdStopSearch = 1195,    // whether the user is told
    kCmdLocalRecorder = 1196,
    kCmdToggleSearch = 1197,
    kCmdSearchType = 1198,  // a SearchType

    kCmdServerInfo = 1500,  // to all: const tagServerInfo*
    kCmdOk = 1600,
    kCmdCancel = 1601,
    kCmdKeyboard = 1603,
    kCmdSlower = 1604,
    kCmdFaster = 1605,
};

struct GoToTime {
    uint64_t cameras;
    utime time, end;
};

}  // namespace zn::plb
