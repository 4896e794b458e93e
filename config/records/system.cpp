#include "config/records/system.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_SYSTEM, FIELD(uVer, "0"), FIELD(uVideFormat, "0"), FIELD(uDbWriteType, "0"),
                FIELD(bUseAlarmOut, "0"), FIELD(aiAlarmOutId, "0"), FIELD(uDwellTime, "3"),
                FIELD(bDBWUseBeep, "0"), FIELD(uWaterMark, "0"), FIELD(uWaterMarkDisp, "0"),
                FIELD(bUseRestart, "0"), FIELD(uRestartCycle, "0"), FIELD(utRestartTime, "0"),
                FIELD(uIplbTime, "0"), FIELD(uIbakTime, "0"), FIELD(bUseDBAutoDel, "0"),
                FIELD(uRetentionType, "0"), FIELD(uRetentionTime, "0"),
                FIELD(bUseEventProtect, "0"))

ZN_SETUP_FIELDS(cfgSET_LOG, FIELD(uVer, "0"), FIELD(szPath, ""), FIELD(uDuration, "0"),
                FIELD(uMaxSize, "0"), FIELD(cbLogItem, "0"))

ZN_SETUP_FIELDS(cfgSET_SYS_INFO, FIELD(uVer, "0"), FIELD(szLocation, ""))

ZN_SETUP_FIELDS(cfgSET_SYS_USER, FIELD(uVer, "0"), FIELD(szDefLoginId, ""))

ZN_SETUP_FIELDS(cfgSET_LANG_ITEM, FIELD(uLangID, "0"), FIELD(szLangName, ""))

ZN_SETUP_FIELDS(cfgSET_LANGUAGE, FIELD(uVer, "0"), FIELD(szLang, ""), LIST(items, "langitem"))

ZN_SETUP_FIELDS(cfgSET_DELIMITER_ITEM, FIELD(uType, "0"), FIELD(lpDelimiter, ""))

ZN_SETUP_FIELDS(cfgSET_DTFORMAT_ITEM, FIELD(uType, "0"), FIELD(lpDtFormat, ""))

ZN_SETUP_FIELDS(cfgSET_DTFORMAT, FIELD(uVer, "0"), FIELD(lpCurDateFormat, ""),
                FIELD(lpCurTimeFormat, ""), FIELD(lpCurDelimiter, ""),
                LIST(delimiters, "delimiterlist"), LIST(formats, "formatlist"))

ZN_SETUP_FIELDS(cfgSET_TIMESVR_ITEM, FIELD(lpSvrName, ""))

ZN_SETUP_FIELDS(cfgSET_TIMESVR, FIELD(uVer, "0"), FIELD(szSelSvrName, ""), FIELD(bUseTimeSvr, "0"),
                OWNERS_LIST(items, "svrlist"))

ZN_SETUP_FIELDS(cfgSET_TIMESYNCSCHD, FIELD(uVer, "0"), FIELD(bRunStartup, "0"),
                FIELD(bUseSchd, "0"), FIELD(uMode, "0"), FIELD(uCycleHour, "0"), FIELD(uDay, "0"),
                FIELD(uHour, "0"), FIELD(uMin, "0"), FIELD(uSec, "0"), FIELD(uOverwriteMode, "0"),
                FIELD(utLastUpdateTime, "0"))

}  // namespace zn
