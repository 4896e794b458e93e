// Cameras that pan, tilt and zoom: their lines, their protocols and their tours.
#pragma once

#include "config/records/fields.h"

namespace zn {

struct cfgSET_PTZINFO {
    uint8_t bPTZUsed = 0;
    SetupText szPTZModelName{};  // one of the models of cfgSET_PTZ_LIST, or "Unknown"
    uint16_t nPTZBps = 0;
    uint16_t nPTZAddress = 0;
    uint16_t uPort = 0;  // 1 is the first serial port
    uint16_t uMode = 0;
    uint16_t uParity = 0;  // SerialSettings::Parity
    uint16_t uDatabit = 0;
    uint16_t uStopbit = 0;  // SerialSettings::StopBits, plus 1
    ZN_SETUP_RECORD(cfgSET_PTZINFO)
};

struct cfgSET_PTZ_CAM {
    uint64_t uVer = 0;
    SetupList<cfgSET_PTZINFO> items{};  // one for each camera
    ZN_SETUP_RECORD(cfgSET_PTZ_CAM)
};

struct cfgSET_PTZ_LIST_ITEM {
    SetupText szName{};
    ZN_SETUP_RECORD(cfgSET_PTZ_LIST_ITEM)
};

// The protocol models that the recorder knows, one for each script in a folder.
struct cfgSET_PTZ_LIST {
    uint64_t uVer = 0;
    SetupText szPath{};
    SetupList<cfgSET_PTZ_LIST_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_PTZ_LIST)
};

enum TourRepeats : uint8_t { kTourThereAndBack, kTourOverAgain };

// A walk over presets. See tour_steps() in config/rules.h.
struct cfgSET_PRESET_TOUR_ITEM {
    uint8_t bUse = 0;
    int32_t ciCam = 0;
    SetupText szName{};
    uint8_t btRepeatType = 0;  // TourRepeats
    uint32_t uTourSeq[100] = {};
    ZN_SETUP_RECORD(cfgSET_PRESET_TOUR_ITEM)
};

struct cfgSET_PRESET_TOUR_CAM {
    int32_t ciCam = 0;
    SetupList<cfgSET_PRESET_TOUR_ITEM> tours{};  // tour n is item n - 1
    ZN_SETUP_RECORD(cfgSET_PRESET_TOUR_CAM)
};

struct cfgSET_PRESET_TOUR {
    uint64_t uVer = 0;
    SetupList<cfgSET_PRESET_TOUR_CAM> items{};
    ZN_SETUP_RECORD(cfgSET_PRESET_TOUR)
};

}  // namespace zn
