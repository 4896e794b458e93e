// The context's start and end.
#include "server/engine/context/context.h"

#include <chrono>
#include <filesystem>
#include <utility>

#include "common/ciphers/shared_keys.h"
#include "common/sync/threads.h"
#include "common/time/utime.h"
#include "config/records/network.h"
#include "config/records/system.h"
#include "media/core/local/shs_server.h"
#include "media/core/remote/sks_server.h"
#include "net/ddns/program.h"
#include "platform/files/paths.h"
#include "platform/kernel/make_thread.h"
#include "platform/machine/folders.h"
#include "platform/machine/options.h"
#include "platform/windows/message.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/capture/encoders.h"
#include "server/engine/context/disk_health.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/context/settings/lost_files.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/states/stream_control.h"
#include "server/engine/context/store/db_info.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/alarms/alarm_control.h"
#include "server/engine/devices/ptz/ptz_control.h"
#include "server/engine/devices/spot/spot_monitor.h"
#include "server/engine/devices/tills/pos_front.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/recording/conversion/converter.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/workers/server_workers.h"
#include "services/identity/messages.h"
#include "services/identity/server_info.h"
#include "services/sound/vol_ctrl.h"
#include "services/storage/burn_handler.h"
#include "services/storage/stg_device.h"
#include "services/system/net_settings.h"
#include "services/system/system_info.h"
#include "services/time/trusted_clock.h"
#include "store/blockdb/catalogue/schema_file.h"

namespace zn {
namespace {

// Deletes what crashed programs have left in the temporary folders. What is less than a day old
// stays, because an installer or the burning of a disc may need it just now.
void CleanTempPath() {
    namespace fs = std::filesystem;
    const auto yesterday = fs::file_time_type::clock::now() - std::chrono::hours(24);
    std::error_code unread, error;
    for (const std::u16string& folder : {platform::temp_folder(), std::u16string(kStagingRoot)}) {
        // Uses increment(), because `++` throws when a damaged disk can't list the whole folder.
        for (fs::directory_iterator entry(platform::native_path(folder), unread), end;
             !unread && entry != end; entry.increment(unread)) {
            if (entry->last_write_time(error) < yesterday && !error) fs::remove_all(*entry, error);
        }
    }
}

PcDescription describe_pc() {
    return {SystemInfo::GetCpuName(),     SystemInfo::GetOsName(),
            SystemInfo::GetOsVersion(),   SystemInfo::GetOsSpVer(),
            SystemInfo::GetLanCardName(), SystemInfo::GetGraphicCardName(),
            SystemInfo::GetPhyMem()};
}

// A recorder PC has the board's sound on the mixer's line for compact discs.
void set_volumes() {
    VolCtrl board_line, wave;
    if (!board_line.SetVolType(VT_CD)) return;
    board_line.SetCurVol(board_line.GetMaxVol() / 4);
    board_line.Enable(1);
    if (wave.SetVolType(VT_WAVE_OUT)) wave.SetCurVol(wave.GetMaxVol());
}

// When nothing was recorded for more than a day, perhaps the PC was off, and perhaps its clock is
// ahead. So deleting by age waits, and the owner can set the clock. The longer the rest, the longer
// the wait: an hour for each week. More would be wrong for a PC that runs only some hours a week.
void doubt_clock_after_rest(RecordingStore& store, bool deletes_by_age, ServerLog& log) {
    const utime last = store.LastRecorded();
    if (last == 0) return;
    trusted_clock().NotePast(last);
    const utime rest = trusted_now() - last;
    if (!deletes_by_age || rest <= kDay) return;
    const utime doubt = rest / (7 * 24);
    trusted_clock().DoubtFor(doubt);
    log.WriteLog(kLogNormal, kLogSystem,
                 u"nothing was recorded for %I64d hours, or the PC's clock is ahead. check the "
                 u"clock: recordings that are too old by it are deleted in %I64d minutes.",
                 rest / kHour, doubt / kMinute);
}

}  // namespace

DvrSvrCtx::DvrSvrCtx()
    : log_(std::make_unique<ServerLog>()),
      clients_(std::make_unique<ClientList>()),
      settings_(std::make_unique<ServerSettings>()),
      accounts_(std::make_unique<ServerAccounts>()),
      network_(std::make_unique<NetworkState>()),
      states_(std::make_unique<CameraStates>(CameraStates::Listener{
          .status =
              [this](int number, StatusKind kind, uint32_t value) {
                  clients_->SendStatus(number, static_cast<int>(kind), value);
              },
          .alarm_raised = [this](int input) { OnAlarmRaised(input); }})),
      audio_(std::make_unique<AudioTable>()),
      streams_(std::make_unique<StreamControl>()),
      capture_(std::make_unique<Capture>(*this)),
      encoders_(std::make_unique<Encoders>()),
      store_(std::make_unique<RecordingStore>(*this)),
      disks_(std::make_unique<DiskHealth>()),
      shs_(std::make_unique<ShsServer>()),
      sks_(std::make_unique<SksServer>()),
      backup_devices_(std::make_unique<StgDevice>()),
      alarms_(std::make_unique<AlarmControl>(*this)),
      spot_(std::make_unique<SpotMonitor>()),
      ptz_(std::make_unique<PTZControl>(*settings_, *log_)),
      tills_(std::make_unique<PosImpl>(*this)),
      workers_(std::make_unique<ZnSvrThr>(*this)) {}

DvrSvrCtx::~DvrSvrCtx() { Destroy(); }

int DvrSvrCtx::GetCamCount() const { return capture_->counts().cameras; }
int DvrSvrCtx::GetAudioCount() const { return capture_->counts().audio_inputs; }
int DvrSvrCtx::GetAlarmInCount() const { return capture_->counts().alarm_inputs; }
int DvrSvrCtx::GetAlarmOutCount() const { return capture_->counts().alarm_outputs; }

int DvrSvrCtx::CallbackFunc() {
    if (restart_) restart_();
    return restart_ != nullptr;
}

// --- The start ----------------------------------------------------------------------------------

// The order matters. All parts read the settings, and the log finds its folder in them. Whether
// this is the first start is asked before the store is opened: opening it writes "dbinfo.xml", and
// a start without that file counts as the first. The board comes before the store, so that a start
// that fails without a board has changed nothing on the recording drives.
int DvrSvrCtx::Init(std::span<const DB_ALLOC_ITEM> drives, uint32_t most_remote, uint32_t oem) {
    initialised_ = true;
    oem_ = oem;
    settings_->SetZnOemVer(oem);
    settings_->LoadAll();
    log_->UpdateLogWriteSet(*settings_->Get<cfgSET_LOG>());
    log_->WriteLog(kLogNormal, kLogSystem, u"System On");
    tell_lost_settings(*settings_, *log_);
    const bool first_start = ReadDbInfo().empty();

    InitNetwork(most_remote);
    CleanTempPath();
    if (!InitCapture() || !InitStore(drives)) return 0;

    pc_ = describe_pc();
    accounts_->PrepareAccDb(SetupManager::GetRepositoryName(), first_start, *log_);
    return 1;
}

// The volumes have a thread of their own, because a sound server may never answer.
void DvrSvrCtx::OpenDevices() {
    std::thread sound;
    if (platform::make_thread(sound, set_volumes)) sound.detach();
    tills_->UpdateSetup();
    disks_->Init();
}

void DvrSvrCtx::StartDdns() {
    if (!(settings_->Get<cfgSET_DDNS>()->bsyncStart & kDdnsWithRecorder)) return;
    const bool is_told = std::exchange(misses_ddns_, !ddns_start_window());
    if (!misses_ddns_ || is_told) return;
    log_->WriteLog(kLogCritical, kLogNetwork,
                   u"the program for dynamic dns, \"znddns\", does not start. it is tried again.");
}

void DvrSvrCtx::InitNetwork(uint32_t most_remote) {
    TakeAddressing();
    settings_->Update<cfgSET_NETINFO>([&](cfgSET_NETINFO& record) {
        record.uMaxAcceptable = std::min(record.uMaxAcceptable, most_remote);
    });
    const auto record = settings_->Get<cfgSET_NETINFO>();
    network_->connect_type = record->btConType;
    network_->max_acceptable = record->uMaxAcceptable;
    network_->bandwidth = record->uBandwidth;
    if (is_port(record->uPort)) network_->port = network_->wanted_port = record->uPort;
}

void DvrSvrCtx::TakeAddressing() {
    had_router_ = has_router();
    settings_->Update<cfgSET_NETINFO>(take_addressing_from_system);
    network_->SetNetInfo(addressing_of(*settings_->Get<cfgSET_NETINFO>()));
}

// The board comes first, because it tells how many cameras, sound inputs and contacts there are.
bool DvrSvrCtx::InitCapture() {
    if (!capture_->PrepareCapture(settings_->Get<cfgSET_SYSTEM>()->uVideFormat)) {
        log_->NoteFailure(u"The capture board cannot be opened.");
        return false;
    }
    capture_->ResetCamFrame(capture_->GetVidFmt());  // may change the record of the network streams
    capture_->ResetPictures();
    streams_->SetTrsStreamControl(*settings_->Get<cfgSET_NETSTREAM>());
    UpdateAudioInfo();
    UpdateCameraStates();
    // In this order, because the scheduler gives the alarm device its settings, and the workers ask
    // the scheduler.
    alarms_->Init(platform::options().alarm_box ? AlarmControl::kAlarmBox
                                                : AlarmControl::kAlarmBoard);
    scheduler_ = std::make_unique<SchdStatus1>(*this);
    workers_->Init();
    ptz_->ReloadPTZ();

    encoders_->LoadRecordCodec(GetCamCount(), *log_);
    encoders_->LoadRemoteCodec(GetCamCount(), *log_);
    encoders_->LoadAudioCodec(std::min(GetAudioCount(), kAudioInputs), *log_);
    return true;
}

bool DvrSvrCtx::InitStore(std::span<const DB_ALLOC_ITEM> drives) {
    const auto system = settings_->Get<cfgSET_SYSTEM>();
    store_->recording_type = system->uDbWriteType;
    store_->watermark = system->uWaterMark;

    // Only the previous version can have left unsorted timelines. It wrote neither a mark nor a
    // digest, so read_mark returns zeros for its storages. All others are skipped, because reading
    // their timelines takes seconds after a year.
    std::vector<DB_ALLOC_ITEM> unmarked(drives.begin(), drives.end());
    std::erase_if(unmarked, [](const DB_ALLOC_ITEM& drive) {
        return read_mark(storage_path(drive)) != ZNGUID{};
    });
    repair_unsorted_timelines(unmarked);
    uint32_t result = store_->PrepareDb(drives, oem_);
    if (result == kStoreOldVersion) {
        if (!ConvertStore()) return false;
    } else if (result != kStoreOk) {
        log_->WriteLog(kLogNormal, kLogSystem, u"failed prepareDB.");
        log_->NoteFailure(result == RecordingStore::kNotCreated
                              ? u"The recording drives cannot be written."
                              : u"The recordings on the drives cannot be opened.");
        return false;
    }
    doubt_clock_after_rest(*store_, system->bUseDBAutoDel, *log_);
    std::lock_guard guard(store_->lock());
    store_->UpdateFullState();
    return true;
}

// Without an answer the recorder goes on with the store as it is.
bool DvrSvrCtx::ConvertStore() {
    constexpr int kBetweenLooks = 500, kLooks = kConvertPatienceMs / kBetweenLooks;
    platform::send_message(platform::HWND_BROADCAST, g_uConvertDbVersionMsg, 1, 0);
    for (int i = 0; i < kLooks && convert_answer_ == kNoAnswer; i++) thr_sleep_ms(kBetweenLooks);

    const int answer = convert_answer_;
    if (answer == kGiveUp) {
        log_->NoteFailure(u"The recordings of the previous version have to be converted first.");
        return false;
    }
    if (answer == kDoNotConvert) {
        store_->SetFree();
        log_->NoteFailure(
            u"The recordings of the previous version were not converted. They are kept in "
            u"ZNB_Free.");
        return false;
    }
    if (answer != kConvert) return true;
    if (!ZnbVerConverter(*store_->engine()).StartConverter()) {
        log_->NoteFailure(u"The recordings of the previous version could not be converted.");
        return false;
    }
    if (store_->ReopenNewDB() != RecordingStore::kNotOpened) return true;
    log_->NoteFailure(u"The converted recordings cannot be opened.");
    return false;
}

// The blocks of shared memory may be there already: consoles make them, too, and keep them while
// the recorder restarts. So a user whom a console has logged in stays logged in.
bool DvrSvrCtx::Publish() {
    char16_t user[kLoginTextSize] = {};
    GetServerLoginUser(user, nullptr);
    if (!user[0]) SetServerLoginUser(shared_keys().guest_login.c_str(), u"");

    tagServerInfo info{};
    info.model = capture_->GetModelType();
    info.version = settings_->GetZnVer();
    info.cameras = GetCamCount();
    info.alarm_inputs = GetAlarmInCount();
    info.alarm_outputs = GetAlarmOutCount();
    info.audio_channels = GetAudioCount();
    if (!SetServerInfo(&info) || !SetServerListenPort(network_->port)) return false;
    platform::post_message(platform::HWND_BROADCAST, g_uUpdateSetupMsg,
                           setup_change(network_->port, kSetupBackupSchedule), kLocalAddress);
    return true;
}

// --- The end ------------------------------------------------------------------------------------

void DvrSvrCtx::StopThreads() {
    states_->Stop();
    tills_->Stop();
    ptz_->Stop();
    workers_->Destroy();
    if (scheduler_) scheduler_->Stop();
    alarms_->Stop();
    engine_ = nullptr;
    handler_ = nullptr;
    ip_cameras_ = nullptr;
    keypads_ = nullptr;
}

void DvrSvrCtx::Destroy() {
    StopThreads();
    if (!std::exchange(initialised_, false)) return;
    capture_->Close();
    log_->WriteLog(kLogNormal, kLogDb, u"user account db unloaded.");
    shs_->Close();
    sks_->Close();
    store_->Close();
    log_->WriteLog(kLogNormal, kLogSystem, u"System Off");
}

}  // namespace zn
