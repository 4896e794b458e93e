#include "config/records/events.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_EVTSTG, FIELD(uVer, "0"), FIELD(bUse, "0"), FIELD(uContinue, "0"),
                FIELD(uAlm, "0"), FIELD(uPreAlm, "0"), FIELD(uMotion, "0"), FIELD(uEtcEvt, "0"))

ZN_SETUP_FIELDS(cfgSET_ARMREC_INFO, FIELD(nPreTime, "0"), FIELD(nPreQuality, "0"),
                FIELD(nPreFrame, "0"), FIELD(nPostTime, "0"), FIELD(nPostQuality, "0"),
                FIELD(nPostFrame, "0"))

ZN_SETUP_FIELDS(cfgSET_ARMREC, FIELD(uVer, "0"), LIST(items, "items"))

// Object watch zones lack the two fields of the motion schedule.
#define ZONE_FIELDS                                                                          \
    FIELD(szZoneName, ""), FIELD(uBlockCnt, "0"), FIELD(uLevel, "0"), FIELD(bDispArea, "0"), \
        COLOR(clrRGB, "0 0 255"), FIELD(uZoneType, "0"), FIELD(utStartTime, "0"),            \
        FIELD(utEndTime, "0"), FIELD(uMdSet, "0")

ZN_SETUP_FIELDS(cfgSET_ZONE_ITEM, ZONE_FIELDS)

ZN_SETUP_FIELDS(cfgSET_MD_ZONE_ITEM, ZONE_FIELDS, COLOR(clrTimeZone, "0 0 0"),
                FIELD(nSchdType, "-1"))

template <class Zone>
ZN_SETUP_FIELDS(SetupWatchItem<Zone>, FIELD(bUse, "1"), FIELD(bUseBeep, "0"),
                FIELD(uPreRecTime, "0"), FIELD(uPostRecTime, "0"), FIELD(uLinkArmOut, "0"),
                FIELD(uLinkCam, "0"), FIELD(uPresetCam, "0"), FIELD(uPresetNum, "0"),
                FIELD(uFullScreen, "0"), LIST(zones, "zone"))
template struct SetupWatchItem<cfgSET_MD_ZONE_ITEM>;
template struct SetupWatchItem<cfgSET_ZONE_ITEM>;

ZN_SETUP_FIELDS(cfgSET_MOTION, FIELD(uVer, "0"), LIST(items, "item"))

ZN_SETUP_FIELDS(cfgSET_OBJWCH, FIELD(uVer, "0"), LIST(items, "item"))

ZN_SETUP_FIELDS(cfgSET_EVT_ARMIN_ITEM, FIELD(bUse, "0"), FIELD(uPreRecTime, ""),
                FIELD(uPostRecTime, ""), FIELD(uPresetCam, ""), FIELD(uPresetNum, ""),
                FIELD(cbLinkCam, ""), FIELD(cbLinkRly, ""), FIELD(uFullScreen, ""),
                FIELD(uBeep, "0"))

ZN_SETUP_FIELDS(cfgSET_EVT_ARMIN, FIELD(uVer, "0"), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_VLOSS_ITEM, FIELD(bBeep, "0"), FIELD(bLinkRec, "0"), FIELD(bLinkAlmOut, "0"),
                FIELD(uPresetCam, "0"), FIELD(uPresetNum, "0"))

ZN_SETUP_FIELDS(cfgSET_VLOSS, FIELD(uVer, "0"), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_EMGC, FIELD(uVer, "0"), FIELD(bMotion, "0"), FIELD(bVLoss, "0"),
                FIELD(bAlmIn, "0"), FIELD(bObjWch, "0"))

}  // namespace zn
