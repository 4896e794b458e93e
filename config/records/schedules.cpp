#include "config/records/schedules.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_CAMTIME, FIELD(uIdx))

ZN_SETUP_FIELDS(cfgSET_CAMSCHD, FIELD(uVer), LIST(items, "camtime"))

ZN_SETUP_FIELDS(cfgSET_RECSCHD_ITEM, FIELD(uRecSchdType), LIST(tables, "rectime"))

ZN_SETUP_FIELDS(cfgSET_RECSCHD, FIELD(uVer), LIST(items, "recschd_item"))

ZN_SETUP_FIELDS(cfgSET_HOLIDAY_ITEM, FIELD(utDate), FIELD(utStart), FIELD(utEnd),
                FIELD(uRotateInterval), FIELD(uCount), FIELD(uRotateType), FIELD(uRangeType))

ZN_SETUP_FIELDS(cfgSET_HOLIDAY, FIELD(uVer), OWNERS_LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_BACKSCHD_ITEM, FIELD(szBackListName), FIELD(uTimeType), FIELD(uStartMonth),
                FIELD(uStartDay), FIELD(uStartTimeDOW), FIELD(utStartTime), FIELD(uRangeStartMonth),
                FIELD(uRangeEndMonth), FIELD(uRangeStartDay), FIELD(uRangeEndDay),
                FIELD(uRangeStartDOW), FIELD(uRangeEndDOW), FIELD(utRangeStart), FIELD(utRangeEnd),
                FIELD(uMediaType), FIELD(uMediaDevice), FIELD(szDeviceName), FIELD(szMediaPath),
                FIELD(uCtg), FIELD(cbCtgItem))

ZN_SETUP_FIELDS(cfgSET_BACKSCHD, FIELD(uVer), OWNERS_LIST(items, "schditem"))

}  // namespace zn
