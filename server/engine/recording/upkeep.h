// Looks after the store while the engine runs, on threads that recording does not wait for:
// whether its drives work, whether it is full, what is too old to keep, and whether pictures get
// lost.
#pragma once

#include <atomic>
#include <functional>
#include <map>

#include "common/files/fs.h"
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

// Says when the recorder is to restart because drives take files and nothing can be recorded all
// the same. The store itself takes up a failed drive within ten seconds after it works again, so
// this is a last resort, and it is not tried a second time before something was recorded.
class RestartOnce {
 public:
    // Call it once a second. It asks for the drives only while the store refuses all pictures.
    bool IsDue(const Recordings::Tally& pictures, const std::function<bool()>& any_drive_works);

 private:
    static constexpr char16_t kNote[] = u"restarted.txt";  // beside the program

    Recordings::Tally pictures_;  // at the last call
    int seconds_ = 0;             // in which the store refused all pictures although a drive worked
    bool restarted_ = fs_is_exist(kNote);  // and nothing was recorded since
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
    bool AnyDriveWorks() const;
    void AskForRestart();

    DvrSvrCtx& context_;
    Recordings& recordings_;
    RetentionWatch& retention_;
    bool stopped_by_room_ = false;
    RestartOnce restart_;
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
