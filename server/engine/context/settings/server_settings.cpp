#include "server/engine/context/settings/server_settings.h"

#include "common/files/fs.h"
#include "common/registry/registry.h"
#include "common/time/utime.h"
#include "config/records/system.h"
#include "server/engine/context/settings/motion_upgrade.h"

namespace zn {
namespace {

uint16_t make_image(SetupRepository& repository, const void* record, int type,
                    std::vector<uint8_t>& image) {
    uint8_t* bytes = nullptr;
    uint32_t length = 0;
    const uint16_t result = repository.SaveToMemory(record, type, bytes, length);
    image.assign(bytes, bytes + length);
    delete[] bytes;
    return result;
}

// The midnight from which a schedule of days counts: a daily one whose hour is still to come is due
// today.
utime last_midnight(const cfgSET_TIMESYNCSCHD& schedule, utime now) {
    SYSTEMTIME local;
    utime_to_localstm(now, local);
    const utime time_of_day =
        local.wHour * kHour + local.wMinute * kMinute + local.wSecond * kSecond;
    const utime due = schedule.uHour * kHour + schedule.uMin * kMinute + schedule.uSec * kSecond;
    TIME_ZONE_INFORMATION zone;
    gettimezoneinformation(&zone);
    utime midnight = 0, end = 0;
    getdayzone(local, &zone, &midnight, &end);
    return schedule.uDay == 1 && due > time_of_day ? midnight - kDay : midnight;
}

// Whether recordings may be overwritten is noted outside the settings too: the default allows it,
// and what a damaged file has cost could not be brought back.
constexpr char16_t kNoteKey[] = u"SOFTWARE\\Zorvane", kNoteName[] = u"When full";

uint32_t noted_write_type() {
    uint32_t type = 0;
    get_reg_dword(HKEY_LOCAL_MACHINE, kNoteKey, kNoteName, &type);
    return type;
}

void note_write_type(uint32_t type) {
    if (type != noted_write_type()) set_reg_dword(HKEY_LOCAL_MACHINE, kNoteKey, kNoteName, type);
}

bool was_system_record_damaged() {
    return fs_is_exist(
        platform::format(u"%s\\system.xml.bad", SetupManager::GetRepositoryName()).c_str());
}

}  // namespace

// --- The records --------------------------------------------------------------------------------

void ServerSettings::LoadAll() {
    CsGuard guard(saving_);
    const uint32_t write_type = noted_write_type();
    for (int type = 1; type < manager_.GetSchemaCount(); type++) Reload(type);
    if (write_type && was_system_record_damaged()) {
        Update<cfgSET_SYSTEM>([&](cfgSET_SYSTEM& system) { system.uDbWriteType = write_type; });
    }
    Update<cfgSET_MOTION>(UpgradeMotionSetup);
}

// It may outlive this object.
std::shared_ptr<void> ServerSettings::NewRecord(int type) const {
    return {new char[manager_.GetTypeSize(type)](),
            [type](void* record) { SetupManager().RemSetupData(record, type); }};
}

void ServerSettings::Keep(int type, std::shared_ptr<void> record) {
    if (type == kSetupSystem) {
        cfgSET_SYSTEM& system = *static_cast<cfgSET_SYSTEM*>(record.get());
        // The store cannot keep events from being overwritten, so nobody is told that it does.
        system.bUseEventProtect = 0;
        note_write_type(system.uDbWriteType);
    }
    CsGuard guard(lock_);
    records_[type] = std::move(record);
}

uint16_t ServerSettings::Reload(int type) {
    if (type == kSetupNone || !manager_.IsValidType(type)) return kSetupNoType;
    CsGuard guard(saving_);
    std::shared_ptr<void> record = NewRecord(type);
    const uint16_t result = manager_.Load(record.get(), type, 1);
    if (result != kSetupDone) return result;
    manager_.AddMissingItems(record.get(), type);
    Keep(type, std::move(record));
    return result;
}

std::shared_ptr<const void> ServerSettings::GetSetupData(int type) {
    const auto cached = [&] {
        CsGuard guard(lock_);
        const auto found = records_.find(type);
        return found == records_.end() ? nullptr : found->second;
    };
    if (auto record = cached()) return record;
    Reload(type);
    return cached();
}

uint16_t ServerSettings::SetSetupData(int type, const void* record) {
    if (type == kSetupNone || !manager_.IsValidType(type)) return kSetupNoType;
    if (!record) return kSetupMissing;
    CsGuard guard(saving_);
    std::shared_ptr<void> copy = NewRecord(type);
    manager_.ReplaceSetup(copy.get(), record, type);
    // The recorder goes by it even when a full drive keeps it from the file.
    Keep(type, copy);
    return manager_.Save(copy.get(), type);
}

// --- Images -------------------------------------------------------------------------------------

uint16_t ServerSettings::GetSetupFileData(int type, std::vector<uint8_t>& image) {
    const auto record = GetSetupData(type);
    return make_image(manager_, record.get(), type, image);
}

uint16_t ServerSettings::SetSetupFileData(int type, const void* image, uint32_t length) {
    if (!image || length == 0) return kSetupMissing;
    CsGuard guard(saving_);
    const uint16_t result = manager_.UpdateRepository(type, image, length);
    return result == kSetupDone ? Reload(type) : result;
}

uint16_t ServerSettings::GetSetupPnlData(int panel_type, std::vector<uint8_t>& image) {
    if (!panels_.IsValidType(panel_type)) return kSetupNoType;
    char* record = new char[panels_.GetTypeSize(panel_type)]();
    uint16_t result = panels_.Load(record, panel_type);
    if (result == kSetupDone) result = make_image(panels_, record, panel_type, image);
    if (!panels_.RemSetupData(record, panel_type)) delete[] record;
    return result;
}

// --- Version and time ---------------------------------------------------------------------------

int ServerSettings::SetZnOemVer(uint32_t oem) {
    switch (oem) {
        case 1:
        case 5:
        case 6:
        case 7:
            return ver_get_zns(&version_);
        case 2:
            return ver_get_kro_zns(&version_);
        case 4:
            return ver_get_pim_zns(&version_);
        default:
            return 0;
    }
}

void ServerSettings::UpdateTimeSyncSchd() {
    Update<cfgSET_TIMESYNCSCHD>([](cfgSET_TIMESYNCSCHD& schedule) {
        if (!schedule.bUseSchd) return;
        utime now = 0;
        getcurutime(&now);
        schedule.utLastUpdateTime = schedule.uMode == 1 ? last_midnight(schedule, now) : now;
    });
}

}  // namespace zn
