// The parts of the backup console that a job needs: a session, the process, and a window that hears
// how the job ends.
#pragma once

#include "client/media/backup/backup_manager.h"
#include "client/media/backup/backup_process.h"
#include "client/session/test_peer.h"
#include "platform/windows/test_window.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {

class BackupConsole {
 public:
    // `way`: kMediaLocal or kMediaRemote.
    BackupConsole(const RealRecorder& recorder, uint32_t way);
    explicit BackupConsole(const std::u16string& native_backup);

    // `before_blocks` runs when the target has taken the job.
    void Start(const BakupItem& job, const std::function<void()>& before_blocks = {});
    // Waits for the end of the job, including the burning of a disc. Returns the result that the
    // windows of the PC are told: "done", "failed", "interrupted" or "cancelled".
    std::string WaitForEnd();
    std::string Run(const BakupItem& job) { return Start(job), WaitForEnd(); }

    MdBakMgr manager;
    Console session{kSessionRecorder};

    // Lets a test do something in the middle of a job, on the process's thread.
    struct Process : MdProcBak {
        ~Process() override {  // its thread uses the members below
            SetCbFunc(nullptr);
            Destroy();
        }
        int onSrcChanged(int count) override;
        std::function<void()> after_first_picture;
        std::atomic<int> ends = 0;
    } process;

 private:
    void Connect(uint32_t way, const std::u16string& address);

    std::string told_;
    platform::TestWindow window_;
};

}  // namespace zntest
