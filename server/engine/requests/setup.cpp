// The records of the configuration, as the images in which they travel.
#include <algorithm>

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "server/engine/context/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/ip_cameras/ip_camera_handler.h"
#include "server/engine/requests/handlers.h"

namespace zn::requests {
namespace {

struct RecordRights {
    SetupType type;
    AnyRight load, save;
};

// Consoles load some records at every login. Those with passwords are for who may save them.
constexpr AnyRight kSetupConsole = {PMS_SET_LOGIN};
constexpr RecordRights kRights[] = {
    {kSetupCamera, kLoggedIn, {PMS_SET_CAM}},
    {kSetupPtz, kLoggedIn, {PMS_SET_CAM}},
    {kSetupPtzList, kLoggedIn, {PMS_SET_CAM}},
    {kSetupMic, kLoggedIn, {PMS_SET_AUD}},
    {kSetupAlarmIn, kLoggedIn, {PMS_SET_ARMIN}},
    {kSetupAlarmOut, kLoggedIn, {PMS_SET_ARMIN}},
    {kSetupExternalOut, kSetupConsole, {PMS_SET_EXTOUT}},
    {kSetupCameraAbility, kSetupConsole, {PMS_SET_CAMSCHD}},
    {kSetupCameraSchedule, kSetupConsole, {PMS_SET_CAMSCHD}},
    {kSetupRecordSchedule, kSetupConsole, {PMS_SET_RECSCHD}},
    {kSetupHoliday, kSetupConsole, {PMS_SET_RECSCHD}},
    {kSetupEventStorage, kSetupConsole, {PMS_SET_SYSSET}},
    {kSetupAlarmRecord, kSetupConsole, {PMS_SET_SYSSET}},
    {kSetupMotion, kSetupConsole, {PMS_SET_MOTION}},
    {kSetupObjectWatch, kSetupConsole, {PMS_SET_MOTION}},
    {kSetupAlarmInEvent, kSetupConsole, {PMS_SET_CAM, PMS_SET_ARMIN}},
    {kSetupVideoLoss, kSetupConsole, {PMS_SET_VLOSS}},
    {kSetupEmergency, kSetupConsole, {PMS_SET_EMGC}},
    {kSetupEmail, {PMS_SET_EMAIL}, {PMS_SET_EMAIL}},
    {kSetupEmailGroups, {PMS_SET_EMAIL}, {PMS_SET_EMAIL}},
    {kSetupEmailUsers, {PMS_SET_EMAIL}, {PMS_SET_EMAIL}},
    {kSetupNetwork, kLoggedIn, {PMS_SET_NETWORK}},
    {kSetupEmergencyMonitor, kSetupConsole, {PMS_SET_EMGMON}},
    {kSetupPort, kSetupConsole, {PMS_SET_PORT}},
    {kSetupBackupSchedule, kLoggedIn, {PMS_SET_BACKUP}},
    {kSetupLog, kSetupConsole, {PMS_SET_SYSSET}},
    {kSetupTimeServer, kSetupConsole, {PMS_SET_DATETIME}},
    {kSetupTimeSync, kSetupConsole, {PMS_SET_DATETIME}},
    {kSetupLanguage, kSetupConsole, {PMS_SET_SYSSET}},
    {kSetupSystem, kLoggedIn, {PMS_SET_SYSSET}},
    {kSetupDdns, {PMS_SET_DDNS}, {PMS_SET_DDNS}},
    {kSetupNetStream, kSetupConsole, {PMS_SET_STREAM}},
    {kSetupPos, kSetupConsole, {PMS_SET_SYSSET}},
    {kSetupPosList, kLoggedIn, {PMS_SET_POS}},
    {kSetupPosFormat, kSetupConsole, {PMS_SET_POS}},
    {kSetupSystemInfo, kSetupConsole, {PMS_SET_SYSINFO}},
    {kSetupSystemUser, kLoggedIn, {PMS_SET_USER}},
    {kSetupDateFormat, kLoggedIn, {PMS_SET_DATETIME}},
    {kSetupPresetTour, kLoggedIn, {PMS_WATCH_PTZ, PMS_SET_CAM}},
    {kSetupKeypad, kLoggedIn, {PMS_SET_KEYPAD}},
};

const RecordRights* rights_of(uint32_t type) {
    const RecordRights* const row =
        std::ranges::find(kRights, static_cast<int32_t>(type), &RecordRights::type);
    return row == std::end(kRights) ? nullptr : row;
}

template <class Record>
PacketBytes image_of(const Record& record) {
    uint8_t* image = nullptr;
    uint32_t length = 0;
    if (SetupManager().SaveToMemory(&record, kSetupTypeOf<Record>, image, length)) return {};
    const std::unique_ptr<uint8_t[]> owned(image);
    return PacketBytes(image, image + length);
}

PacketBytes cameras_without_passwords(ServerSettings& settings) {
    cfgSET_CAMERA cameras = *settings.Get<cfgSET_CAMERA>();
    for (cfgSET_CAM_INFO& camera : cameras.items) {
        for (cfgSET_IPCAM_INFO& source : camera.ipcameras) {
            source.szIpCamPw = u"";
            source.szIpCamAddr = without_login(source.szIpCamAddr.c_str()).c_str();
        }
    }
    return image_of(cameras);
}

PacketBytes network_without_password(ServerSettings& settings) {
    cfgSET_NETINFO network = *settings.Get<cfgSET_NETINFO>();
    network.szConnPwd = u"";
    return image_of(network);
}

bool answer_image(Request& request, uint32_t type, const PacketBytes& image) {
    return request.Answer(PKB_GET_CFG_RSP{type, image},
                          image.empty() ? kResultSetupNotLoaded : kResultOk);
}

// The recorder's name lies in the network record, and has a right of its own.
bool save_name(ServerSettings& settings, const PacketBytes& image) {
    cfgSET_NETINFO sent;
    SetupManager().LoadFromMemory(&sent, kSetupNetwork, image.data(),
                                  static_cast<uint32_t>(image.size()));
    if (sent.szSysName == SetupText()) return false;  // the image is of no such record
    return settings.Update<cfgSET_NETINFO>(
               [&](cfgSET_NETINFO& network) { network.szSysName = sent.szSysName; }) == kSetupDone;
}

bool save(Request& request, const PKB_SET_CFG_REQ& body) {
    ServerSettings& settings = request.ctx.settings();
    const RecordRights* const rights = rights_of(body.type);
    if (!rights || body.image.empty()) return false;
    if (request.access.HasAny(rights->save)) {
        return settings.SetSetupFileData(rights->type, body.image.data(),
                                         static_cast<uint32_t>(body.image.size())) == kSetupDone;
    }
    return rights->type == kSetupNetwork && request.access.Has(PMS_SET_SYSINFO) &&
           save_name(settings, body.image);
}

}  // namespace

bool load_setup(Request& request, const uint32_t& type) {
    ServerSettings& settings = request.ctx.settings();
    const RecordRights* const rights = rights_of(type);
    if (!request.access.HasAny(rights ? rights->load : kSetupConsole)) return false;
    PacketBytes image;
    if (type == kSetupCamera && !request.access.HasAny(rights->save)) {
        image = cameras_without_passwords(settings);
    } else if (type == kSetupNetwork && !request.access.HasAny(rights->save)) {
        image = network_without_password(settings);
    } else if (settings.GetSetupFileData(static_cast<int>(type), image) != kSetupDone) {
        image.clear();
    }
    return answer_image(request, type, image);
}

bool save_setup(Request& request, const PKB_SET_CFG_REQ& body) {
    if (!save(request, body)) return request.Answer(uint32_t{0}, kResultSetupNotSaved);
    const int type = static_cast<int>(body.type);
    const std::u16string user = request.client.user();
    if (type == kSetupCamera) apply_rights(request.ctx);
    request.ctx.UpdateSetupData(type);
    request.AnnounceSaved(static_cast<uint16_t>(type));
    if (const std::u16string name = request.ctx.settings().GetSetupString(type); !name.empty()) {
        request.ctx.log().WriteLog(kLogNormal, kLogSetup, u"%s setup is changed by %s(ip:%s)", name,
                                   user, request.client.address_text());
    }
    return request.Answer(body.type);
}

bool load_setup_panel(Request& request, const uint32_t& type) {
    PacketBytes image;
    if (request.ctx.settings().GetSetupPnlData(static_cast<int>(type), image) != kSetupDone) {
        image.clear();
    }
    return answer_image(request, type, image);
}

}  // namespace zn::requests
