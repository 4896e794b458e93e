// The records of the configuration, as the images in which they travel.
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/lost_files.h"
#include "server/engine/context/settings/record_table.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/ip_cameras/ip_camera_handler.h"
#include "server/engine/requests/handlers.h"
#include "server/engine/requests/outside_rules.h"

namespace zn::requests {
namespace {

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
    const RecordRow* const row = find_record_row(body.type);
    if (!row || body.image.empty()) return false;
    if (request.access.HasAny(row->save)) {
        if (!request.client.is_local() && !is_fit_record(request, body.type, body.image))
            return false;
        request.ctx.RefreshSettings();  // the new times are of the zone that the PC has now
        const uint16_t result = settings.SetSetupFileData(row->type, body.image.data(),
                                                          static_cast<uint32_t>(body.image.size()));
        if (result == kSetupFailed) {
            tell_unsaved(SetupManager().GetFileName(row->type), request.ctx.log());
        }
        return result == kSetupDone;
    }
    return row->type == kSetupNetwork && request.access.Has(PMS_SET_SYSINFO) &&
           save_name(settings, body.image);
}

}  // namespace

bool load_setup(Request& request, const uint32_t& type) {
    ServerSettings& settings = request.ctx.settings();
    const RecordRow* const row = find_record_row(type);
    if (!request.access.HasAny(row ? row->load : AnyRight{PMS_SET_LOGIN})) return false;
    // There is no page for tours: their owner edits the file.
    if (type == kSetupPresetTour && !settings.TakeEdited(kSetupPresetTour)) {
        request.ctx.log().WriteLog(kLogCritical, kLogSetup,
                                   u"\"preset_tour.xml\" is missing or not whole, so the tours "
                                   u"are those from before. check its quotes and brackets.");
    }
    PacketBytes image;
    if (type == kSetupCamera && !request.access.HasAny(row->save)) {
        image = cameras_without_passwords(settings);
    } else if (type == kSetupNetwork && !request.access.HasAny(row->save)) {
        image = network_without_password(settings);
    } else if (settings.GetSetupFileData(static_cast<int>(type), image) != kSetupDone) {
        image.clear();
    }
    return answer_image(request, type, image);
}

bool save_setup(Request& request, const PKB_SET_CFG_REQ& body) {
    if (!save(request, body)) return request.Answer(uint32_t{0}, kResultSetupNotSaved);
    const int type = static_cast<int>(body.type);
    if (const char16_t* const name = find_record_row(type)->name) request.LogSaved(name);
    if (type == kSetupCamera) apply_rights(request.ctx);
    request.ctx.UpdateSetupData(type);
    request.AnnounceSaved(static_cast<uint16_t>(type));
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
