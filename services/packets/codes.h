// The numbers of the control connection between a console and a recorder: requests, notifications
// and results. Those of media connections are in media/core/remote.
#pragma once

#include "media/records/packet_header.h"

namespace zn {

// A console's session drops packets that no call waits for, unless their number is in the ranges of
// client/session/login.cpp: a new number must be added there, too.

// Requests from a console. The answer has the code response_to(request). The comments name the
// request's body -> the answer's body; a dash means none.
enum PK_CODE : uint32_t {
    kPkLogin = 0,                     // PKB_LOGIN_REQ -> PKB_LOGIN_RSP
    kPkSwitchLoginId = 2,             // PKB_SWITCH_LOGIN_ID_REQ -> PKB_SWITCH_LOGIN_ID_RSP
    kPkCmdPtz = 50,                   // PKB_PTZ_REQ -> the same
    kPkGetSvrInfo = 100,              // - -> PKB_SVR_INFO_RSP
    kPkGetSvrVer = 101,               // - -> ZNVER
    kPkGetSvrSysInfo = 102,           // - -> PKB_SVRSYS_INFO_RSP
    kPkSetAskFlags = 103,             // PKB_ASK_FLAGS_REQ -> -
    kPkGetLogItem = 104,              // PKB_LOG_REQ -> PKB_LOG_RSP
    kPkGetCamSts = 105,               // - -> PKB_CAM_STS_RSP
    kPkGetArmInSts = 106,             // - -> PKB_ARMIN_STS_RSP
    kPkGetArmOutSts = 107,            // - -> PKB_ARMOUT_STS_RSP
    kPkSystemRebooting = 108,         // - -> -
    kPkGetDateTimeZone = 109,         // - -> PKB_GET_DTZ_RSP
    kPkSetDateTime = 110,             // PKB_SET_DATE_TIME_REQ -> -
    kPkSetTimezone = 111,             // uint32_t index -> -
    kPkGetComPortInfo = 112,          // - -> PKB_GET_COMPORT_RSP
    kPkGetHddStatus = 114,            // - -> PKB_HDD_STATUS_RSP
    kPkSetSpotFullEvent = 115,        // PKB_SPOT_FULL_EVENT_REQ -> -
    kPkSetKpdTopApp = 116,            // uint16_t application -> -
    kPkSetKpdSelCam = 117,            // int32_t camera -> -
    kPkSetKpdAppDiv = 118,            // uint16_t division -> -
    kPkSetKpdAppSts = 119,            // uint16_t state -> -
    kPkSetAlarmOutStsCtrl = 120,      // PKB_ALARM_OUT_REQ; our recorder ignores it
    kPkSetSpotDispCam = 121,          // PKB_SPOT_DISP_CAM_REQ -> -
    kPkIsPortUsed = 200,              // uint32_t port -> PKB_PORT_USED_RSP
    kPkGetRemoteCount = 201,          // - -> PKB_REMOTE_COUNT_RSP
    kPkGetSvrList = 202,              // - -> PKB_GET_SVR_LIST_RSP
    kPkGetTmln = 250,                 // PKB_RANGE_REQ -> PKB_TIMELINE_RSP
    kPkGetRecDay = 251,               // PKB_REC_DAY_REQ -> PKB_REC_DAY_RSP
    kPkGetRecPeriod = 252,            // - -> PKB_REC_PERIOD_RSP
    kPkGetDbStgInfo = 253,            // - -> PKB_DB_STG_INFO_RSP
    kPkGetDbOverwrited = 254,         // - -> uint8_t
    kPkGetStgInfo = 255,              // - -> PKB_GET_STG_RSP
    kPkSetStgInfo = 256,              // PKB_SET_STG_REQ -> -
    kPkSetInstRec = 257,              // PKB_INST_REC_REQ -> -
    kPkIsDbDataExist = 258,           // PKB_RANGE_REQ -> uint32_t
    kPkGetDevInfo = 300,              // - -> PKB_DEV_INFO_RSP
    kPkGetBackupSize = 301,           // PKB_BACKUP_SIZE_REQ -> PKB_BACKUP_SIZE_RSP
    kPkStartBackup = 302,             // PKB_START_BACKUP_REQ -> -
    kPkStartRemoteBackup = 303,       // PKB_REMOTE_BACKUP_REQ -> -
    kPkUpdateLastRecordedTime = 304,  // PKB_UPDATE_RECORDED_REQ -> uint8_t
    kPkGetUserPms = 350,              // PKB_USER_PMS_REQ -> PKB_USER_PMS_RSP
    kPkGetAccount = 351,              // uint32_t AccountFile -> PKB_GET_ACCOUNT_RSP
    kPkSetAccount = 352,              // PKB_SET_ACCOUNT_REQ -> -
    kPkLoadSetup = 400,               // uint32_t type -> PKB_GET_CFG_RSP
    kPkSaveSetup = 401,               // PKB_SET_CFG_REQ -> uint32_t type, 0 when not saved
    kPkGetSetupPanelDispInfo = 402,   // uint32_t type -> PKB_GET_PNL_INFO_RSP
    kPkSetCamVip = 450,               // PKB_CAM_VIP_REQ -> -
    kPkStopVip = 451,                 // - -> -
    kPkChgVidAdj = 452,               // PKB_VID_ADJ_REQ -> -
    kPkRequestPos = 500,              // PKB_POS_TRS_REQ -> PKB_POS_TRS_RSP
    kPkRequestPosItem = 501,          // PKB_POS_TRS_ITEM_REQ -> PKB_POS_TRS_ITEM_RSP

    // These have no body. A console answers a recorder's ping with kPkPingAnswer. A recorder
    // answers neither pings nor logouts.
    kPkLogout = 0x02000001,
    kPkPing = 0x0800044C,
    kPkPingAnswer = 0x0900044C,
};

constexpr uint32_t notification(uint32_t number) { return kPacketNotification << 24 | number; }

// Notifications from a recorder. The comments name the body, and the flag by which a console asks
// to be told.
enum PK_NOTIFY_CODE : uint32_t {
    kNotifyReboot = notification(1101),            // -
    kNotifyCameraType = notification(1102),        // PKB_CAM_STATE_ASK, kAskCameras
    kNotifyRecordType = notification(1103),        // the same
    kNotifyCameraState = notification(1104),       // the same
    kNotifyAlarmIn = notification(1105),           // PKB_CAM_STATE_ASK, kAskAlarmIn
    kNotifyAlarmOut = notification(1106),          // PKB_CAM_STATE_ASK, kAskAlarmOut
    kNotifyHddStatus = notification(1107),         // PKB_HDD_STATUS_ASK, kAskHddStatus
    kNotifyKeypad = notification(1108),            // PKB_KPD_CMD_ASK
    kNotifyLog = notification(1109),               // PKB_LOG_INFO_ASK, kAskLog
    kNotifyReservedA = notification(1200),         // consoles take these two; our recorder
    kNotifyReservedB = notification(1201),         // sends neither
    kNotifyPortChange = notification(1203),        // PKB_PORT_CHANGE_ASK, kAskPortChange
    kNotifyRemoteCount = notification(1204),       // PKB_REMOTE_COUNT_RSP, kAskRemoteCount
    kNotifyNetChange = notification(1205),         // PKB_NET_INFO_CHG_ASK
    kNotifyDbOverwrited = notification(1250),      // uint8_t, kAskDbOverwrited
    kNotifyDbStatus = notification(1251),          // PKB_DB_STG_INFO_RSP, kAskDbStatus
    kNotifyStoreHealth = notification(1252),       // StoreHealth, kAskDbStatus
    kNotifyBackup = notification(1300),            // PKB_BACKUP_CONNECTED_ASK
    kNotifySetupChanged = notification(1400),      // uint32_t type
    kNotifyPos = notification(1500),               // PKB_POS_OCCUR_ASK, kAskPos
    kNotifyEvent = notification(1550),             // PKB_EVENT_OCCUR_ASK, kAskEvents
    kNotifyEmergencyMonitor = notification(1551),  // PKB_EMG_MONITOR_ASK, kAskEmergencyMonitor
};

enum AskFlag : uint64_t {
    kAskCameras = 0x1,
    kAskAlarmIn = 0x2,
    kAskAlarmOut = 0x4,
    kAskRemoteCount = 0x8,
    kAskDbOverwrited = 0x10,
    kAskDbStatus = 0x20,
    kAskEvents = 0x40,
    kAskPos = 0x80,
    kAskHddStatus = 0x100,
    kAskEmergencyMonitor = 0x200,
    kAskPortChange = 0x400,
    kAskLog = 0x1000,
};

enum PacketResult : uint32_t {
    kResultOk = 0,
    kResultFailed = 1,
    kResultRefused = 2,  // not logged in, no right, or a body that does not fit
    kResultUnknownUser = 3,
    kResultWrongPassword = 4,
    kResultUserDisabled = 5,
    kResultOutsideTerm = 6,
    kResultOutsideHours = 7,
    kResultAccountError = 8,
    kResultSetupNotLoaded = 9,
    kResultSetupNotSaved = 10,
    kResultNoRemoteConnections = 11,
    kResultTooManyConnections = 12,
    kResultPasswordExpired = 13,
    kResultOtherOem = 14,
    kResultCmsRefused = 15,
    kResultWebRefused = 16,
    kResultNoSession = 21,  // not sent: the console has no session
};

// The longest body that a console takes. A recorder takes kLargestBody, header included.
constexpr uint32_t kLargestAnswer = 0x3200000;

constexpr uint16_t kBackupConsolePort = 12001;

struct tagZNPKVER {
    uint16_t major, minor;
};

constexpr tagZNPKVER kProtocolVersion = {1, 3};
constexpr tagZNPKVER kUntoldProtocolVersion = {0, 1};  // for a console whose login names none

int GetPkVer(tagZNPKVER& version);  // always returns 1
int IsEqualPkVer(const tagZNPKVER& a, const tagZNPKVER& b);
int ComparePkVer(const tagZNPKVER& a, const tagZNPKVER& b);  // 1 when `a` is later, -1 when earlier

}  // namespace zn
