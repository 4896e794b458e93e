// The events that the recorder looks for, and what it does when one happens.
#pragma once

#include "common/types.h"
#include "config/records/fields.h"

namespace zn {

// The shares of kinds of recording in the store, in percent. Stored but not used.
struct cfgSET_EVTSTG {
    uint64_t uVer = 0;
    uint8_t bUse = 0;
    uint16_t uContinue = 0;
    uint16_t uAlm = 0;
    uint16_t uPreAlm = 0;
    uint16_t uMotion = 0;
    uint16_t uEtcEvt = 0;
    ZN_SETUP_RECORD(cfgSET_EVTSTG)
};

struct cfgSET_ARMREC_INFO {
    uint32_t nPreTime = 0;
    uint16_t nPreQuality = 0;
    uint16_t nPreFrame = 0;
    uint32_t nPostTime = 0;
    uint16_t nPostQuality = 0;
    uint16_t nPostFrame = 0;
    ZN_SETUP_RECORD(cfgSET_ARMREC_INFO)
};

struct cfgSET_ARMREC {
    uint64_t uVer = 0;
    SetupList<cfgSET_ARMREC_INFO> items{};  // one for each camera
    ZN_SETUP_RECORD(cfgSET_ARMREC)
};

// A detection zone: a grid of uBlockCnt rows and columns. Each number of uMdSet is a row, with a
// bit for each watched block.
struct cfgSET_ZONE_ITEM {
    SetupText szZoneName{};
    uint16_t uBlockCnt = 0;
    uint16_t uLevel = 0;  // sensitivity
    uint8_t bDispArea = 0;
    COLORREF clrRGB = 0;
    uint8_t uZoneType = 0;    // 1: the whole picture, in force when no other zone is
    int64_t utStartTime = 0;  // ms of the local day; see holds_time() in config/rules.h
    int64_t utEndTime = 0;
    uint64_t uMdSet[32] = {};
    ZN_SETUP_RECORD(cfgSET_ZONE_ITEM)
};
using cfgSET_OW_ZONE_ITEM = cfgSET_ZONE_ITEM;

struct cfgSET_MD_ZONE_ITEM {
    SetupText szZoneName{};
    uint16_t uBlockCnt = 0;
    uint16_t uLevel = 0;
    uint8_t bDispArea = 0;
    COLORREF clrRGB = 0;
    uint8_t uZoneType = 0;
    int64_t utStartTime = 0;
    int64_t utEndTime = 0;
    uint64_t uMdSet[32] = {};
    COLORREF clrTimeZone = 0;  // stored but not used
    int16_t nSchdType = 0;     // below 0: the motion schedule leaves this zone out
    ZN_SETUP_RECORD(cfgSET_MD_ZONE_ITEM)
};

// What the recorder does when one camera shows motion, or when object watch finds something there.
template <class Zone>
struct SetupWatchItem {
    uint8_t bUse = 0;
    uint8_t bUseBeep = 0;
    uint32_t uPreRecTime = 0;  // seconds; see event_seconds() in config/rules.h
    uint32_t uPostRecTime = 0;
    uint64_t uLinkArmOut = 0;  // alarm outputs that are switched on
    uint64_t uLinkCam = 0;     // cameras that record
    uint16_t uPresetCam = 0;
    uint16_t uPresetNum = 0;
    uint16_t uFullScreen = 0;
    SetupList<Zone> zones{};
    ZN_SETUP_RECORD(SetupWatchItem)
};
// A camera has this many motion zones for each kind of day (see schedule_day() in config/rules.h).
// The last one is in force when none of the others is.
constexpr int kMotionAreas = 5;
using cfgSET_MD_ITEM = SetupWatchItem<cfgSET_MD_ZONE_ITEM>;
using cfgSET_OBJWCH_ITEM = SetupWatchItem<cfgSET_ZONE_ITEM>;

struct cfgSET_MOTION {
    uint64_t uVer = 0;
    SetupList<cfgSET_MD_ITEM> items{};  // one for each camera
    ZN_SETUP_RECORD(cfgSET_MOTION)
};

struct cfgSET_OBJWCH {
    uint64_t uVer = 0;
    SetupList<cfgSET_OBJWCH_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_OBJWCH)
};

struct cfgSET_EVT_ARMIN_ITEM {
    uint8_t bUse = 0;
    uint32_t uPreRecTime = 0;
    uint32_t uPostRecTime = 0;  // also how long the alarm stays active
    uint16_t uPresetCam = 0;
    uint16_t uPresetNum = 0;
    uint64_t cbLinkCam = 0;
    uint64_t cbLinkRly = 0;  // alarm outputs
    uint16_t uFullScreen = 0;
    uint16_t uBeep = 0;
    ZN_SETUP_RECORD(cfgSET_EVT_ARMIN_ITEM)
};

struct cfgSET_EVT_ARMIN {
    uint64_t uVer = 0;
    SetupList<cfgSET_EVT_ARMIN_ITEM> items{};  // one for each alarm input
    ZN_SETUP_RECORD(cfgSET_EVT_ARMIN)
};

// bLinkRec and bLinkAlmOut are masks in spite of their b. Their names stand in the files.
struct cfgSET_VLOSS_ITEM {
    uint8_t bBeep = 0;
    uint64_t bLinkRec = 0;
    uint64_t bLinkAlmOut = 0;
    uint16_t uPresetCam = 0;
    uint16_t uPresetNum = 0;
    ZN_SETUP_RECORD(cfgSET_VLOSS_ITEM)
};

struct cfgSET_VLOSS {
    uint64_t uVer = 0;
    SetupList<cfgSET_VLOSS_ITEM> items{};  // one for each camera
    ZN_SETUP_RECORD(cfgSET_VLOSS)
};

// Which sources of events switch on the emergency mode.
struct cfgSET_EMGC {
    uint64_t uVer = 0;
    uint64_t bMotion = 0;
    uint64_t bVLoss = 0;
    uint64_t bAlmIn = 0;
    uint64_t bObjWch = 0;
    ZN_SETUP_RECORD(cfgSET_EMGC)
};

}  // namespace zn
