#include "server/engine/requests/outside_rules.h"

#include <algorithm>

#include "common/files/fs.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "config/records/system.h"
#include "config/rules.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/text/format.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/store/recording_store.h"
#include "services/storage/stg_device.h"

namespace zn::requests {
namespace {

// What lies there runs, or is published by the web page. A drive may hold that folder too.
bool is_among_programs(const std::u16string& full_path) {
    const std::string programs = platform::find_path(platform::full_path(u".")) + '/';
    return (platform::find_path(full_path) + '/').starts_with(programs);
}

template <class Record>
Record record_in(const PacketBytes& image) {
    Record record;
    SetupManager().LoadFromMemory(&record, kSetupTypeOf<Record>, image.data(),
                                  static_cast<uint32_t>(image.size()));
    return record;
}

template <class Record, class IsFit>
bool brings_only(const Request& request, const PacketBytes& image, const IsFit& is_fit) {
    const auto known = request.ctx.settings().Get<Record>();
    const Record sent = record_in<Record>(image);
    return std::ranges::all_of(sent.items, [&](const auto& entry) {
        return std::ranges::count(known->items, entry) || is_fit(entry);
    });
}

bool is_fit_log(DvrSvrCtx& ctx, const cfgSET_LOG& log) {
    const std::u16string folder = platform::full_path(log.szPath.c_str());
    if (folder.empty() || is_among_programs(folder)) return false;
    if (folder[0] == u'C') return true;
    return std::ranges::any_of(ctx.store().GetHddDrives(), [&](const DB_ALLOC_ITEM& drive) {
        return drive.in_use && drive.letter == folder[0];
    });
}

uint64_t all_cameras(const DvrSvrCtx& ctx) { return (uint64_t{1} << ctx.GetCamCount()) - 1; }

// Every camera may become an emergency tomorrow.
bool tells_only_of_seen_cameras(const Request& request, const cfgSET_EMAIL_ITEM& mail) {
    const uint64_t told = mail.btNotiItemType ? mail.cbMotion | mail.cbVloss | mail.cbObjWch
                                              : all_cameras(request.ctx);
    return !(told & all_cameras(request.ctx) & ~request.access.Cameras(kShsLive));
}

// Names and groups stand in mails, too, of which the author of an address book could become a
// receiver.
bool keeps_receivers(const Request& request, const cfgSET_EMAIL_GROUPLIST& groups,
                     const cfgSET_EMAIL_USERLIST& users) {
    ServerSettings& settings = request.ctx.settings();
    const auto known_groups = settings.Get<cfgSET_EMAIL_GROUPLIST>();
    const auto known_users = settings.Get<cfgSET_EMAIL_USERLIST>();
    const auto keeps = [&](const SetupText& list) {
        return mail_receivers(list.c_str(), groups, users) ==
               mail_receivers(list.c_str(), *known_groups, *known_users);
    };
    return std::ranges::all_of(settings.Get<cfgSET_EMAIL>()->items, [&](const auto& mail) {
        return tells_only_of_seen_cameras(request, mail) ||
               (keeps(mail.szRecvIds) && keeps(mail.szCCIds));
    });
}

// A monitor that is called gets live pictures of every camera that is not covert.
bool may_choose_monitors(const Request& request) {
    const uint32_t shown = all_cameras(request.ctx) & ~covert_cameras(request.ctx);
    return request.access.MayOpen(kShsLive) && !(shown & ~request.access.Cameras(kShsLive));
}

}  // namespace

PKB_DEV_INFO_RSP offered_devices(DvrSvrCtx& ctx) {
    StgDevice& devices = ctx.backup_devices();
    devices.GetDeviceCount() > 0 ? devices.FindRemovableDevice() : devices.FindDevice(DT_FIXED);
    PKB_DEV_INFO_RSP offered;
    for (const tagDeviceInfo& device : devices.devices()) {
        const std::u16string schema = platform::format(u"%c:\\ZNB\\dbschema.dat", device.letter);
        if (device.name.empty() || fs_is_exist(schema.c_str())) continue;
        offered.devices.push_back(
            {device.type, static_cast<uint32_t>(device.recorder), device.letter, device.name});
    }
    return offered;
}

bool is_fit_target(DvrSvrCtx& ctx, uint32_t medium, const std::u16string& path) {
    if (medium == DT_CDRW || medium == DT_DVDRW) return true;  // has no folder
    const std::u16string folder = platform::full_path(path);
    const bool is_absolute = path.size() >= 3 && path.compare(1, 2, u":\\") == 0;
    return is_absolute && !folder.empty() && !is_among_programs(folder) &&
           std::ranges::count(offered_devices(ctx).devices, platform::drive_letter(folder[0]),
                              &PKB_DEV_INFO_RSP::Device::letter);
}

bool is_fit_record(const Request& request, uint32_t type, const PacketBytes& image) {
    switch (type) {
        case kSetupLog:
            return is_fit_log(request.ctx, record_in<cfgSET_LOG>(image));
        case kSetupBackupSchedule:
            return brings_only<cfgSET_BACKSCHD>(request, image, [&](const auto& entry) {
                return !(entry.cbCtgItem & ~uint64_t{request.access.Cameras(kShsBackup)}) &&
                       is_fit_target(request.ctx, entry.uMediaType, entry.szMediaPath.c_str());
            });
        case kSetupEmail:
            return brings_only<cfgSET_EMAIL>(request, image, [&](const auto& mail) {
                return tells_only_of_seen_cameras(request, mail);
            });
        case kSetupEmailGroups:
            return keeps_receivers(request, record_in<cfgSET_EMAIL_GROUPLIST>(image),
                                   *request.ctx.settings().Get<cfgSET_EMAIL_USERLIST>());
        case kSetupEmailUsers:
            return keeps_receivers(request, *request.ctx.settings().Get<cfgSET_EMAIL_GROUPLIST>(),
                                   record_in<cfgSET_EMAIL_USERLIST>(image));
        case kSetupEmergencyMonitor:
            return brings_only<cfgSET_EMG_MONITOR>(
                request, image, [&](const auto&) { return may_choose_monitors(request); });
        default:
            return true;
    }
}

}  // namespace zn::requests
