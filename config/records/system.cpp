#include "config/records/system.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_SYSTEM, FIELD(uVer), FIELD(uVideFormat), FIELD(uDbWriteType),
                FIELD(bUseAlarmOut), FIELD(aiAlarmOutId), FIELD(uDwellTime, "3"),
                FIELD(bDBWUseBeep), FIELD(uWaterMark), FIELD(uWaterMarkDisp), FIELD(bUseRestart),
                FIELD(uRestartCycle), FIELD(utRestartTime), FIELD(uIplbTime), FIELD(uIbakTime),
                FIELD(bUseDBAutoDel), FIELD(uRetentionType), FIELD(uRetentionTime),
                FIELD(bUseEventProtect))

ZN_SETUP_FIELDS(cfgSET_LOG, FIELD(uVer), FIELD(szPath), FIELD(uDuration), FIELD(uMaxSize),
                FIELD(cbLogItem))

ZN_SETUP_FIELDS(cfgSET_SYS_INFO, FIELD(uVer), FIELD(szLocation))

ZN_SETUP_FIELDS(cfgSET_SYS_USER, FIELD(uVer), FIELD(szDefLoginId))

ZN_SETUP_FIELDS(cfgSET_LANG_ITEM, FIELD(uLangID), FIELD(szLangName))

ZN_SETUP_FIELDS(cfgSET_LANGUAGE, FIELD(uVer), FIELD(szLang), LIST(items, "langitem"))

ZN_SETUP_FIELDS(cfgSET_DELIMITER_ITEM, FIELD(uType), FIELD(lpDelimiter))

ZN_SETUP_FIELDS(cfgSET_DTFORMAT_ITEM, FIELD(uType), FIELD(lpDtFormat))

ZN_SETUP_FIELDS(cfgSET_DTFORMAT, FIELD(uVer), FIELD(lpCurDateFormat), FIELD(lpCurTimeFormat),
                FIELD(lpCurDelimiter), LIST(delimiters, "delimiterlist"),
                LIST(formats, "formatlist"))

ZN_SETUP_FIELDS(cfgSET_TIMESVR_ITEM, FIELD(lpSvrName))

ZN_SETUP_FIELDS(cfgSET_TIMESVR, FIELD(uVer), FIELD(szSelSvrName), FIELD(bUseTimeSvr),
                OWNERS_LIST(items, "svrlist"))

ZN_SETUP_FIELDS(cfgSET_TIMESYNCSCHD, FIELD(uVer), FIELD(bRunStartup), FIELD(bUseSchd), FIELD(uMode),
                FIELD(uCycleHour), FIELD(uDay), FIELD(uHour), FIELD(uMin), FIELD(uSec),
                FIELD(uOverwriteMode), FIELD(utLastUpdateTime))

}  // namespace zn
