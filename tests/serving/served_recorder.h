// The real recorder with accounts, and with recordings of earlier days that a test knows by heart.
#pragma once

#include <functional>

#include "common/accounts/account.h"
#include "common/time/utime.h"
#include "tests/recorder/earlier_days.h"
#include "tests/recorder/real_recorder.h"
#include "tests/serving/peer.h"

namespace zntest {

using zn::utime;

inline const std::u16string kPassword = u"let me in";
inline const std::u16string kOwner = u"owner";  // has every right

// There is a picture every kTick, and every tenth is a key frame.
//
//   kFront   20 pictures from earlier()   100 from noon(), with sound   20 from noon() + 30 minutes
//   kBack                                 100 from noon() + kTick / 2
//   kDoor                                  20 from noon() + 40 minutes
//   kYard                                  20 from noon() + 40 minutes + 5 * kTick
constexpr int kFront = 3, kBack = 5, kDoor = 8, kYard = 9;
constexpr uint64_t kFrontBit = 1 << kFront, kBackBit = 1 << kBack, kEveryCamera = 0xFFFF;
constexpr utime kTick = 100;
utime earlier();  // noon five days ago
Bytes picture_of(int camera, utime time, size_t length = 100);

class ServedRecorder : public RealRecorder {
 public:
    // The first `cameras` cameras deliver pictures, the others are switched off.
    explicit ServedRecorder(int cameras = 1);

    // Call this before the start.
    void AddUser(const std::u16string& name, const std::vector<int>& rights,
                 uint64_t cameras = kEveryCamera,
                 const std::function<void(zn::ZNUSER&)>& edit = {});
    void AddBackupDrive();  // E:, because other PCs may not back up to C:
    void RecordEarlierDays();
    // ShowClip makes the first camera show a clip. LoseClip waits until that camera has a
    // recording, and then takes the clip away.
    void ShowClip() const;
    void LoseClip() const;
    // One run of pictures from noon() on, in place of RecordEarlierDays.
    void RecordLong(int camera, int pictures, utime tick, size_t length);
    // Stores a receipt with one item. It comes from the first till, which the first camera films.
    // `time` is also the receipt's key.
    void KeepReceipt(utime time);

    Peer LogIn(const std::u16string& user = kOwner, int from = kRemote) const;
    Peer OpenMedia(const Peer& console, uint32_t kind, int from = kRemote) const;

    // The times of the camera's pictures in a backup of this range. It begins with the key frame
    // that the first picture needs, and ends with the first picture at `to` or later.
    std::vector<utime> RecordedTimes(int camera, utime from, utime to) const;

 private:
    zn::Account accounts_;
};

// record_of loads a record of the settings (request 400), and save_record saves it (401).
template <class Record>
Record record_of(Peer& console) {
    const Bytes image = console.Ask(400, Bytes().u32(zn::kSetupTypeOf<Record>)).body.part(8);
    Record record;
    zn::SetupManager().LoadFromMemory(&record, zn::kSetupTypeOf<Record>, image.data(),
                                      image.size());
    return record;
}
uint32_t save_record(Peer& console, int type, const void* record);
template <class Record>
uint32_t save_record(Peer& console, const Record& record) {
    return save_record(console, zn::kSetupTypeOf<Record>, &record);
}

// Loads the list of users, edits one, and saves the list (requests 351 and 352). Returns the result
// of saving it.
uint32_t try_to_change_user(Peer& console, const std::u16string& name,
                            const std::function<void(zn::ZNUSER&)>& edit);
// Returns when the recorder has put the change into effect.
void change_user(Peer& console, const std::u16string& name,
                 const std::function<void(zn::ZNUSER&)>& edit);

// The body of a media query or start.
Bytes range(uint64_t cameras, utime from = 0, utime to = 0, bool forward = true);

}  // namespace zntest
