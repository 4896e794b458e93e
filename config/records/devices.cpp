#include "config/records/devices.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_MIC_INFO, FIELD(bEnable), FIELD(szAudName), FIELD(bLive), FIELD(bRec),
                FIELD(bAgc), FIELD(uVolume), FIELD(btSource), FIELD(uSampleRate),
                FIELD(uSampleSize), FIELD(cbLinkCam))

ZN_SETUP_FIELDS(cfgSET_MIC, FIELD(uVer), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_ARMIN_ITEM, FIELD(nID), FIELD(szName), FIELD(btSignalType), FIELD(bOnOff),
                FIELD(uDiscardTime), FIELD(bTimeSync))

ZN_SETUP_FIELDS(cfgSET_ARMIN, FIELD(uVer), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_ARMOUT_ITEM, FIELD(nID), FIELD(szName), FIELD(bOnOff), FIELD(nRunTime),
                FIELD(uRetryTimes), FIELD(bAutoOnTime))

ZN_SETUP_FIELDS(cfgSET_ARMOUT, FIELD(uVer), LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_DIVIDE, FIELD(uDiv), FIELD(cbDivCam))

ZN_SETUP_FIELDS(cfgSET_SPOT, FIELD(uDwellTime, "3"), FIELD(cbCam), FIELD(cbMotion), FIELD(cbObjWch),
                FIELD(abAlarm))

ZN_SETUP_FIELDS(cfgSET_EXTOUT, FIELD(uVer), FIELD(uMode, "1"), FIELD(cbCam), FIELD(uDwellTime, "3"),
                FIELD(uCurDiv), LIST(divisions, "div"), LIST(spots, "spot"))

ZN_SETUP_FIELDS(cfgSET_POS, FIELD(bUse))

ZN_SETUP_FIELDS(cfgSET_POS_SETTING, FIELD(uLinkCam), FIELD(szPosModel), FIELD(szPosFormat),
                FIELD(uPosId), FIELD(uInterfaceMode), FIELD(uPort), FIELD(uBaudRate),
                FIELD(uParity), FIELD(uDatabit), FIELD(uStopbit), FIELD(bUse), FIELD(uDispTime),
                FIELD(uWaitTime), FIELD(cbDispCam))

ZN_SETUP_FIELDS(cfgSET_POS_SETTING_LIST, FIELD(uVer), FIELD(uDBAlloc),
                OWNERS_LIST(items, "pos_setting"))

ZN_SETUP_FIELDS(cfgSET_POS_FORMAT_ITEM, FIELD(szPosFormatModel), FIELD(szExceptionCode),
                FIELD(szMachineTrans), FIELD(szKey_STrans), FIELD(szKey_ETrans), FIELD(szCancel),
                FIELD(szSeller), FIELD(szMoney), FIELD(szTotal), FIELD(szQuant), FIELD(szDate),
                FIELD(szTime), FIELD(szCash), FIELD(szCard), FIELD(szUserCutoff0),
                FIELD(szUserCutoff1), FIELD(szUserCutoff2), FIELD(szUserCutoff3),
                FIELD(szUserCutoff4), FIELD(szUserCutoff5), FIELD(szUserCutoff6),
                FIELD(szUserCutoff7), FIELD(szUserCutoff8), FIELD(szUserCutoff9))

ZN_SETUP_FIELDS(cfgSET_POS_FORMAT_LIST, FIELD(uVer), OWNERS_LIST(items, "pos_format"))

ZN_SETUP_FIELDS(cfgSET_KEYPAD_INFO, FIELD(uKeypadId), FIELD(szKeypadName), FIELD(bUse),
                FIELD(uControl), FIELD(szModelName), FIELD(nBps, "9600"), FIELD(nAddress),
                FIELD(uPort, "1"), FIELD(uMode), FIELD(uParity), FIELD(uDatabit, "8"),
                FIELD(uStopbit, "1"))

ZN_SETUP_FIELDS(cfgSET_KEYPAD, FIELD(uVer), FIELD(uDvrId, "1"), LIST(items, "info"))

}  // namespace zn
