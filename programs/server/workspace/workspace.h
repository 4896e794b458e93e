// The work of the recorder's program: it finds the drives, starts the server, applies saved
// settings and changes of the clock, and looks after disks and time. It needs no screen. It talks
// to the owner through an Operator, which is a terminal or a window.
//
// It belongs to the thread that made it, which runs a message loop.
#pragma once

#include <time.h>

#include <atomic>
#include <memory>
#include <string>
#include <vector>

#include "common/sync/worker.h"
#include "media/records/drive_allocation.h"
#include "platform/windows/window.h"
#include "programs/server/workspace/owner_faults.h"
#include "server/engine/context/context.h"

namespace zn {

class BackupConsole;
class ClockChanger;
class DiskCheck;
class DvrEngine;
class DvrSvr;
class RecordingSign;
class ServerLog;
class TimeSync;
class WebPage;

class Operator {
 public:
    virtual ~Operator() = default;

    // --- On the start-up thread
    virtual void OnWaitingForDrive(char16_t letter) = 0;
    // For a recorder without a store: marks the drives that shall hold one as `in_use`, or tells
    // why there are none.
    virtual bool AllocateDrives(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) = 0;
    // Called as soon as there is a log, so that the operator can also show the faults that are
    // logged while the server is initialised.
    virtual void OnLogOpened(ServerLog&) {}

    // --- On the workspace's thread
    // Asks whether to convert the recordings of the previous version.
    virtual DvrSvrCtx::ConvertAnswer AskConversion() = 0;
    // The context lives as long as the workspace.
    virtual void OnInitialised(DvrSvrCtx& context) = 0;
    // The address of the page for browsers on other PCs. Comes before OnStarted.
    virtual void OnWebPage(const std::string& /*address*/) {}
    virtual void OnStarted() = 0;

    // This run ends. The operator destroys the workspace, but not during this call.
    enum class Ending { kClosed, kFailed, kRestart };
    virtual void OnEnding(Ending ending, const std::u16string& reason) = 0;

    // When a recorder that has run cannot start again, it tries anew after this time.
    static constexpr int kSecondsBetweenTries = 10;
    // Stands in the environment of a program that has replaced itself because its recorder hung.
    static constexpr char kHasRun[] = "ZORVANE_HAS_RUN";
};

class SvrWorkspace {
 public:
    // Returns at once; `worker_` finds the drives and initialises the server.
    explicit SvrWorkspace(Operator& owner);
    ~SvrWorkspace();

    // Hidden. WM_CLOSE, from any thread or program, ends the recorder.
    platform::HWND window() const { return window_; }

    // For an operator's buttons, from OnInitialised on. A failed start ends this run
    // (OnEnding).
    void Start();
    void Stop();

 private:
    class Server;

    void StartUp();
    void OnInitialised(bool done);
    void StartFirst();
    void Fail(const std::u16string& reason);
    void RestartPc();
    void StopServer();
    void LimitEnd(const DvrEngine* recording);
    uint32_t StoreWork() const;

    Param OnMessage(platform::HWND window, uint32_t message, Param wParam, Param lParam);
    void OnTimer(uint32_t timer);
    void OnSetupChange(int type);
    void OnEngineNews(uint32_t news);
    void TellMissingThreads();
    void ReportStorage(bool to_log);
    void CallBackupConsole(bool for_job);

    Operator& owner_;
    bool restarts_ = false;             // whether the program starts anew if its end hangs
    std::atomic<int64_t> written_ = 0;  // recorded_pictures() when patience_ last looked
    Worker patience_{0};                // ends the program if stopping hangs; outlives all below
    platform::HWND window_ = nullptr;
    // Exists from the beginning of recording until the recordings are closed. An upgrade waits
    // until the old version's sign is gone, and later until the new version's is there.
    std::unique_ptr<RecordingSign> recording_sign_;

    // Used only by the start-up thread until it has posted that it is done, except while that
    // thread waits for the answer of AskConversion.
    std::unique_ptr<DvrSvr> server_;
    std::u16string failure_;
    std::atomic<bool> initialising_ = false, closing_ = false;
    clockid_t start_up_clock_ = 0;  // the start-up thread's processor time
    std::atomic<bool> opening_store_ = false;
    std::atomic<DvrSvrCtx*> early_context_ = nullptr;  // the server's, as soon as it exists

    DvrSvrCtx* context_ = nullptr;  // early_context_ once the server is initialised, null before
    bool has_started_ = false;
    int missing_threads_ = 0;
    std::unique_ptr<ClockChanger> clock_;
    std::unique_ptr<TimeSync> time_sync_;  // used on the worker's thread
    std::unique_ptr<DiskCheck> disk_check_;
    std::unique_ptr<BackupConsole> backup_console_;
    std::unique_ptr<WebPage> web_page_;  // while the server runs

    OwnerFaults owner_faults_;
    Worker worker_;      // for what waits: the start-up, time servers and disks
    Worker devices_{1};  // for what may hang for good, such as the tills' folder
    Worker figures_{4};  // reads the store's figures, and may have to wait for a drive
};

}  // namespace zn
