#include "config/records/ptz.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_PTZINFO, FIELD(bPTZUsed, "0"), FIELD(szPTZModelName, ""),
                FIELD(nPTZBps, "9600"), FIELD(nPTZAddress, "0"), FIELD(uPort, "1"),
                FIELD(uMode, "0"), FIELD(uParity, "0"), FIELD(uDatabit, "8"), FIELD(uStopbit, "1"))

ZN_SETUP_FIELDS(cfgSET_PTZ_CAM, FIELD(uVer, "0"), LIST(items, "info"))

ZN_SETUP_FIELDS(cfgSET_PTZ_LIST_ITEM, FIELD(szName, ""))

ZN_SETUP_FIELDS(cfgSET_PTZ_LIST, FIELD(uVer, "0"), FIELD(szPath, ""), OWNERS_LIST(items, "ptzitem"))

ZN_SETUP_FIELDS(cfgSET_PRESET_TOUR_ITEM, FIELD(bUse, "0"), FIELD(ciCam, "0"), FIELD(szName, ""),
                FIELD(btRepeatType, "0"), FIELD(uTourSeq, "0"))

ZN_SETUP_FIELDS(cfgSET_PRESET_TOUR_CAM, FIELD(ciCam, "0"), UNCOUNTED_LIST(tours, "tour_item"))

ZN_SETUP_FIELDS(cfgSET_PRESET_TOUR, FIELD(uVer, "0"), LIST(items, "tour_cam"))

}  // namespace zn
