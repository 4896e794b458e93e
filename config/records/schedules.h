// What happens when: recording presets and modes, holidays, and backups that run by themselves.
#pragma once

#include "common/types.h"
#include "config/records/fields.h"

namespace zn {

// One value for each ten minutes of a day: an index of a preset, or a set of RecordMode.
struct cfgSET_CAMTIME {
    uint8_t uIdx[144] = {};
    ZN_SETUP_RECORD(cfgSET_CAMTIME)
};
using cfgSET_RECTIME = cfgSET_CAMTIME;

enum RecordMode : uint8_t {
    kRecordAlways = 0x01,
    kRecordMotion = 0x02,
    kRecordAlarm = 0x04,
    kRecordPos = 0x08,
    kRecordPreAlarm = 0x10,
    kRecordObjectWatch = 0x20,
};

// Which preset is in force when. Here and in the recording schedule, the first item is for Monday
// to Friday, the second for Saturday, the third for Sunday and holidays.
struct cfgSET_CAMSCHD {
    uint64_t uVer = 0;
    SetupList<cfgSET_CAMTIME> items{};
    ZN_SETUP_RECORD(cfgSET_CAMSCHD)
};

struct cfgSET_RECSCHD_ITEM {
    uint16_t uRecSchdType = 0;           // repeats the position in the list
    SetupList<cfgSET_RECTIME> tables{};  // one for each camera
    ZN_SETUP_RECORD(cfgSET_RECSCHD_ITEM)
};

struct cfgSET_RECSCHD {
    uint64_t uVer = 0;
    SetupList<cfgSET_RECSCHD_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_RECSCHD)
};

enum HolidayRepeats : uint16_t { kOnceOnly, kEveryDays, kEveryWeeks, kEveryMonths, kEveryYears };
enum HolidayEnd : uint16_t { kNeverEnds, kEndsAfterCount, kEndsOnDate };

// See is_holiday() in config/rules.h.
struct cfgSET_HOLIDAY_ITEM {
    uint64_t utDate = 0;  // a stamp that nobody reads
    uint64_t utStart = 0;
    uint64_t utEnd = 0;
    uint16_t uRotateInterval = 0;  // in the unit that uRotateType names
    uint16_t uCount = 0;           // of repetitions
    uint16_t uRotateType = 0;      // HolidayRepeats
    uint16_t uRangeType = 0;       // HolidayEnd
    ZN_SETUP_RECORD(cfgSET_HOLIDAY_ITEM)
};

struct cfgSET_HOLIDAY {
    uint64_t uVer = 0;
    SetupList<cfgSET_HOLIDAY_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_HOLIDAY)
};

enum BakPeriod : uint8_t { kBakDaily, kBakWeekly, kBakMonthly, kBakYearly };

// One scheduled backup. uTimeType says which of the fields count. Of each utime, only the local
// time of day counts, not the date.
struct cfgSET_BACKSCHD_ITEM {
    SetupText szBackListName{};
    uint8_t uTimeType = 0;  // BakPeriod
    uint16_t uStartMonth = 0;
    uint16_t uStartDay = 0;
    uint16_t uStartTimeDOW = 0;  // 0 Sunday
    utime utStartTime = 0;
    uint16_t uRangeStartMonth = 0;
    uint16_t uRangeEndMonth = 0;
    uint16_t uRangeStartDay = 0;
    uint16_t uRangeEndDay = 0;
    uint16_t uRangeStartDOW = 0;
    uint16_t uRangeEndDOW = 0;
    utime utRangeStart = 0;
    utime utRangeEnd = 0;
    uint8_t uMediaType = 0;  // drivetype
    // The drive's index among those of that kind; for CD and DVD, its number in StarBurnHandler.
    uint8_t uMediaDevice = 0;
    SetupText szDeviceName{};
    SetupText szMediaPath{};
    uint32_t uCtg = 0;       // RecordKind bits: which kinds of recordings are copied
    uint64_t cbCtgItem = 0;  // cameras
    ZN_SETUP_RECORD(cfgSET_BACKSCHD_ITEM)
};

struct cfgSET_BACKSCHD {
    uint64_t uVer = 0;
    SetupList<cfgSET_BACKSCHD_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_BACKSCHD)
};

}  // namespace zn
