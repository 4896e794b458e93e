#include "config/records/cameras.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgNONE, FIELD(nSize))

ZN_SETUP_FIELDS(cfgSET_IPCAM_INFO, FIELD(szIpCamModel), FIELD(szIpCamAddr), FIELD(uIpCamPort),
                FIELD(szIpCamId), FIELD(szIpCamPw))

ZN_SETUP_FIELDS(cfgSET_CAM_INFO, FIELD(bEnable, "1"), FIELD(szName), FIELD(btBrightness, "127"),
                FIELD(btContrast, "127"), FIELD(btHue, "127"), FIELD(btSaturation, "127"),
                FIELD(bCovert), FIELD(bAgc), FIELD(bUseIpCam), LIST(ipcameras, "ipcamera"))

ZN_SETUP_FIELDS(cfgSET_CAMERA, FIELD(uVer), LIST(items, "info"))

ZN_SETUP_FIELDS(cfgSET_FRAME_INFO, FIELD(uRecQuality), FIELD(vrfResFmt, "4370"), FIELD(uWidth),
                FIELD(uHeight), FIELD(uFrameRate), FIELD(uFrameRateX), FIELD(vqtRecQlt, "4355"))

ZN_SETUP_FIELDS(cfgSET_CAMABL_INFO, FIELD(szName), COLOR(uRGB), LIST(frames, "frameinfo"))

ZN_SETUP_FIELDS(cfgSET_CAMABILITY, FIELD(uVer), LIST(items, "camablinfo"))

ZN_SETUP_FIELDS(cfgSET_DISP_INFO, FIELD(szName), FIELD(uSettingA), FIELD(uSettingB),
                FIELD(btCameras))

ZN_SETUP_FIELDS(cfgSET_DISPCAM, FIELD(uVer), LIST(items, "disp"))

}  // namespace zn
