#include "config/records/events.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_EVTSTG, FIELD(uVer), FIELD(bUse), FIELD(uContinue), FIELD(uAlm),
                FIELD(uPreAlm), FIELD(uMotion), FIELD(uEtcEvt))

ZN_SETUP_FIELDS(cfgSET_ARMREC_INFO, FIELD(nPreTime), FIELD(nPreQuality), FIELD(nPreFrame),
                FIELD(nPostTime), FIELD(nPostQuality), FIELD(nPostFrame))

ZN_SETUP_FIELDS(cfgSET_ARMREC, FIELD(uVer), LIST(items, "items"))

// The fields that the zones of motion and of object watch share.
#define ZONE_FIELDS                                                                       \
    FIELD(szZoneName), FIELD(uBlockCnt), FIELD(uLevel), FIELD(bDispArea),                 \
        COLOR(clrRGB, "0 0 255"), FIELD(uZoneType), FIELD(utStartTime), FIELD(utEndTime), \
        FIELD(uMdSet)

ZN_SETUP_FIELDS(cfgSET_ZONE_ITEM, ZONE_FIELDS)

ZN_SETUP_FIELDS(cfgSET_MD_ZONE_ITEM, ZONE_FIELDS, COLOR(clrTimeZone), FIELD(nSchdType, "-1"))

template <class Zone>
ZN_SETUP_FIELDS(SetupWatchItem<Zone>, FIELD(bUse, "1"), FIELD(bUseBeep), FIELD(uPreRecTime),
                FIELD(uPostRecTime), FIELD(uLinkArmOut), FIELD(uLinkCam), FIELD(uPresetCam),
                FIELD(uPresetNum), FIELD(uFullScreen), LIST(zones, "zone"))
template struct SetupWatchItem<cfgSET_MD_ZONE_ITEM>;
template struct SetupWatchItem<cfgSET_ZONE_ITEM>;

ZN_SETUP_FIELDS(cfgSET_MOTION, FIELD(uVer), LIST(items, "item"))

ZN_SETUP_FIELDS(cfgSET_OBJWCH, FIELD(uVer), LIST(items, "item"))

ZN_SETUP_FIELDS(cfgSET_EVT_ARMIN_ITEM, FIELD(bUse), FIELD(uPreRecTime), FIELD(uPostRecTime),
                FIELD(uPresetCam), FIELD(uPresetNum), FIELD(cbLinkCam), FIELD(cbLinkRly),
                FIELD(uFullScreen), FIELD(uBeep))

ZN_SETUP_FIELDS(cfgSET_EVT_ARMIN, FIELD(uVer), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_VLOSS_ITEM, FIELD(bBeep), FIELD(bLinkRec), FIELD(bLinkAlmOut),
                FIELD(uPresetCam), FIELD(uPresetNum))

ZN_SETUP_FIELDS(cfgSET_VLOSS, FIELD(uVer), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_EMGC, FIELD(uVer), FIELD(bMotion), FIELD(bVLoss), FIELD(bAlmIn),
                FIELD(bObjWch))

}  // namespace zn
