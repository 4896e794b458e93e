// What all parts of a running recorder share. The context is put together from small objects by
// subject, each with its own header and lock: include the one that you use.
//
// The order of locks. A thread that holds one takes only those below it:
//
//   1. RecordingStore's re-allocation lock
//   2. a connection's media session
//   3. RecordingStore::lock(), then the engine's own locks
//   4. Capture's planning lock, or the context's own
//   5. the scheduler's locks
//   6. one of: ServerSettings, CameraStates, AudioTable, StreamControl, NetworkState,
//      ServerAccounts, DiskHealth, the board's own
//   7. ServerLog
//   8. a Worker's queue; the client list, then one connection's queue
//
// A thread that holds a lock of 3 to 8 doesn't wait for a socket, a serial port or another thread.
// There is one exception: the holder of RecordingStore::lock() may wait for a drive's thread. So a
// drive's thread takes none of these locks except the lock of a Worker's queue.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <string>

#include "media/records/camera_count.h"

namespace zn {

class AlarmControl;
class AudioTable;
class CameraStates;
class Capture;
class ClientList;
class DiskHealth;
class DvrEngine;
class Encoders;
class IpCamHandler;
class KpdHandler;
class NetworkState;
class PosImpl;
class PTZControl;
class RecordingStore;
class SchdStatus1;
class ServerAccounts;
class ServerLog;
class ServerSettings;
class ShsServer;
class SksServer;
class SpotMonitor;
class StgDevice;
class StreamControl;
class ZnSvrHandler;
class ZnSvrThr;
struct DB_ALLOC_ITEM;

// The PC that the recorder runs on, as it was found at the start.
struct PcDescription {
    std::u16string processor, system_name, system_version, service_pack, lan_card, graphics_card;
    uint32_t memory = 0;
};

class DvrSvrCtx {
 public:
    // All the small objects except the scheduler exist from here on; they are empty until Init.
    DvrSvrCtx();
    virtual ~DvrSvrCtx();
    DvrSvrCtx(const DvrSvrCtx&) = delete;
    DvrSvrCtx& operator=(const DvrSvrCtx&) = delete;

    // Loads the settings, and opens board, codecs, store and accounts. After 0,
    // ServerLog::failure() says why.
    virtual int Init(std::span<const DB_ALLOC_ITEM> drives, uint32_t most_remote, uint32_t oem);
    // Opens what recording does not need: tills, the disks' health and the sound card. A device
    // that hangs holds this up, so call it on a thread for which recording does not wait.
    void OpenDevices();
    // Tells the programs of the PC where the recorder listens. False while shared memory is short.
    bool Publish();
    // Starts the dynamic DNS program if the settings say so. Call it again and again: the program
    // may be missing at first, or end.
    void StartDdns();
    // Ends those of the context's threads that call the engine and the handlers. Then forgets the
    // engine and the handlers.
    void StopThreads();
    // Closes what Init opened. Stop the engine and the handler before.
    void Destroy();

    ServerLog& log() const { return *log_; }
    ServerSettings& settings() const { return *settings_; }
    ServerAccounts& accounts() const { return *accounts_; }
    NetworkState& network() const { return *network_; }
    CameraStates& states() const { return *states_; }
    AudioTable& audio() const { return *audio_; }
    StreamControl& streams() const { return *streams_; }
    Capture& capture() const { return *capture_; }
    Encoders& encoders() const { return *encoders_; }
    RecordingStore& store() const { return *store_; }
    DiskHealth& disks() const { return *disks_; }
    StgDevice& backup_devices() const { return *backup_devices_; }
    ClientList& clients() const { return *clients_; }
    AlarmControl& alarms() const { return *alarms_; }
    SpotMonitor& spot() const { return *spot_; }
    PTZControl& ptz() const { return *ptz_; }
    PosImpl& tills() const { return *tills_; }
    ZnSvrThr& workers() const { return *workers_; }
    ShsServer& shs() const { return *shs_; }  // streams for consoles on this PC
    SksServer& sks() const { return *sks_; }  // streams for consoles on other PCs

    // Null until Init has opened the board.
    SchdStatus1* scheduler() const { return scheduler_.get(); }

    // Null until the server sets them, and again after StopThreads.
    ZnSvrHandler* GetSvrHandler() const { return handler_; }
    void SetSvrHandler(ZnSvrHandler* handler) { handler_ = handler; }
    DvrEngine* GetDvrEngine() const { return engine_; }
    void SetDvrEngine(DvrEngine* engine) { engine_ = engine; }
    void SetIpCamHandler(IpCamHandler* handler) { ip_cameras_ = handler; }
    void SetKpdHandler(KpdHandler* handler) { keypads_ = handler; }

    // How many of each the board has. These numbers do not change after Init.
    int GetCamCount() const;
    int GetAudioCount() const;
    int GetAlarmInCount() const;
    int GetAlarmOutCount() const;

    uint32_t GetOemType() const { return oem_; }
    const PcDescription& pc() const { return pc_; }

    // Applies a record that was just saved to the running recorder. It asks for no rights: they are
    // checked before a record is saved.
    void UpdateSetupData(int type);
    // Follows changes that no console has made: loads settings files that could not be read before
    // and now can, and moves schedules when the PC has got another time zone.
    void RefreshSettings();
    // Takes the PC's address into the settings when the router has given it only after the
    // recorder's start.
    void FollowRouter();
    // Takes the microphone record into the audio table, and the cameras' states follow.
    void UpdateAudioInfo();
    // The cameras' types and states follow the camera record and the PTZ record.
    void UpdateCameraStates();

    // The answer to "ZN_CONVERT_DBVERSION_MSG", which Init sends for a store of the previous
    // version. kDoNotConvert sets the old store aside and fails the start; kGiveUp fails it, too,
    // but leaves the store where it is.
    enum ConvertAnswer { kNoAnswer = -1, kGiveUp = 2, kConvert = 6, kDoNotConvert = 7 };
    static constexpr int kConvertPatienceMs = 225'000;
    void SetConvertResult(int answer) { convert_answer_ = answer; }

    // Sets the function that restarts the PC. To be called before the server starts. Any thread may
    // call `restart` later, so it must be thread-safe, and it must return at once.
    void SetSvrCbFunc(std::function<void()> restart) { restart_ = std::move(restart); }
    int CallbackFunc();  // restarts the PC; 0 when no such function is set

 private:
    void InitNetwork(uint32_t most_remote);
    // Brings the network record in line with the PC, never the PC with an old record.
    void TakeAddressing();
    bool InitCapture();
    bool InitStore(std::span<const DB_ALLOC_ITEM> drives);
    bool ConvertStore();
    void OnAlarmRaised(int input);

    std::unique_ptr<ServerLog> log_;
    std::unique_ptr<ClientList> clients_;
    std::unique_ptr<ServerSettings> settings_;
    std::unique_ptr<ServerAccounts> accounts_;
    std::unique_ptr<NetworkState> network_;
    std::unique_ptr<CameraStates> states_;
    std::unique_ptr<AudioTable> audio_;
    std::unique_ptr<StreamControl> streams_;
    std::unique_ptr<Capture> capture_;
    std::unique_ptr<Encoders> encoders_;
    std::unique_ptr<RecordingStore> store_;
    std::unique_ptr<DiskHealth> disks_;
    std::unique_ptr<ShsServer> shs_;
    std::unique_ptr<SksServer> sks_;
    std::unique_ptr<StgDevice> backup_devices_;
    std::unique_ptr<AlarmControl> alarms_;
    std::unique_ptr<SpotMonitor> spot_;
    std::unique_ptr<PTZControl> ptz_;
    std::unique_ptr<PosImpl> tills_;
    std::unique_ptr<ZnSvrThr> workers_;
    std::unique_ptr<SchdStatus1> scheduler_;

    ZnSvrHandler* handler_ = nullptr;
    DvrEngine* engine_ = nullptr;
    IpCamHandler* ip_cameras_ = nullptr;
    KpdHandler* keypads_ = nullptr;
    uint32_t oem_ = 0;
    bool initialised_ = false;  // Init was called, and Destroy was not
    PcDescription pc_;
    bool misses_ddns_ = false;
    std::atomic<bool> had_router_ = false;  // at the last TakeAddressing()
    std::atomic<int> convert_answer_ = kNoAnswer;
    std::function<void()> restart_;

    // Lets one update of the camera states run at a time, so that the newest settings are applied
    // last.
    std::mutex camera_states_lock_;
};

}  // namespace zn
