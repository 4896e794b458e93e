// The media process of backups: hands what a recorder sends to a backup manager, and tells how it
// has ended.
//
//     manager.SetBackupItem(&item, ...);  process.InitBackup(&manager, folder);
//     StartAudioMedia(&process, cameras);  // first, so that no sound is missed at the start
//     StartMedia(&process, cameras, start, end, 1);
//
// At the end, the process closes the files and, for a disc, starts the burn. Then the callback gets
// kMdEnded, and from then on the process does not use the manager. But the burn does: deleting the
// manager cuts it short.
//
// Last, all top-level windows are posted a message, for a disc after the burn: g_uForceClosedBackup
// if the user has stopped the job, otherwise g_uStoppedBackup with a BakResult. When the recorder
// has gone, GetEnd() says kBakFailed, but the message says kBakUnfinished, because the job is then
// tried again.
#pragma once

#include <memory>
#include <mutex>

#include "client/media/processes/media_functions.h"

namespace zn {

class MdBakMgr;

enum BakResult : uint32_t {
    kBakDone = 0,
    // The target is full or gone, the recorder is gone, the burn went wrong, the range has no
    // pictures, or some of it could not be read or decoded. What was written can mostly be opened.
    // If it was meant for a disc, it is not burnt, but the burning status is kBurnFinished all the
    // same, because the console waits for that.
    kBakFailed = 1,
    // 2 is left out, because consoles know it as kNoRoom.
    kBakCancelled = 3,
    kBakUnfinished = 4,
};

// How a job has ended. This is known when kMdEnded comes.
struct BakEnd {
    // While a disc is being burnt, the result is still kBakUnfinished. It is known at
    // kBurnFinished.
    std::atomic<BakResult> result = kBakUnfinished;
    // Even when the result is kBakDone, the copy may lack recordings from before this time, because
    // the recorder has overwritten or deleted them, or has them on a drive that is away. 0 when it
    // lacks none.
    utime whole_from = 0;
    // The recorder could not read some recordings. The copy has all that it could read, and can be
    // opened. Always false for a disc.
    bool has_all_but_unread = false;
    bool has_found_nothing = false;  // the recorder has no pictures of the range
    uint64_t cameras = 0;  // of which the copy has pictures; 0 for a format with one camera
};

class MdProcBak : public MdProc {
 public:
    MdProcBak();
    ~MdProcBak() override;

    // `manager` must have its job already, and still belongs to the caller. `path` must not be
    // null, but is not used.
    int InitBackup(MdBakMgr* manager, const char16_t* path);
    int StopBackup();  // for the user; the job ends soon
    int IsUserStop() const { return m_bForceStopBakup; }
    // How the last job has ended; null before the first. A burn may outlast the process.
    std::shared_ptr<const BakEnd> GetEnd() const { return end_.load(); }
    // The state is kProcRunning from InitBackup to the end, otherwise kProcStopped.
    int IsBakState(uint32_t state, int exact) const;
    int IsMQType() const { return stand_alone_; }

    // The time of the latest picture; 0 before the first. It only moves on.
    utime GetPrgsTime() const { return progress_; }
    int SetPrgsTime(utime time);

    int SetAudPlay(uint64_t) override { return 1; }
    int GetProcType() override { return 0; }
    // Ends the job at once: as a failure, unless the user has stopped it.
    void ForceStop() override;

 protected:
    int onSrcChanged(int count) override;
    void onSrcIdle() override;
    int onStop() override;

 private:
    class Job;

    // Unlocks before it tells anybody. `unread`: the recorder could not read everything.
    void end_job(std::unique_lock<std::mutex>& lock, int32_t camera, bool whole,
                 bool unread = false);

    std::atomic<uint32_t> backup_state_ = kProcStopped;
    std::atomic<bool> m_bForceStopBakup = false, stand_alone_ = false;
    std::atomic<std::shared_ptr<BakEnd>> end_;
    std::atomic<utime> progress_ = 0;
    std::mutex mutex_;          // guards the job, and the use of its manager
    std::unique_ptr<Job> job_;  // null between jobs
};

}  // namespace zn
