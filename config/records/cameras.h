// Cameras: their pictures, and the presets by which they record.
#pragma once

#include "config/records/fields.h"

namespace zn {

// Not a real record: the table in config/types/setup_table.cpp needs a row for every type, even for
// kSetupNone.
struct cfgNONE {
    uint32_t nSize = 0;
    ZN_SETUP_RECORD(cfgNONE)
};

// The IP camera models that our setup console offers. Other consoles may set one of those in
// media/base/models.h.
constexpr char16_t kUsualIpCamModel[] = u"VORN PT";
constexpr const char16_t* kOfferedIpCamModels[] = {u"Axis", u"Tessaro", kUsualIpCamModel};

struct cfgSET_IPCAM_INFO {
    SetupText szIpCamModel{};
    SetupText szIpCamAddr{};
    uint32_t uIpCamPort = 0;
    SetupText szIpCamId{};
    SetupText szIpCamPw{};
    ZN_SETUP_RECORD(cfgSET_IPCAM_INFO)
};

struct cfgSET_CAM_INFO {
    uint8_t bEnable = 0;
    SetupText szName{};
    uint16_t btBrightness = 0;
    uint16_t btContrast = 0;
    uint16_t btHue = 0;
    uint16_t btSaturation = 0;
    // Hidden from users who lack PMS_WATCH_COVERT (live pictures) or PMS_PLB_COVERT (recordings).
    uint8_t bCovert = 0;
    uint8_t bAgc = 0;       // automatic gain control
    uint8_t bUseIpCam = 0;  // fed by the IP camera below
    SetupList<cfgSET_IPCAM_INFO> ipcameras{};
    ZN_SETUP_RECORD(cfgSET_CAM_INFO)
};

struct cfgSET_CAMERA {
    uint64_t uVer = 0;
    SetupList<cfgSET_CAM_INFO> items{};  // one for each channel
    ZN_SETUP_RECORD(cfgSET_CAMERA)
};

// One camera in one preset. Codes of resolution and quality: see SetupManager::CreateQualityData.
struct cfgSET_FRAME_INFO {
    uint16_t uRecQuality = 0;  // stored but not used: vqtRecQlt decides
    uint16_t vrfResFmt = 0;    // resolution code; bits 8 to 11: the video standard
    uint16_t uWidth = 0;
    uint16_t uHeight = 0;
    uint16_t uFrameRate = 0;   // frames a second
    uint16_t uFrameRateX = 0;  // the same in an emergency
    uint16_t vqtRecQlt = 0;    // quality code
    ZN_SETUP_RECORD(cfgSET_FRAME_INFO)
};

// A recording preset. The setup console calls it a schedule type, and draws its hours in `uRGB`.
struct cfgSET_CAMABL_INFO {
    SetupText szName{};
    COLORREF uRGB = 0;
    SetupList<cfgSET_FRAME_INFO> frames{};  // one for each camera
    ZN_SETUP_RECORD(cfgSET_CAMABL_INFO)
};

struct cfgSET_CAMABILITY {
    uint64_t uVer = 0;
    SetupList<cfgSET_CAMABL_INFO> items{};
    ZN_SETUP_RECORD(cfgSET_CAMABILITY)
};

// A display layout of a watch console. Neither our programs nor their files use these records.
struct cfgSET_DISP_INFO {
    SetupText szName{};
    uint16_t uSettingA = 0;
    uint16_t uSettingB = 0;
    uint8_t btCameras[128] = {};
    ZN_SETUP_RECORD(cfgSET_DISP_INFO)
};

struct cfgSET_DISPCAM {
    uint64_t uVer = 0;
    SetupList<cfgSET_DISP_INFO> items{};
    ZN_SETUP_RECORD(cfgSET_DISPCAM)
};

}  // namespace zn
