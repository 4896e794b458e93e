#include "programs/setup/system/settings_copy.h"

#include <algorithm>

#include "common/files/fs.h"
#include "config/record_types.h"
#include "config/setup_manager.h"
#include "platform/machine/options.h"
#include "programs/setup/network/pc_address.h"
#include "programs/setup/page/setup_line.h"
#include "programs/setup/system/retention.h"

namespace zn {
namespace {

constexpr char16_t kDevices[] = u"IDS_MAINCTG_HWR", kRecording[] = u"IDS_MAINCTG_REC",
                   kEvents[] = u"IDS_MAINCTG_EVT", kBackup[] = u"IDS_MAINCTG_BAK",
                   kNetwork[] = u"IDS_MAINCTG_NET", kSystem[] = u"IDS_MAINCTG_SYS";

// A record whose type is only known at run time.
class Record {
 public:
    Record(SetupManager& manager, int type)
        : manager_(manager), type_(type), block_(new char[manager.GetTypeSize(type)]()) {}
    Record(const Record&) = delete;
    Record& operator=(const Record&) = delete;
    ~Record() { manager_.RemSetupData(block_, type_); }  // deletes the block, too

    void* get() { return block_; }
    template <class Known>
    Known& as() {
        return *reinterpret_cast<Known*>(block_);
    }

 private:
    SetupManager& manager_;
    const int type_;
    char* const block_;
};

bool save_one(SetupManager& files, int type) {
    Record record(files, type);
    return setup_line().LoadSync(type, record.get()) &&
           files.Save(record.get(), type) == kSetupDone;
}

template <class Record, class... Fields>
void keep(Record& loaded, const Record& now, Fields... fields) {
    ((loaded.*fields = now.*fields), ...);
}

// Keeps this PC's address when the owner does not let the suite set it, or when the loaded settings
// use DHCP and this PC does, too.
void keep_address(cfgSET_NETINFO& loaded, const cfgSET_NETINFO& now) {
    using Net = cfgSET_NETINFO;
    const bool may_set = platform::options().set_network;
    if (!may_set || (loaded.bDHCP && now.bDHCP))
        keep(loaded, now, &Net::bDHCP, &Net::uIP, &Net::uSubnet, &Net::uGateway);
    if (!may_set)
        keep(loaded, now, &Net::bAutoDNS, &Net::uPDNS, &Net::uSDNS, &Net::uPWINS, &Net::uSWINS);
}

// Compares a loaded record with the one in force, and notes what has to follow from it.
void follow(cfgSET_NETINFO& loaded, const cfgSET_NETINFO& now, AfterLoading& after) {
    keep_address(loaded, now);
    after.network = moves_pc(now, loaded) ? std::optional(loaded) : std::nullopt;
}
void follow(cfgSET_SYSTEM& loaded, const cfgSET_SYSTEM& now, AfterLoading& after) {
    after.restarts |= loaded.uVideFormat != now.uVideFormat;
    after.retention.reset();
    if (!keeps_less(loaded, now)) return;
    after.retention = loaded;
    keep(loaded, now, &cfgSET_SYSTEM::bUseDBAutoDel, &cfgSET_SYSTEM::uRetentionType,
         &cfgSET_SYSTEM::uRetentionTime);
}
void follow(cfgSET_LANGUAGE& loaded, const cfgSET_LANGUAGE& now, AfterLoading& after) {
    after.restarts |= !(loaded.szLang == now.szLang.c_str());
    after.language = loaded.szLang.c_str();
}
// Keeps the old folder when this PC cannot make the loaded one, because nothing would be logged
// then.
void follow(cfgSET_LOG& loaded, const cfgSET_LOG& now, AfterLoading&) {
    if (!fs_mak_dir(loaded.szPath)) keep(loaded, now, &cfgSET_LOG::szPath);
}

template <class Known>
bool follow(SetupManager& files, Record& loaded, AfterLoading& after) {
    Record now(files, kSetupTypeOf<Known>);
    if (!setup_line().LoadSync(kSetupTypeOf<Known>, now.get())) return false;
    follow(loaded.as<Known>(), now.as<Known>(), after);
    return true;
}

bool load_one(SetupManager& files, int type, AfterLoading& after) {
    Record record(files, type);
    if (files.Load(record.get(), type, 0) != kSetupDone) return false;
    AfterLoading then = after;
    if ((type == kSetupNetwork && !follow<cfgSET_NETINFO>(files, record, then)) ||
        (type == kSetupSystem && !follow<cfgSET_SYSTEM>(files, record, then)) ||
        (type == kSetupLanguage && !follow<cfgSET_LANGUAGE>(files, record, then)) ||
        (type == kSetupLog && !follow<cfgSET_LOG>(files, record, then))) {
        return false;
    }
    const bool waits = type == kSetupNetwork && then.network;
    if (!waits && !setup_line().SaveSync(type, record.get(), 1)) return false;
    after = std::move(then);
    return true;
}

// Puts the network last, so that all else is copied if new network settings end the line to the
// recorder. A new address is saved later still: see AfterLoading.
SettingsParts in_order(SettingsParts parts) {
    std::ranges::stable_partition(
        parts, [](const SettingsPart* part) { return part->right != PMS_SET_NETWORK; });
    return parts;
}

template <class Copy>
SettingsParts copy(const SettingsParts& parts, Copy copy_one) {
    SettingsParts failed;
    for (const SettingsPart* const part : in_order(parts)) {
        bool done = setup_line().IsUserPms(part->right);
        if (done)
            for (const int type : part->types) done = copy_one(type) && done;
        if (!done) failed.push_back(part);
    }
    return failed;
}

}  // namespace

std::span<const SettingsPart> settings_parts() {
    static const SettingsPart kParts[] = {
        {kDevices,
         u"IDS_SUBCTG_HWR_CAM",
         PMS_SET_CAM,
         {kSetupCamera, kSetupPtz, kSetupAlarmInEvent}},
        {kDevices, u"IDS_SUBCTG_HWR_AUD", PMS_SET_AUD, {kSetupMic}},
        {kDevices,
         u"IDS_SUBCTG_HWR_ARM",
         PMS_SET_ARMIN,
         {kSetupAlarmIn, kSetupAlarmOut, kSetupAlarmInEvent}},
        {kDevices, u"IDS_SUBCTG_HWR_EXT", PMS_SET_EXTOUT, {kSetupExternalOut}},
        {kRecording,
         u"IDS_SUBCTG_REC_CRS",
         PMS_SET_CAMSCHD,
         {kSetupCameraAbility, kSetupCameraSchedule}},
        {kRecording, u"IDS_SUBCTG_REC_RS", PMS_SET_RECSCHD, {kSetupRecordSchedule, kSetupHoliday}},
        {kEvents, u"IDS_SUBCTG_EVT_MOT", PMS_SET_MOTION, {kSetupMotion, kSetupObjectWatch}},
        {kEvents, u"IDS_SUBCTG_EVT_EMER", PMS_SET_EMGC, {kSetupEmergency}},
        {kEvents, u"IDS_SUBCTG_EVT_VLOSS", PMS_SET_VLOSS, {kSetupVideoLoss}},
        {kEvents,
         u"IDS_SUBCTG_EVT_NTF",
         PMS_SET_EMAIL,
         {kSetupEmail, kSetupEmailGroups, kSetupEmailUsers}},
        {kBackup, u"IDS_BAK_SCHEDULED", PMS_SET_BACKUP, {kSetupBackupSchedule}},
        {kNetwork, u"IDS_SUBCTG_NET_INF", PMS_SET_NETWORK, {kSetupNetwork}},
        {kNetwork, u"IDS_SUBCTG_NET_DDNS", PMS_SET_DDNS, {kSetupDdns}},
        {kNetwork, u"IDS_SUBCTG_NET_STM", PMS_SET_STREAM, {kSetupNetStream}},
        {kNetwork, u"IDS_SUBCTG_NET_EMGMON", PMS_SET_EMGMON, {kSetupEmergencyMonitor}},
        {kSystem, u"IDS_SUBCTG_SYS_SET", PMS_SET_SYSSET, {kSetupSystem, kSetupLanguage, kSetupLog}},
        {kSystem,
         u"IDS_SUBCTG_SYS_DTM",
         PMS_SET_DATETIME,
         {kSetupTimeServer, kSetupTimeSync, kSetupDateFormat}},
    };
    return kParts;
}

SettingsParts save_settings(const std::u16string& folder, const SettingsParts& parts) {
    SetupManager files;
    files.SetRepositoryInstanceName(folder.c_str());
    return copy(parts, [&](int type) { return save_one(files, type); });
}

SettingsParts load_settings(const std::u16string& folder, const SettingsParts& parts,
                            AfterLoading& after) {
    SetupManager files;
    files.SetRepositoryInstanceName(folder.c_str());
    return copy(parts, [&](int type) { return load_one(files, type, after); });
}

}  // namespace zn
