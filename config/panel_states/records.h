// What a recorder tells programs on other PCs about the panels of the setup console (request 402):
// a byte for each control, and a few limits. Our own setup console doesn't read them: the code of
// its pages, in programs/setup, decides what they show.
//
// 5 is the ordinary state of a control. The members have the names of the attributes in the file,
// so their misspellings must stay.
#pragma once

#include "config/records/fields.h"

namespace zn {

// Declares the controls of a record, and stands first in it. The members that follow it, the
// record's numbers, must also be listed in records.cpp.
#define ZN_CONTROLS(...)                                      \
    uint8_t __VA_ARGS__;                                      \
    static constexpr char16_t kControls[] = u"" #__VA_ARGS__; \
    static const SetupRecord& record();

template <class Panel>
constexpr size_t control_count() {
    return std::ranges::count(Panel::kControls, u',') + 1;
}

struct cfgSET_ALL_PANEL {
    ZN_CONTROLS(bResCam, bResPtz, bResAudio, bResArmin, bResArmOut, bScrExtOut, bRecCamSchd,
                bRecRecSchd, bRecStorage, bRecEvtStorage, bEvtMotion, bEvtObjWch, bEvtArmIn,
                bEvtVloss, bEvtEmgc, bEvtEmail, bBakSchd, bNetInfo, bNetDdns, bNetStmCtrl,
                bNetEmgMon, bSysUser, bSysLog, bSysDateTime, bSysInfo, bSysEtc)
};

struct cfgSET_RES_CAM_PANEL {
    ZN_CONTROLS(bResCamPanel, bEnable, bCvtCh, bCamName, bBrightness, bContrast, bHue, bSaturation,
                bAGC)
    uint16_t uBaseValue;
};

struct cfgSET_RES_PTZ_PANEL {
    ZN_CONTROLS(bEnable, bModel, bAddBtn, bBPS, bAddress, bPtzPort, bPtzInfMode, bPtzParity,
                bPtzDatabit, bPtzStopbit, bDefBtn)
};

struct cfgSET_RES_AUD_PANEL {
    ZN_CONTROLS(bEnable, bVolume, bLive)
};

struct cfgSET_RES_ARMIN_PANEL {
    ZN_CONTROLS(bName, bType, bDiscardTime)
};

struct cfgSET_RES_ARMOUT_PANEL {
    ZN_CONTROLS(bName, bRunTime, bRetryTime)
};

struct cfgSET_SCR_EXTOUT_PANEL {
    ZN_CONTROLS(bSpot1Cam, bSpot1DwellTime, bSpot2Cam, bSpot2DwellTime)
};

struct cfgSET_REC_CAMSCHD_PANEL {
    ZN_CONTROLS(bSchdType, bSchdTypeName, bFrameAll, bQualityAll, bResolAll, bEmgcFrameAll, bFrame,
                bQuality, bResol, bEmgcFrmae, bCamSchdCtrl)
    uint8_t bUseMaxFrame;
    uint32_t nMaxFrame[3];
    uint8_t nQualityStep;
    uint8_t nChipCnt;
};

struct cfgSET_REC_RECSCHD_PANEL {
    ZN_CONTROLS(bSchdType, bYearCal, bContinuous, bMotion, bObjWch, bArmIn, bPreRec, bAtmPos)
    int32_t nExcType;
    uint8_t bMotSchd;
};

struct cfgSET_REC_STG_PANEL {
    ZN_CONTROLS(bStg)
};

struct cfgSET_REC_EVTSTG_PANEL {
    ZN_CONTROLS(bEvtStgUse, bStgCtrl, bContinuous, bMotion, bAlarm, bPreAlarm, bAtmPos)
};

struct cfgSET_EVT_MOTION_PANEL {
    ZN_CONTROLS(bMotionArea, bBlockNum, bSensitivity, bPreRecTime, bPostRecTime, bUseBeep,
                bLinkdedCam, bLinkdedPtz, bLinkedArmOut)
    uint16_t uBlockWidth;
    uint16_t uBlockHeight;
    uint16_t uLastXBlkSize;
    uint16_t uLastYBlkSize;
};

struct cfgSET_EVT_OBJWCH_PANEL {
    ZN_CONTROLS(bObjWchArea, bBlockNum, bSensitivity, bPreRecTime, bPostRecTime, bUseBeep,
                bLinkdedCam, bLinkdedPtz, bLinkedArmOut)
    uint16_t uBlockWidth;
    uint16_t uBlockHeight;
    uint16_t uLastXBlkSize;
    uint16_t uLasYBlkSize;
};

struct cfgSET_EVT_ARMIN_PANEL {
    ZN_CONTROLS(bUse, bName, bPreRecTime, bPostRecTime, bLinkdedCam, bLinkdedPtz, bPtzPreset,
                bLinkedArmOut)
    uint8_t bFullScreen;
};

struct cfgSET_EVT_VLOSS_PANEL {
    ZN_CONTROLS(bBeepUse, bCamName, bLinkdedCam, bLinkdedPtz, bPtzPreset, bLinkedArmOut)
};

struct cfgSET_EVT_EMGC_PANEL {
    ZN_CONTROLS(bMotion, bVloss, bAlarmIn)
};

struct cfgSET_EVT_MAIL_PANEL {
    ZN_CONTROLS(bMailingName, bReceiver, bReceiverCC, bReceiverSetup, bSubject, bSenderName,
                bSenderEMail, bSenderSMTP, bSenderMailAuth, bSenderId, bSenderPw, bNotiItemType,
                bMotionCam, bVlossCam, bArminCam, bAddMailingList, bEditMailingList,
                bDelMailingList, bAdressManage)
};

struct cfgSET_BAK_BAKSCHD_PANEL {
    ZN_CONTROLS(bListName, bDaily, bDailyStartTime, bDailyTimeRange, bWeekly, bWeeklyStartTime,
                bWeeklyTimeRange, bDestSvr, bMediaType, bDevice, bPath, bBakItemCtg, bBakItemCam,
                bBakList, bAddBtn, bEditBtn, bDelBtn)
};

struct cfgSET_NET_INFO_PANEL {
    ZN_CONTROLS(bSysName, bConnType, bDHCP, bIP, bSubnetMask, bGateway, bAutoDNS, bPriDns, bSecDns,
                bVidQuality, bStmBandwidth, bMaxAccept, bPortNum, bPortTestBtn)
    uint16_t uMaxAcceptClient;
};

struct cfgSET_NET_DDNS_PANEL {
    ZN_CONTROLS(bAccId, bAccPw, bSvrAddr, bSvrPort, bClientPort, bRefreshTime, bSyncAppStart,
                bSyncSysStart, bAutoService)
};

struct cfgSET_NET_EMGMON_PANEL {
    ZN_CONTROLS(bItemName, bEmgMonAddr, bEmgMonPort, bDwellTime, bNotiItemType, bMotionCam,
                bVlossCam, bArminCam, bAddItem, bEditItem, bDelItem)
};

struct cfgSET_NET_STREAM_PANEL {
    ZN_CONTROLS(bUseAll, bFrameAll, bQualityAll, bResolAll, bUse, bFrame, bQuality, bResol)
    uint8_t bUseMaxFrame;
    uint32_t nMaxFrame[3];
    uint8_t nChipCnt;
};

struct cfgSET_SYS_USER_PANEL {
    ZN_CONTROLS(bAccTree, bGroupPms, bGroupAdd, bGroupDel, bUserPms, bUserAdd, bUserDel,
                bDisableAcc, bPasswd, bGroup, bPhone, bEmail, bDesc, bAllowLogin, bUsableTerm,
                bUsableTime)
};

struct cfgSET_SYS_LOG_PANEL {
    ZN_CONTROLS(bLogPath, bLogPathBtn, bDuration, bItemSys, bItemNetwork, bItemVideo, bItemDB,
                bItemSetup, bItemBackup, bItemAlarmIn, bItemAlarmOut, bItemNotify, bRng, bRngStart,
                bRngEnd, bSearchBtn, bCtgLevel, bCtgType, bViewCnt, bMovePage, bGoto, bPrint,
                bSaveAs, bLogList)
};

struct cfgSET_SYS_DATETIME_PANEL {
    ZN_CONTROLS(bDateTime, bGetInetTimeBtn, bDateTimeUpdateBtn, bTimeZone, bTimeZoneBtn, bTimeSvr,
                bTimeSvrAddBtn, bTimeSvrDelBtn, bTimeSyncReboot, bTimeSyncSchd, bTimeSyncHourly,
                bTimeSyncDaily, bOverwriteOpt)
};

struct cfgSET_SYS_ETC_PANEL {
    ZN_CONTROLS(bWMRec, bWMDisp, bVidFmt, bRecType, bUseAlarmOut, bAlarmOutId, bDwellTime,
                bSysRestart, bRestartCycle, bRestartTime, bLanguage, bSetupImport, bSetupExport,
                bExportPath)
};

}  // namespace zn
