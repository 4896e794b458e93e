#include "server/engine/context/settings/server_settings.h"

#include "common/registry/registry.h"
#include "common/time/utime.h"
#include "config/ptz_scripts.h"
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "config/records/system.h"
#include "server/engine/context/settings/lost_files.h"
#include "server/engine/context/settings/motion_upgrade.h"
#include "server/engine/context/settings/zone_change.h"
#include "services/identity/app_id.h"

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

// Notes in the registry, which help when settings files are lost. Three keep settings whose
// defaults would do lasting harm: recordings would be overwritten, everybody would see covert
// cameras, and other PCs could connect. The fourth keeps how many records there were: a missing
// file of one of these was lost, while a record with a higher number is new and never had a file.
constexpr char16_t kNotes[] = u"SOFTWARE\\Zorvane", kWhenFull[] = u"When full",
                   kCovert[] = u"Covert cameras", kOtherPcs[] = u"Other PCs",
                   kRecords[] = u"Setup records";

std::optional<uint32_t> noted(const char16_t* name) {
    uint32_t value = 0;
    if (!get_reg_dword(HKEY_LOCAL_MACHINE, kNotes, name, &value)) return std::nullopt;
    return value;
}

void note(const char16_t* name, uint32_t value) {
    if (value != noted(name)) set_reg_dword(HKEY_LOCAL_MACHINE, kNotes, name, value);
}

constexpr int kMostNoted = 32;

uint32_t covert_cameras(const cfgSET_CAMERA& cameras) {
    uint32_t covert = 0;
    for (int i = 0; i < kMostNoted; ++i) covert |= cameras.items.get(i).bCovert ? 1u << i : 0;
    return covert;
}
void set_covert_cameras(cfgSET_CAMERA& cameras, uint32_t covert) {
    for (int i = 0; i < std::min(cameras.items.size(), kMostNoted); ++i)
        cameras.items[i].bCovert = covert >> i & 1;
}

}  // namespace

// --- The records --------------------------------------------------------------------------------

void ServerSettings::LoadAll() {
    CsGuard guard(saving_);
    const uint32_t count = manager_.GetSchemaCount();
    const uint32_t known = noted(kRecords).value_or(noted(kWhenFull) ? count : 0);
    for (uint32_t type = 1; type < std::min(known, count); type++)
        mark_if_lost(manager_.GetFileName(type));
    for (uint32_t type = 1; type < count; type++) Reload(type);
    note(kRecords, count);
    RecallNotes();
    Update<cfgSET_MOTION>(UpgradeMotionSetup);
    Update<cfgSET_PTZ_LIST>(add_new_ptz_models);
    FollowTimeZone();
}

std::vector<int> ServerSettings::ReadAgain() {
    CsGuard guard(saving_);
    std::vector<int> read;
    for (const int type : std::set(unread_)) {
        mark_if_lost(manager_.GetFileName(type));
        if (Reload(type) == kSetupDone) read.push_back(type);
    }
    if (!read.empty()) RecallNotes();
    return read;
}

std::vector<std::u16string> ServerSettings::UnreadFiles() {
    CsGuard guard(saving_);
    std::vector<std::u16string> files;
    for (const int type : unread_) files.push_back(manager_.GetFileName(type));
    return files;
}

bool ServerSettings::TakeEdited(int type) {
    CsGuard guard(saving_);
    std::shared_ptr<void> record = NewRecord(type);
    if (manager_.Load(record.get(), type, 0) != kSetupDone) return false;
    Keep(type, std::move(record));
    return true;
}

std::vector<int> ServerSettings::FollowTimeZone() {
    CsGuard guard(saving_);
    const auto change = take_zone_change();
    if (!change) return {};
    Update<cfgSET_BACKSCHD>([&](cfgSET_BACKSCHD& backups) { change->move(backups); });
    Update<cfgSET_HOLIDAY>([&](cfgSET_HOLIDAY& holidays) { change->move(holidays); });
    return {kSetupBackupSchedule, kSetupHoliday};
}

void ServerSettings::Note(int type) {
    if (type == kSetupSystem) note(kWhenFull, Get<cfgSET_SYSTEM>()->uDbWriteType);
    if (type == kSetupNetwork) note(kOtherPcs, Get<cfgSET_NETINFO>()->btConType);
    if (type == kSetupCamera) note(kCovert, covert_cameras(*Get<cfgSET_CAMERA>()));
}

// When the record's file was lost or cannot be read, the note gives the setting. Otherwise the note
// is brought up to date.
template <class Record>
void ServerSettings::Recall(const char16_t* name, void (*put)(Record&, uint32_t)) {
    constexpr int kType = kSetupTypeOf<Record>;
    const auto value = noted(name);
    if (!value || !(unread_.contains(kType) || was_lost(manager_.GetFileName(kType))))
        return Note(kType);
    Update<Record>([&](Record& record) { put(record, *value); });
}

void ServerSettings::RecallNotes() {
    Recall<cfgSET_SYSTEM>(kWhenFull,
                          [](auto& system, uint32_t type) { system.uDbWriteType = type; });
    Recall<cfgSET_CAMERA>(kCovert, set_covert_cameras);
    Recall<cfgSET_NETINFO>(kOtherPcs,
                           [](auto& network, uint32_t type) { network.btConType = type; });
}

// The deleter uses a SetupManager of its own, because the record may outlive this object.
std::shared_ptr<void> ServerSettings::NewRecord(int type) const {
    return {new char[manager_.GetTypeSize(type)](),
            [type](void* record) { SetupManager().RemSetupData(record, type); }};
}

void ServerSettings::Keep(int type, std::shared_ptr<void> record) {
    // The store cannot protect events from being overwritten, so the setting always reads as off.
    if (type == kSetupSystem) static_cast<cfgSET_SYSTEM*>(record.get())->bUseEventProtect = 0;
    CsGuard guard(lock_);
    records_[type] = std::move(record);
}

uint16_t ServerSettings::Reload(int type) {
    if (type == kSetupNone || !manager_.IsValidType(type)) return kSetupNoType;
    CsGuard guard(saving_);
    std::shared_ptr<void> record = NewRecord(type);
    const uint16_t result = manager_.Load(record.get(), type, 1);
    if (result == kSetupDone) {
        unread_.erase(type);
    } else {
        unread_.insert(type);
        if (FindRecord(type)) return result;  // what is in memory is better than defaults
    }
    manager_.AddMissingItems(record.get(), type);
    Keep(type, std::move(record));
    return result;
}

std::shared_ptr<const void> ServerSettings::FindRecord(int type) const {
    CsGuard guard(lock_);
    const auto found = records_.find(type);
    return found == records_.end() ? nullptr : found->second;
}

std::shared_ptr<const void> ServerSettings::GetSetupData(int type) {
    if (auto record = FindRecord(type)) return record;
    Reload(type);
    return FindRecord(type);
}

uint16_t ServerSettings::SetSetupData(int type, const void* record) {
    if (type == kSetupNone || !manager_.IsValidType(type)) return kSetupNoType;
    if (!record) return kSetupMissing;
    CsGuard guard(saving_);
    std::shared_ptr<void> copy = NewRecord(type);
    manager_.ReplaceSetup(copy.get(), record, type);
    // The new settings hold even when a full drive keeps them from being saved.
    Keep(type, copy);
    Note(type);
    return manager_.Save(copy.get(), type);
}

// --- Images -------------------------------------------------------------------------------------

uint16_t ServerSettings::GetSetupFileData(int type, std::vector<uint8_t>& image) {
    const auto record = GetSetupData(type);
    return make_image(manager_, record.get(), type, image);
}

uint16_t ServerSettings::SetSetupFileData(int type, const void* image, uint32_t length,
                                          const SetupManager::IsFit& is_fit) {
    if (!image || length == 0) return kSetupMissing;
    for (;;) {
        const auto known = GetSetupData(type);
        if (is_fit) {
            const auto wanted = Preview(type, image, length);
            if (!wanted || !is_fit(wanted.get())) return kSetupFailed;
        }
        CsGuard guard(saving_);
        // Somebody else has saved the record since `is_fit` has judged, so it is asked again.
        if (is_fit && GetSetupData(type) != known) continue;
        uint16_t result = manager_.UpdateRepository(type, image, length);
        if (result == kSetupDone) result = Reload(type);
        if (result != kSetupDone) return result;
        Note(type);
        note_saved_anew(manager_.GetFileName(type));
        return result;
    }
}

std::shared_ptr<void> ServerSettings::Preview(int type, const void* image, uint32_t length) {
    std::shared_ptr<void> preview;
    manager_.UpdateRepository(type, image, length, [&](const void* record) {
        preview = NewRecord(type);
        manager_.ReplaceSetup(preview.get(), record, type);
        return false;
    });
    return preview;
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

// For each OEM, a recorder must go on telling its consoles the same version. So this doesn't use
// GetZnsVersion, which also has versions for the OEMs 3 and 8, and none for kOemVyr.
int ServerSettings::SetZnOemVer(uint32_t oem) {
    switch (oem) {
        case kOemTqm:
        case 5:  // these two have no name
        case 6:
        case kOemVyr:
            return ver_get_zns(&version_);
        case kOemKro:
            return ver_get_kro_zns(&version_);
        case kOemPim:
            return ver_get_pim_zns(&version_);
        default:
            return 0;
    }
}

void ServerSettings::UpdateTimeSyncSchd() {
    const utime now = getcurutime();
    Update<cfgSET_TIMESYNCSCHD>(
        [&](cfgSET_TIMESYNCSCHD& schedule) { schedule.utLastUpdateTime = now; });
}

}  // namespace zn
