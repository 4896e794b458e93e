#include "config/records/cameras.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgNONE, FIELD(nSize, "0"))

ZN_SETUP_FIELDS(cfgSET_IPCAM_INFO, FIELD(szIpCamModel, ""), FIELD(szIpCamAddr, ""),
                FIELD(uIpCamPort, ""), FIELD(szIpCamId, ""), FIELD(szIpCamPw, ""))

ZN_SETUP_FIELDS(cfgSET_CAM_INFO, FIELD(bEnable, "1"), FIELD(szName, ""), FIELD(btBrightness, "127"),
                FIELD(btContrast, "127"), FIELD(btHue, "127"), FIELD(btSaturation, "127"),
                FIELD(bCovert, "0"), FIELD(bAgc, "0"), FIELD(bUseIpCam, "0"),
                LIST(ipcameras, "ipcamera"))

ZN_SETUP_FIELDS(cfgSET_CAMERA, FIELD(uVer, "0"), LIST(items, "info"))

ZN_SETUP_FIELDS(cfgSET_FRAME_INFO, FIELD(uRecQuality, "0"), FIELD(vrfResFmt, "4370"),
                FIELD(uWidth, "0"), FIELD(uHeight, "0"), FIELD(uFrameRate, "0"),
                FIELD(uFrameRateX, "0"), FIELD(vqtRecQlt, "4355"))

ZN_SETUP_FIELDS(cfgSET_CAMABL_INFO, FIELD(szName, ""), COLOR(uRGB, "0 0 0"),
                LIST(frames, "frameinfo"))

ZN_SETUP_FIELDS(cfgSET_CAMABILITY, FIELD(uVer, "0"), LIST(items, "camablinfo"))

ZN_SETUP_FIELDS(cfgSET_DISP_INFO, FIELD(szName, ""), FIELD(uSettingA, "0"), FIELD(uSettingB, "0"),
                FIELD(btCameras, "0"))

ZN_SETUP_FIELDS(cfgSET_DISPCAM, FIELD(uVer, "0"), LIST(items, "disp"))

}  // namespace zn
