// What is connected to the recorder: sound, alarm contacts, external monitors, cash registers and
// keyboards.
#pragma once

#include "config/records/fields.h"

namespace zn {

struct cfgSET_MIC_INFO {
    uint8_t bEnable = 0;
    SetupText szAudName{};
    uint8_t bLive = 0;  // sent to live viewers
    uint8_t bRec = 0;   // recorded
    uint8_t bAgc = 0;
    uint16_t uVolume = 0;
    uint8_t btSource = 0;
    uint16_t uSampleRate = 0;  // kHz: 8 or 16
    uint8_t uSampleSize = 0;   // bits
    // The cameras that this input is heard with. In recordings and on other PCs, only the lowest of
    // them has the sound.
    uint64_t cbLinkCam = 0;
    ZN_SETUP_RECORD(cfgSET_MIC_INFO)
};

struct cfgSET_MIC {
    uint64_t uVer = 0;
    SetupList<cfgSET_MIC_INFO> items{};
    ZN_SETUP_RECORD(cfgSET_MIC)
};

enum ContactType : uint8_t { kNormallyOpen, kNormallyClosed };

struct cfgSET_ARMIN_ITEM {
    uint16_t nID = 0;
    SetupText szName{};
    uint8_t btSignalType = 0;   // ContactType
    uint8_t bOnOff[144] = {};   // for each ten minutes of a day; stored but not used
    uint16_t uDiscardTime = 0;  // ms after a signal in which further ones are ignored
    uint8_t bTimeSync = 0;      // with kOemPim, the signal sets the recorder's clock
    ZN_SETUP_RECORD(cfgSET_ARMIN_ITEM)
};

struct cfgSET_ARMIN {
    uint64_t uVer = 0;
    SetupList<cfgSET_ARMIN_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_ARMIN)
};

struct cfgSET_ARMOUT_ITEM {
    uint16_t nID = 0;
    SetupText szName{};
    uint8_t bOnOff[144] = {};
    uint16_t nRunTime = 0;  // seconds that it stays on
    uint16_t uRetryTimes = 0;
    uint8_t bAutoOnTime[144] = {};  // stored but not used
    ZN_SETUP_RECORD(cfgSET_ARMOUT_ITEM)
};

struct cfgSET_ARMOUT {
    uint64_t uVer = 0;
    SetupList<cfgSET_ARMOUT_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_ARMOUT)
};

struct cfgSET_DIVIDE {
    uint16_t uDiv = 0;  // panes
    uint64_t cbDivCam = 0;
    ZN_SETUP_RECORD(cfgSET_DIVIDE)
};

// A monitor that shows one camera after the other.
struct cfgSET_SPOT {
    uint16_t uDwellTime = 3;  // seconds
    uint64_t cbCam = 0;
    uint64_t cbMotion = 0;
    uint64_t cbObjWch = 0;
    uint64_t abAlarm = 0;
    ZN_SETUP_RECORD(cfgSET_SPOT)
};

struct cfgSET_EXTOUT {
    uint64_t uVer = 0;
    uint16_t uMode = 0;
    uint64_t cbCam = 0;
    uint32_t uDwellTime = 0;  // seconds
    uint16_t uCurDiv = 0;     // uDiv of the division in use
    SetupList<cfgSET_DIVIDE> divisions{};
    SetupList<cfgSET_SPOT> spots{};
    ZN_SETUP_RECORD(cfgSET_EXTOUT)
};

struct cfgSET_POS {
    uint8_t bUse = 0;
    ZN_SETUP_RECORD(cfgSET_POS)
};

// A cash register.
struct cfgSET_POS_SETTING {
    uint16_t uLinkCam = 0;  // the camera whose recordings carry the text
    SetupText szPosModel{};
    SetupText szPosFormat{};  // its receipt format: szPosFormatModel of a cfgSET_POS_FORMAT_ITEM
    uint16_t uPosId = 0;      // 0 to 31; of two with the same id the later one counts
    uint16_t uInterfaceMode = 0;
    uint16_t uPort = 0;
    uint32_t uBaudRate = 0;
    uint16_t uParity = 0;
    uint16_t uDatabit = 0;
    uint16_t uStopbit = 0;
    uint8_t bUse = 0;  // the text is shown over the cameras of cbDispCam
    uint16_t uDispTime = 0;
    uint16_t uWaitTime = 0;
    uint64_t cbDispCam = 0;
    ZN_SETUP_RECORD(cfgSET_POS_SETTING)
};

struct cfgSET_POS_SETTING_LIST {
    uint64_t uVer = 0;
    uint32_t uDBAlloc = 0;
    SetupList<cfgSET_POS_SETTING> items{};
    ZN_SETUP_RECORD(cfgSET_POS_SETTING_LIST)
};

// The words that mark the parts of a receipt.
struct cfgSET_POS_FORMAT_ITEM {
    SetupText szPosFormatModel{};
    SetupText szExceptionCode{};
    SetupText szMachineTrans{};  // transaction number
    SetupText szKey_STrans{};    // starts a transaction
    SetupText szKey_ETrans{};    // ends it
    SetupText szCancel{};
    SetupText szSeller{};
    SetupText szMoney{};
    SetupText szTotal{};
    SetupText szQuant{};
    SetupText szDate{};
    SetupText szTime{};
    SetupText szCash{};
    SetupText szCard{};
    SetupText szUserCutoff0{};
    SetupText szUserCutoff1{};
    SetupText szUserCutoff2{};
    SetupText szUserCutoff3{};
    SetupText szUserCutoff4{};
    SetupText szUserCutoff5{};
    SetupText szUserCutoff6{};
    SetupText szUserCutoff7{};
    SetupText szUserCutoff8{};
    SetupText szUserCutoff9{};
    ZN_SETUP_RECORD(cfgSET_POS_FORMAT_ITEM)
};

struct cfgSET_POS_FORMAT_LIST {
    uint64_t uVer = 0;
    SetupList<cfgSET_POS_FORMAT_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_POS_FORMAT_LIST)
};

enum KeypadDrives : uint8_t { kKeypadDrivesConsoles, kKeypadDrivesSpot };

// A control keyboard on a serial line.
struct cfgSET_KEYPAD_INFO {
    uint16_t uKeypadId = 0;
    SetupText szKeypadName{};
    uint8_t bUse = 0;
    uint8_t uControl = 0;  // KeypadDrives
    SetupText szModelName{};
    uint16_t nBps = 0;
    uint16_t nAddress = 0;
    uint16_t uPort = 0;
    uint16_t uMode = 0;    // 0 RS232, 1 RS422, 2 RS485
    uint16_t uParity = 0;  // SerialSettings::Parity
    uint16_t uDatabit = 0;
    uint16_t uStopbit = 0;  // SerialSettings::StopBits
    ZN_SETUP_RECORD(cfgSET_KEYPAD_INFO)
};

constexpr int kMostKeypads = 4;

struct cfgSET_KEYPAD {
    uint64_t uVer = 0;
    uint16_t uDvrId = 0;  // by which the keyboards address this recorder
    SetupList<cfgSET_KEYPAD_INFO> items{};
    ZN_SETUP_RECORD(cfgSET_KEYPAD)
};

}  // namespace zn
