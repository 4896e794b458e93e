// Burns discs: knows the PC's CD/DVD recorders and the discs in them, and burns one folder on a
// thread of its own. Its owner polls status and progress, from any thread.
//
// Disc drives are numbered from 0 in the order of their letters, also those that cannot write or
// are busy, so that a number means the same drive to every program. A negative number means the
// current drive. Paths are the suite's own ("C:\..."), in UTF-8.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/discs/disc_recorders.h"

namespace zn {

// Files for a disc are made below this folder, in a folder for each kind of backup.
constexpr char16_t kStagingRoot[] = u"C:\\CD-TEMP";

enum BurnStatus : int {
    kBurnIdle = 0,
    kBurnStarted = 1,
    kBurnPreparing = 2,
    kBurnErasing = 3,
    kBurnWriting = 4,
    kBurnClosing = 5,
    kBurnEjecting = 6,
    kBurnFinished = 7,  // these two stay until the next task or cancel
    kBurnFailed = 8,
};

struct MediaTrackInfo {
    bool valid;   // there is a disc
    bool closed;  // nothing can be added
    int64_t free_bytes;
};

struct MediaDiscInfo {
    bool valid;
    bool blank;
    bool erasable;
};

struct MediaDeviceInfo {
    bool writer;
    std::string product, vendor;
    char16_t letter;
};

class StarBurnHandler {
 public:
    static constexpr int kNameSize = 292;

    StarBurnHandler() = default;
    ~StarBurnHandler();  // cancels a burn and waits for its end

    // Loads what burning needs, on a PC that has a disc drive. FindDevices does it, too.
    static void StartStarBurn();
    void FindDevices();
    int GetDeviceNum() const;
    int GetDeviceName(int recorder, char (&name)[kNameSize]) const;  // always returns 0
    bool IsCDRWDevice(int recorder) const;                           // writes CDs, but no DVDs
    bool IsDVDRWDevice(int recorder) const;
    void SetCurrDevice(int recorder) { current_ = recorder; }

    // The first two return false when the recorder cannot be opened, for example while it burns.
    // GetDeviceInformation tells what FindDevices found out.
    bool GetTrackInformation(int recorder, MediaTrackInfo* info) const;
    bool GetDiscInformation(int recorder, MediaDiscInfo* info) const;
    bool GetDeviceInformation(int recorder, MediaDeviceInfo* info) const;
    bool IsErasableMedia(int recorder) const;
    bool IsInsertedWritableMedia(int recorder) const;
    int64_t GetFreeLBs(int recorder) const;  // bytes

    // Both return when the recorder is done, and tell whether it succeeded. While a burn runs, they
    // return false at once. `kind` has no effect: the kind of disc decides how it is erased.
    bool OnErase(int recorder, int kind);
    bool OnCDVDBurnEject(int recorder);

    // OnStart burns what the root path holds. Afterwards the burning folder is deleted, whatever
    // the outcome, before the status shows that the burn is over.
    void SetRootPath(const char* path);
    void SetBurningDirectory(const char* path);
    // Starts to burn. Returns 0, or -1 when that is impossible, for example because the current
    // drive cannot write or another burn still runs. After a 0 the burning thread calls `over` at
    // the end, before the status shows that the burn is over.
    using Over = std::function<void(bool burnt)>;
    int OnStart(Over over = {});
    // The status becomes idle at once, and "failed" when the burn has come to a stop.
    void OnCancelBurn();

    int GetStarburnSts() const { return status_; }
    void SetStarburnSts(int status) { status_ = status; }
    bool IsBurning() const { return status_ == kBurnWriting && !cancelled_; }
    int64_t GetLastWriteProgress() const { return percent_; }

    // Deletes a folder with all that is in it, but never the root of a drive.
    static void RemoveDir(const char* path);

 private:
    struct Recorder {
        platform::Drive drive;
        platform::RecorderFacts facts;
        bool writes() const { return facts.writes_cd || facts.writes_dvd; }
    };
    std::optional<Recorder> find(int recorder) const;
    std::optional<platform::DiscFacts> disc_in(int recorder) const;
    void Burn(const platform::Drive& drive, const std::string& root, const std::string& staging,
              const Over& over);
    void report(BurnStatus status);

    std::atomic<int> current_ = 0, status_ = kBurnIdle, percent_ = 0;
    std::atomic<bool> running_ = false, cancelled_ = false;
    // Guards what follows. It also keeps late progress of a cancelled burn from replacing the idle
    // status.
    mutable std::mutex mutex_;
    std::vector<Recorder> recorders_;
    std::string root_path_, burning_folder_;
    std::thread thread_;
};

}  // namespace zn
