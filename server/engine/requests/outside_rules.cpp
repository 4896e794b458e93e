#include "server/engine/requests/outside_rules.h"

#include <algorithm>
#include <filesystem>

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "config/records/system.h"
#include "config/rules.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "server/engine/context/context.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/ip_cameras/ip_camera_handler.h"
#include "services/storage/stg_device.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/files/paths.h"

namespace zn {
namespace {

// --- Places -------------------------------------------------------------------------------------

// A folder can have many names: by links, mounts, and drives that lie in each other. So folders are
// compared, and not their paths.
bool lies_in(const std::u16string& path, const std::filesystem::path& folder) {
    std::error_code error;
    std::filesystem::path place =
        std::filesystem::weakly_canonical(platform::find_path(path), error);
    if (error) return true;  // an unknown place is refused, too
    for (; place.has_relative_path(); place = place.parent_path()) {
        if (std::filesystem::equivalent(place, folder, error)) return true;
    }
    return false;
}

// Whether the path lies in the folder of the programs. The files there are run, or published by the
// web page. When the suite was installed elsewhere, the usual program folder holds links to it.
bool is_among_programs(const std::u16string& path) {
    const std::filesystem::path programs = platform::find_path(platform::kProgramFolder);
    if (lies_in(path, programs) || lies_in(path, platform::built_folder())) return true;
    std::error_code error;
    return std::ranges::any_of(
        std::filesystem::directory_iterator(programs, error), [&](const auto& entry) {
            return entry.is_symlink(error) && entry.is_directory(error) && lies_in(path, entry);
        });
}

// --- Records ------------------------------------------------------------------------------------

template <class Record, auto kIsFit>
bool fits(const Outsider& user, const void* record) {
    return kIsFit(user, *static_cast<const Record*>(record));
}

template <class Record, auto kIsFit>
bool brings_only(const Outsider& user, const void* record) {
    const auto known = user.ctx.settings().Get<Record>();
    return std::ranges::all_of(static_cast<const Record*>(record)->items, [&](const auto& entry) {
        return std::ranges::count(known->items, entry) || kIsFit(user, entry);
    });
}

template <class Record, void (*kHide)(Record&)>
PacketBytes image_without(ServerSettings& settings) {
    Record record = *settings.Get<Record>();
    kHide(record);
    uint8_t* image = nullptr;
    uint32_t length = 0;
    if (SetupManager().SaveToMemory(&record, kSetupTypeOf<Record>, image, length)) return {};
    const std::unique_ptr<uint8_t[]> owned(image);
    return PacketBytes(image, image + length);
}

void hide_logins(cfgSET_CAMERA& cameras) {
    for (cfgSET_CAM_INFO& camera : cameras.items) {
        for (cfgSET_IPCAM_INFO& source : camera.ipcameras) {
            source.szIpCamPw = u"";
            source.szIpCamAddr = up_to_host(source.szIpCamAddr.c_str()).c_str();
        }
    }
}

void hide_login(cfgSET_NETINFO& network) { network.szConnPwd = u""; }

bool is_fit_log(const Outsider& user, const cfgSET_LOG& log) {
    const std::u16string folder = platform::full_path(log.szPath.c_str());
    if (folder.empty() || is_among_programs(folder)) return false;
    if (folder[0] == u'C') return true;
    return std::ranges::any_of(user.ctx.store().GetHddDrives(), [&](const DB_ALLOC_ITEM& drive) {
        return drive.in_use && drive.letter == folder[0];
    });
}

bool is_fit_backup(const Outsider& user, const cfgSET_BACKSCHD_ITEM& entry) {
    return !(entry.cbCtgItem & ~uint64_t{user.access.Cameras(kShsBackup)}) &&
           requests::is_fit_target(user.ctx, entry.uMediaType, entry.szMediaPath.c_str());
}

uint64_t all_cameras(const DvrSvrCtx& ctx) { return (uint64_t{1} << ctx.GetCamCount()) - 1; }

// Whether the user may see all cameras of which the mail tells. A mail about emergencies counts as
// telling of every camera, because the settings can make any camera's events emergencies later.
bool tells_only_of_seen_cameras(const Outsider& user, const cfgSET_EMAIL_ITEM& mail) {
    const uint64_t told =
        mail.btNotiItemType ? mail.cbMotion | mail.cbVloss | mail.cbObjWch : all_cameras(user.ctx);
    return !(told & all_cameras(user.ctx) & ~user.access.Cameras(kShsLive));
}

// Whether mails about cameras that the user may not see keep their receivers when he changes the
// address lists. Mails name users and groups of these lists, so he could make himself a receiver.
bool keeps_receivers(const Outsider& user, const cfgSET_EMAIL_GROUPLIST& groups,
                     const cfgSET_EMAIL_USERLIST& users) {
    ServerSettings& settings = user.ctx.settings();
    const auto known_groups = settings.Get<cfgSET_EMAIL_GROUPLIST>();
    const auto known_users = settings.Get<cfgSET_EMAIL_USERLIST>();
    const auto keeps = [&](const SetupText& list) {
        return mail_receivers(list.c_str(), groups, users) ==
               mail_receivers(list.c_str(), *known_groups, *known_users);
    };
    return std::ranges::all_of(settings.Get<cfgSET_EMAIL>()->items, [&](const auto& mail) {
        return tells_only_of_seen_cameras(user, mail) ||
               (keeps(mail.szRecvIds) && keeps(mail.szCCIds));
    });
}

bool are_fit_groups(const Outsider& user, const cfgSET_EMAIL_GROUPLIST& groups) {
    return keeps_receivers(user, groups, *user.ctx.settings().Get<cfgSET_EMAIL_USERLIST>());
}

bool are_fit_users(const Outsider& user, const cfgSET_EMAIL_USERLIST& users) {
    return keeps_receivers(user, *user.ctx.settings().Get<cfgSET_EMAIL_GROUPLIST>(), users);
}

// An emergency monitor gets live pictures of every camera that is not covert. So only a user who
// may see all of these cameras may add one.
bool may_choose_monitor(const Outsider& user, const cfgSET_EMG_MONITOR_ITEM&) {
    const uint32_t shown = all_cameras(user.ctx) & ~covert_cameras(user.ctx);
    return user.access.MayOpen(kShsLive) && !(shown & ~user.access.Cameras(kShsLive));
}

}  // namespace

const OutsideRule kCameraRule = {nullptr, image_without<cfgSET_CAMERA, hide_logins>};
const OutsideRule kNetworkRule = {nullptr, image_without<cfgSET_NETINFO, hide_login>};
const OutsideRule kLogRule = {fits<cfgSET_LOG, is_fit_log>, nullptr};
const OutsideRule kBackupRule = {brings_only<cfgSET_BACKSCHD, is_fit_backup>, nullptr};
const OutsideRule kMailRule = {brings_only<cfgSET_EMAIL, tells_only_of_seen_cameras>, nullptr};
const OutsideRule kMailGroupsRule = {fits<cfgSET_EMAIL_GROUPLIST, are_fit_groups>, nullptr};
const OutsideRule kMailUsersRule = {fits<cfgSET_EMAIL_USERLIST, are_fit_users>, nullptr};
const OutsideRule kCallRule = {brings_only<cfgSET_EMG_MONITOR, may_choose_monitor>, nullptr};

namespace requests {

PKB_DEV_INFO_RSP offered_devices(DvrSvrCtx& ctx, bool is_local) {
    StgDevice& devices = ctx.backup_devices();
    devices.FindRemovableDevice();
    PKB_DEV_INFO_RSP offered;
    for (const tagDeviceInfo& device : devices.devices()) {
        const std::u16string storage = storage_path(device.letter);
        const bool is_kept_back = device.letter == 'C' && !is_local;
        if (device.name.empty() || is_kept_back) continue;
        // A drive that hangs is offered, too: who chooses it is told that it hangs.
        if (platform::drive_answers(device.letter, false) && has_schema(storage)) continue;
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
           !lies_in(folder, platform::find_path(u"C:\\")) &&
           std::ranges::count(offered_devices(ctx, false).devices,
                              platform::drive_letter(folder[0]), &PKB_DEV_INFO_RSP::Device::letter);
}

}  // namespace requests
}  // namespace zn
