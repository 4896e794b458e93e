// Looks after the store while the engine runs, on threads that recording does not wait for:
// whether its drives work, whether it is full, what is too old to keep, and whether pictures get
// lost.
#pragma once

#include <atomic>
#include <bitset>

#include "server/engine/recording/writing/recordings.h"
#include "server/engine/workers/worker.h"

namespace zn {

struct cfgSET_SYSTEM;

// How long recordings are kept from `now` back, in ms; 0: for ever.
int64_t retention_period(const cfgSET_SYSTEM& system, utime now);

class Upkeep {
 public:
    // `retention_due` is set by whoever has given the store a new period.
    Upkeep(DvrSvrCtx& context, Recordings& recordings, std::atomic<bool>& retention_due);
    ~Upkeep();

 private:
    void Pass();
    void WatchDrives();
    void WatchRoom();
    void DeleteWhatIsTooOld();
    void LogLostPictures();
    void AskForRestart();

    DvrSvrCtx& context_;
    Recordings& recordings_;
    std::atomic<bool>& retention_due_;
    bool stopped_by_room_ = false, asked_for_restart_ = false;
    std::array<int64_t, Recordings::kCameras> logged_lost_;
    int64_t next_lost_log_ = 0;
    utime minute_ = 0;          // in which old recordings were last deleted
    std::bitset<128> failing_;  // by drive letter
    Worker thread_{0};
    Worker counter_{0};  // takes no lock of the store, so it also tells of a drive that hangs
};

}  // namespace zn
