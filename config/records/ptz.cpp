#include "config/records/ptz.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_PTZINFO, FIELD(bPTZUsed), FIELD(szPTZModelName), FIELD(nPTZBps, "9600"),
                FIELD(nPTZAddress), FIELD(uPort, "1"), FIELD(uMode), FIELD(uParity),
                FIELD(uDatabit, "8"), FIELD(uStopbit, "1"))

ZN_SETUP_FIELDS(cfgSET_PTZ_CAM, FIELD(uVer), LIST(items, "info"))

ZN_SETUP_FIELDS(cfgSET_PTZ_LIST_ITEM, FIELD(szName))

ZN_SETUP_FIELDS(cfgSET_PTZ_LIST, FIELD(uVer), FIELD(szPath), OWNERS_LIST(items, "ptzitem"))

ZN_SETUP_FIELDS(cfgSET_PRESET_TOUR_ITEM, FIELD(bUse), FIELD(ciCam), FIELD(szName),
                FIELD(btRepeatType), FIELD(uTourSeq))

ZN_SETUP_FIELDS(cfgSET_PRESET_TOUR_CAM, FIELD(ciCam), UNCOUNTED_LIST(tours, "tour_item"))

ZN_SETUP_FIELDS(cfgSET_PRESET_TOUR, FIELD(uVer), LIST(items, "tour_cam"))

}  // namespace zn
