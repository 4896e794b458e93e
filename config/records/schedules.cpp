#include "config/records/schedules.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_CAMTIME, FIELD(uIdx, "0"))

ZN_SETUP_FIELDS(cfgSET_CAMSCHD, FIELD(uVer, "0"), LIST(items, "camtime"))

ZN_SETUP_FIELDS(cfgSET_RECSCHD_ITEM, FIELD(uRecSchdType, "0"), LIST(tables, "rectime"))

ZN_SETUP_FIELDS(cfgSET_RECSCHD, FIELD(uVer, "0"), LIST(items, "recschd_item"))

ZN_SETUP_FIELDS(cfgSET_HOLIDAY_ITEM, FIELD(utDate, "0"), FIELD(utStart, "0"), FIELD(utEnd, "0"),
                FIELD(uRotateInterval, "0"), FIELD(uCount, "0"), FIELD(uRotateType, "0"),
                FIELD(uRangeType, "0"))

ZN_SETUP_FIELDS(cfgSET_HOLIDAY, FIELD(uVer, "0"), OWNERS_LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_BACKSCHD_ITEM, FIELD(szBackListName, ""), FIELD(uTimeType, "0"),
                FIELD(uStartMonth, "0"), FIELD(uStartDay, "0"), FIELD(uStartTimeDOW, "0"),
                FIELD(utStartTime, "0"), FIELD(uRangeStartMonth, "0"), FIELD(uRangeEndMonth, "0"),
                FIELD(uRangeStartDay, "0"), FIELD(uRangeEndDay, "0"), FIELD(uRangeStartDOW, "0"),
                FIELD(uRangeEndDOW, "0"), FIELD(utRangeStart, "0"), FIELD(utRangeEnd, "0"),
                FIELD(uMediaType, "0"), FIELD(uMediaDevice, "0"), FIELD(szDeviceName, ""),
                FIELD(szMediaPath, ""), FIELD(uCtg, "0"), FIELD(cbCtgItem, "0"))

ZN_SETUP_FIELDS(cfgSET_BACKSCHD, FIELD(uVer, "0"), OWNERS_LIST(items, "schditem"))

}  // namespace zn
