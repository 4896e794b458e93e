#include "config/records/devices.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_MIC_INFO, FIELD(bEnable, "0"), FIELD(szAudName, ""), FIELD(bLive, "0"),
                FIELD(bRec, "0"), FIELD(bAgc, "0"), FIELD(uVolume, "0"), FIELD(btSource, "0"),
                FIELD(uSampleRate, "0"), FIELD(uSampleSize, "0"), FIELD(cbLinkCam, "0"))

ZN_SETUP_FIELDS(cfgSET_MIC, FIELD(uVer, "0"), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_ARMIN_ITEM, FIELD(nID, "0"), FIELD(szName, ""), FIELD(btSignalType, "0"),
                FIELD(bOnOff, "0"), FIELD(uDiscardTime, "0"), FIELD(bTimeSync, "0"))

ZN_SETUP_FIELDS(cfgSET_ARMIN, FIELD(uVer, "0"), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_ARMOUT_ITEM, FIELD(nID, "0"), FIELD(szName, ""), FIELD(bOnOff, "0"),
                FIELD(nRunTime, "0"), FIELD(uRetryTimes, "0"), FIELD(bAutoOnTime, "0"))

ZN_SETUP_FIELDS(cfgSET_ARMOUT, FIELD(uVer, "0"), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_DIVIDE, FIELD(uDiv, "0"), FIELD(cbDivCam, "0"))

ZN_SETUP_FIELDS(cfgSET_SPOT, FIELD(uDwellTime, "3"), FIELD(cbCam, "0"), FIELD(cbMotion, "0"),
                FIELD(cbObjWch, "0"), FIELD(abAlarm, "0"))

ZN_SETUP_FIELDS(cfgSET_EXTOUT, FIELD(uVer, "0"), FIELD(uMode, "1"), FIELD(cbCam, "0"),
                FIELD(uDwellTime, "3"), FIELD(uCurDiv, "0"), LIST(divisions, "div"),
                LIST(spots, "spot"))

ZN_SETUP_FIELDS(cfgSET_POS, FIELD(bUse, "0"))

ZN_SETUP_FIELDS(cfgSET_POS_SETTING, FIELD(uLinkCam, "0"), FIELD(szPosModel, ""),
                FIELD(szPosFormat, ""), FIELD(uPosId, "0"), FIELD(uInterfaceMode, "0"),
                FIELD(uPort, "0"), FIELD(uBaudRate, "0"), FIELD(uParity, "0"), FIELD(uDatabit, "0"),
                FIELD(uStopbit, "0"), FIELD(bUse, "0"), FIELD(uDispTime, "0"),
                FIELD(uWaitTime, "0"), FIELD(cbDispCam, "0"))

ZN_SETUP_FIELDS(cfgSET_POS_SETTING_LIST, FIELD(uVer, "0"), FIELD(uDBAlloc, "0"),
                OWNERS_LIST(items, "pos_setting"))

ZN_SETUP_FIELDS(cfgSET_POS_FORMAT_ITEM, FIELD(szPosFormatModel, ""), FIELD(szExceptionCode, ""),
                FIELD(szMachineTrans, ""), FIELD(szKey_STrans, ""), FIELD(szKey_ETrans, ""),
                FIELD(szCancel, ""), FIELD(szSeller, ""), FIELD(szMoney, ""), FIELD(szTotal, ""),
                FIELD(szQuant, ""), FIELD(szDate, ""), FIELD(szTime, ""), FIELD(szCash, ""),
                FIELD(szCard, ""), FIELD(szUserCutoff0, ""), FIELD(szUserCutoff1, ""),
                FIELD(szUserCutoff2, ""), FIELD(szUserCutoff3, ""), FIELD(szUserCutoff4, ""),
                FIELD(szUserCutoff5, ""), FIELD(szUserCutoff6, ""), FIELD(szUserCutoff7, ""),
                FIELD(szUserCutoff8, ""), FIELD(szUserCutoff9, ""))

ZN_SETUP_FIELDS(cfgSET_POS_FORMAT_LIST, FIELD(uVer, "0"), OWNERS_LIST(items, "pos_format"))

ZN_SETUP_FIELDS(cfgSET_KEYPAD_INFO, FIELD(uKeypadId, "0"), FIELD(szKeypadName, ""),
                FIELD(bUse, "0"), FIELD(uControl, "0"), FIELD(szModelName, ""), FIELD(nBps, "9600"),
                FIELD(nAddress, "0"), FIELD(uPort, "1"), FIELD(uMode, "0"), FIELD(uParity, "0"),
                FIELD(uDatabit, "8"), FIELD(uStopbit, "1"))

ZN_SETUP_FIELDS(cfgSET_KEYPAD, FIELD(uVer, "0"), FIELD(uDvrId, "1"), LIST(items, "info"))

}  // namespace zn
