// The recorder as a whole: its store and restarts, its clock, log, language and date formats.
#pragma once

#include "config/records/fields.h"
#include "media/records/retention_units.h"

namespace zn {

enum VideoFormat : uint16_t { kVideoNtsc = 0x100, kVideoPal = 0x200 };
// What happens when all drives are full.
enum StorageRecordingType : uint16_t { kOverwriteWhenFull, kStopWhenFull };

struct cfgSET_SYSTEM {
    uint64_t uVer = 0;
    uint16_t uVideFormat = 0;   // VideoFormat
    uint16_t uDbWriteType = 0;  // StorageRecordingType
    uint8_t bUseAlarmOut = 0;   // with kStopWhenFull, nearly full disks switch on the output below
    uint32_t aiAlarmOutId = 0;
    uint32_t uDwellTime = 0;  // seconds that it stays on
    uint8_t bDBWUseBeep = 0;
    uint16_t uWaterMark = 0;  // 1: frames carry one
    uint16_t uWaterMarkDisp = 0;
    uint8_t bUseRestart = 0;
    uint16_t uRestartCycle = 0;
    uint64_t utRestartTime = 0;  // ms of the day
    uint32_t uIplbTime = 0;      // seconds of instant playback
    uint32_t uIbakTime = 0;      // seconds of instant backup
    uint8_t bUseDBAutoDel = 0;   // recordings older than the retention time are deleted
    uint8_t uRetentionType = 0;  // RetentionUnit
    uint16_t uRetentionTime = 0;
    uint8_t bUseEventProtect = 0;  // stored, but the recorder takes it as 0
    ZN_SETUP_RECORD(cfgSET_SYSTEM)
};

struct cfgSET_LOG {
    uint64_t uVer = 0;
    SetupText szPath{};
    uint32_t uDuration = 0;  // days that are kept
    uint32_t uMaxSize = 0;
    uint64_t cbLogItem = 0;  // bit t: records of log type t are written
    ZN_SETUP_RECORD(cfgSET_LOG)
};

struct cfgSET_SYS_INFO {
    uint64_t uVer = 0;
    SetupText szLocation{};
    ZN_SETUP_RECORD(cfgSET_SYS_INFO)
};

struct cfgSET_SYS_USER {
    uint64_t uVer = 0;
    SetupText szDefLoginId{};  // proposed at login
    ZN_SETUP_RECORD(cfgSET_SYS_USER)
};

struct cfgSET_LANG_ITEM {
    uint16_t uLangID = 0xFFFF;
    SetupText szLangName{};
    ZN_SETUP_RECORD(cfgSET_LANG_ITEM)
};

struct cfgSET_LANGUAGE {
    uint64_t uVer = 0;
    SetupText szLang{};
    SetupList<cfgSET_LANG_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_LANGUAGE)
};

struct cfgSET_DELIMITER_ITEM {
    uint8_t uType = 0;
    SetupText lpDelimiter{};
    ZN_SETUP_RECORD(cfgSET_DELIMITER_ITEM)
};

// A pattern for utimetostmstr(), such as "YYYY/MM/DD" or "tt hh:mm:ss".
struct cfgSET_DTFORMAT_ITEM {
    uint8_t uType = 0;  // 0 date, 1 time
    SetupText lpDtFormat{};
    ZN_SETUP_RECORD(cfgSET_DTFORMAT_ITEM)
};

struct cfgSET_DTFORMAT {
    uint64_t uVer = 0;
    SetupText lpCurDateFormat{};
    SetupText lpCurTimeFormat{};
    SetupText lpCurDelimiter{};
    SetupList<cfgSET_DELIMITER_ITEM> delimiters{};
    SetupList<cfgSET_DTFORMAT_ITEM> formats{};
    ZN_SETUP_RECORD(cfgSET_DTFORMAT)
};

struct cfgSET_TIMESVR_ITEM {
    SetupText lpSvrName{};
    ZN_SETUP_RECORD(cfgSET_TIMESVR_ITEM)
};

struct cfgSET_TIMESVR {
    uint64_t uVer = 0;
    SetupText szSelSvrName{};
    uint8_t bUseTimeSvr = 0;
    SetupList<cfgSET_TIMESVR_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_TIMESVR)
};

enum TimeSyncMode : uint16_t { kSyncHourly, kSyncDaily };

// When the clock is set. See next_time_sync() in config/rules.h.
struct cfgSET_TIMESYNCSCHD {
    uint64_t uVer = 0;
    uint8_t bRunStartup = 0;
    uint8_t bUseSchd = 0;
    uint16_t uMode = 0;  // TimeSyncMode
    uint16_t uCycleHour = 0;
    uint16_t uDay = 0;
    uint16_t uHour = 0;
    uint16_t uMin = 0;
    uint16_t uSec = 0;
    // The ClockChangeMode that is suggested when somebody puts the clock back. kClockOverwrite
    // counts only when uVer is 3 or more: earlier versions stored it although nobody had chosen it.
    uint16_t uOverwriteMode = 0;
    uint64_t utLastUpdateTime = 0;
    ZN_SETUP_RECORD(cfgSET_TIMESYNCSCHD)
};

}  // namespace zn
