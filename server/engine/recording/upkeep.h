// Looks after the store while the engine runs, on threads that recording does not wait for:
// whether its drives work, whether it is full, what is too old to keep, and whether pictures get
// lost.
#pragma once

#include <atomic>
#include <map>

#include "common/sync/worker.h"
#include "server/engine/recording/life_sign.h"
#include "server/engine/recording/lost_pictures.h"
#include "server/engine/recording/store_news.h"
#include "server/engine/recording/writing/recordings.h"
#include "store/blockdb/engine.h"

namespace zn {

class ZNBEngine;
struct cfgSET_SYSTEM;

// How long recordings are kept from `now` back, in ms; 0: for ever.
int64_t retention_period(const cfgSET_SYSTEM& system, utime now);

// Deletes what is too old of all cameras. A writer does that for its own camera, but only while it
// records: one that is off, has no signal or waits for an event writes nothing, and its recordings
// grow too old as well.
class RetentionWatch {
 public:
    void NoteNewPeriod() { minute_ = 0; }  // for any thread
    // Deletes once a minute, however often it is called, and at once after a new period.
    void DeleteWhatIsTooOld(ZNBEngine& store, utime now);

 private:
    std::atomic<utime> minute_ = 0;  // in which it last deleted
};

class Upkeep {
 public:
    Upkeep(DvrSvrCtx& context, Recordings& recordings, RetentionWatch& retention);
    ~Upkeep();

 private:
    void Pass();
    void TellOfClock();
    void WatchDrives();
    void NoteClock(StoreFacts& facts);
    bool WatchRoom();
    void WatchRecording();
    bool AnyDriveWorks() const;
    void AskForRestart();

    DvrSvrCtx& context_;
    Recordings& recordings_;
    RetentionWatch& retention_;
    bool stopped_by_room_ = false;
    bool restarted_ = false;  // because nothing was recorded, and still nothing is
    // The seconds in which pictures came and none was recorded, as of the last Pass().
    int in_vain_ = 0;
    // In how many of these seconds the store failed to write although a drive worked. When there
    // are enough of them, the recorder restarts. Begins again at 0 when no drive works.
    int drives_work_ = 0;
    int passes_ = 0;
    std::map<uint32_t, StorageState> drive_states_;  // by letter
    StoreNews store_news_;
    LostPictures lost_pictures_;
    LifeSign life_sign_;
    Worker thread_{0};
    Worker counter_{0};      // tells of losses, and waits for no drive
    Worker system_disk_{0};  // for files on the system disk
};

}  // namespace zn
