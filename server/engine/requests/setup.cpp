// Settings records. A console gets and sends each as an image: the bytes of a settings file.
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

bool answer_image(Request& request, uint32_t type, const PacketBytes& image) {
    return request.Answer(PKB_GET_CFG_RSP{type, image},
                          image.empty() ? kResultSetupNotLoaded : kResultOk);
}

// Saves only the recorder's name, which lies in the network record, and has a right of its own.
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
        // If the PC has got another time zone, this moves the times of scheduled backups and
        // holidays. That has to happen before the record is saved: its times are of the new zone
        // already, and would otherwise be moved, too.
        request.ctx.RefreshSettings();
        const auto rule = request.client.is_local() ? nullptr : row->outside.is_fit;
        bool is_refused = false;
        SetupManager::IsFit is_fit;
        if (rule) {
            is_fit = [&](const void* record) {
                is_refused = !rule({request.ctx, request.access}, record);
                return !is_refused;
            };
        }
        const uint8_t* const image = body.image.data();
        const uint32_t length = static_cast<uint32_t>(body.image.size());
        const uint16_t result = settings.SetSetupFileData(row->type, image, length, is_fit);
        if (result == kSetupFailed && !is_refused) {
            const bool came_whole = settings.Preview(row->type, image, length) != nullptr;
            tell_unsaved(SetupManager().GetFileName(row->type), came_whole, request.ctx.log());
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
    if (row && row->outside.image_for_others && !request.access.HasAny(row->save)) {
        image = row->outside.image_for_others(settings);
    } else if (settings.GetSetupFileData(static_cast<int>(type), image) != kSetupDone) {
        image.clear();
    }
    return answer_image(request, type, image);
}

bool save_setup(Request& request, const PKB_SET_CFG_REQ& body) {
    if (!save(request, body)) return request.Answer(uint32_t{0}, kResultSetupNotSaved);
    const int type = static_cast<int>(body.type);
    if (const char16_t* const name = find_record_row(type)->name) request.LogSaved(name);
    apply_rights(request.ctx);  // rights also depend on settings, such as which cameras are covert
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
