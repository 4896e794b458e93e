// The commands that the shared panels and keypads send, or take. Commands that only one console
// knows stand in that console's own list, where the same number may mean something else.
#pragma once

#include <cstdint>

namespace zn {

enum PanelCommand : uint32_t {
    // Recordings
    kCmdStop = 1100,
    kCmdPlay = 1101,
    kCmdPlayBack = 1102,
    kCmdStepBack = 1103,
    kCmdStep = 1104,
    kCmdFirst = 1105,
    kCmdLast = 1106,
    kCmdPause = 1107,
    kCmdRefreshDays = 1180,
    kCmdRefreshTimeline = 1181,
    kCmdSlower = 1604,
    kCmdFaster = 1605,

    // The tool bar
    kCmdOpenBackupFolder = 1129,
    kCmdWatch = 1130,
    kCmdPlayback = 1131,  // opens the playback console; there, changes between playback and search
    kCmdSearch = 1132,
    kCmdSetup = 1134,
    kCmdBackup = 1135,
    kCmdBackupConsole = 1137,
    kCmdLogin = 1138,   // logs in or out
    kCmdVolume = 1152,  // const POINT*, on the screen: the popup's bottom left corner
    kCmdInstantRecord = 1160,
    kCmdInstantPlayback = 1161,
    kCmdInstantBackup = 1162,
    kCmdLocalRecorder = 1196,

    // The display
    kCmdDivision = 1140,  // the number of views; the same number again turns the page
    kCmdCycle = 1141,
    kCmdFullScreenOn = 1142,
    kCmdFullScreenOff = 1143,
    kCmdDeinterlace = 1155,  // MdDisp::DeintFilter

    // PTZ cameras, and the spot outputs
    kCmdPtz = 1146,  // PtzCommand, its value
    kCmdEnterPtz = 1147,
    kCmdLeavePtz = 1148,
    kCmdSpotOutput = 1154,  // the output (0 or 1), whether it is on

    // Broadcast by the frame
    kCmdUserChanged = 1190,  // AppCtx*, the console's application id
    kCmdServerInfo = 1500,   // const tagServerInfo*

    // For the setup console, from keypads and from its own buttons
    kCmdOk = 1600,
    kCmdCancel = 1601,
    kCmdApply = 1602,
    kCmdKeyboard = 1603,
};

}  // namespace zn
