/*
 * Prepares a real recorder's directory for tests and then talks to that recorder over its port.
 * The fixture's constructor and AddUser write the accounts file, and the recording functions fill
 * a database directly, without the recorder's help. LogIn and OpenMedia open the connections of a
 * running recorder, and RecordedTimes uses both to read recordings back. The free functions work
 * through a console that is already logged in: they load an image of settings or users, alter it
 * in memory and send it back whole. Pictures depend on nothing but camera, time and length, so a
 * test can compute the bytes that it expects.
 */
#include "tests/serving/served_recorder.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/devices/tills/transaction_store.h"
#include "store/recdb/recording/writer.h"
#include "store/recdb/recording_database.h"

namespace zntest {

using namespace zn;

namespace {

// Writes recordings into a new database on D:, which the destructor closes.
class Recording {
 public:
    // The database stays open as long as this object lives. RecordLong uses a temporary, so there
    // it is closed again at the end of the statement.
    ~Recording() { CloseZNB(engine_); }

    void Run(uint32_t camera, utime from, int pictures, bool sound = false, utime tick = kTick,
             size_t length = 100) {
        ZNBWrite* writer = nullptr;
        ASSERT_EQ(engine_->CreateWriter({.channel = camera}, &writer, 0), kStoreOk);
        for (int i = 0; i < pictures; ++i) {
            // The frame only points into `data`, so `data` must outlive both the picture's and the
            // sound's write.
            const Bytes data = picture_of(camera, from + i * tick, length);
            tagZNBFRAME frame{.time = from + i * tick,
                              .kind = i % 10 ? kFrameDependent : kFrameKey,
                              .video = {0x1112, kCapturedYvu},
                              .codec = {1, 2, 3, {4}},
                              .type = kRecContinuous};
            frame.data = frame.audio_data = data.data();
            frame.length = frame.audio_length = data.size();
            // The writer may need a key frame where the rhythm of ten doesn't give one, so its
            // wish wins over the kind chosen above.
            if (writer->NeedsKeyFrame(frame.length, frame.type)) frame.kind = kFrameKey;
            ASSERT_EQ(writer->WriteFrame(&frame), kStoreOk);
            // Sound goes with every tenth picture and reuses its frame, with the same time and
            // bytes. A run of 100 pictures thus has ten blocks of sound, at i = 0, 10, ... 90.
            if (!sound || i % 10) continue;
            frame.type = kRecAudio;
            frame.duration = kSecond;
            frame.audio = {16'000, 1, 8};
            ASSERT_EQ(writer->WriteAudio(&frame), kStoreOk);
        }
        engine_->CloseWriter(writer);
    }

 private:
    ZNBEngine* const engine_ = new_database();
};

}  // namespace

uint32_t save_record(Peer& console, int type, const void* record) {
    uint8_t* image = nullptr;
    uint32_t length = 0;
    SetupManager().SaveToMemory(record, type, image, length);
    // The image was allocated for the caller, so it has to be freed with delete[] here.
    const std::unique_ptr<uint8_t[]> owned(image);
    return console.Ask(401, Bytes().u32(type).u32(length).add(image, length)).result;
}

// `edit` works on a copy of the list, and the recorder learns of it only through request 352. The
// user must exist, because the result of GetUser is dereferenced unchecked.
uint32_t try_to_change_user(Peer& console, const std::u16string& name,
                            const std::function<void(ZNUSER&)>& edit) {
    const Bytes file = console.Ask(351, Bytes().u32(2)).body.part(8);
    Account accounts;
    EXPECT_EQ(accounts.LoadUser(file.data(), file.size()), 1);
    edit(*accounts.GetUser(name.c_str()));
    uint8_t* image = nullptr;
    int length = 0;
    accounts.SaveUser(image, length);
    const std::unique_ptr<uint8_t[]> owned(image);
    return console.Ask(352, Bytes().u32(6).u32(length).u32(0).add(image, length)).result;
}

void change_user(Peer& console, const std::u16string& name,
                 const std::function<void(ZNUSER&)>& edit) {
    EXPECT_EQ(try_to_change_user(console, name, edit), 0u);
    // One more round trip follows the save before the caller goes on.
    console.Ask(101);
}

utime earlier() {
    // Computed once per process, so that a test that runs past midnight keeps its dates.
    static const utime time = noon_before(5);
    return time;
}

// The first 12 bytes hold camera and time, and the rest is the low byte of the tick's number.
// Pictures one kTick apart so differ in their filling by one. A length below 12 would cut off the
// time.
Bytes picture_of(int camera, utime time, size_t length) {
    Bytes picture = Bytes().u32(camera).u64(time);
    picture.resize(length, static_cast<uint8_t>(time / kTick));
    return picture;
}

Bytes range(uint64_t cameras, utime from, utime to, bool forward) {
    return Bytes().u64(cameras).u64(from).u64(to).u32(forward).u32(0);
}

ServedRecorder::ServedRecorder(int cameras)
    : RealRecorder({.cameras = cameras, .room_mb = 2000, .on_this_pc = true}) {
    for (const char* const left : {"/options", "/ports", "/alarm-inputs", "/c/POSDB",
                                   "/registry/80000002/SOFTWARE/ZORVANE/=RECORDED BY HAND"}) {
        std::filesystem::remove_all(root() + left);  // an earlier test of this process left it
    }
    accounts_.SetPath(platform::suite_path(root() + "/c/zorvane/setup").c_str());
    accounts_.MakeDefault();
    // The edit runs last in AddUser and replaces all bits, so the empty rights and the camera mask
    // 0 don't limit the owner.
    AddUser(kOwner, {}, 0, [](ZNUSER& user) { user.rights = Bitmask256(1); });
}

void ServedRecorder::AddUser(const std::u16string& name, const std::vector<int>& rights,
                             uint64_t cameras, const std::function<void(ZNUSER&)>& edit) {
    auto user = std::make_unique<ZNUSER>();
    user->size = sizeof *user;
    user->enabled = 1;
    // copy() writes no terminator. The zeros that make_unique leaves in the struct end both
    // strings.
    name.copy(user->name, name.size());
    kPassword.copy(user->password, kPassword.size());
    std::ranges::fill(user->hours, 1);
    Bitmask256& bits = Bitmask256::FromStruct(user->rights);
    for (const int right : rights) bits.SetBit(right, 1);
    // Camera rights start at bit 180, so camera 5 has bit 185. With kEveryCamera, bits 180 to 195
    // are set and 196 to 211 cleared.
    for (int camera = 0; camera < 32; ++camera) bits.SetBit(180 + camera, cameras >> camera & 1);
    if (edit) edit(*user);
    ASSERT_EQ(accounts_.AddUser(user.release()), 1);
    ASSERT_EQ(accounts_.SaveUser(platform::suite_path(root() + "/c/zorvane/setup").c_str()), 1);
}

void ServedRecorder::AddBackupDrive() {
    platform::set_drive(
        {u'E', platform::DriveKind::kRemovable, false, false, u"Copies", root() + "/copies", 0});
}

void ServedRecorder::RecordEarlierDays() {
    Recording recording;
    recording.Run(kFront, earlier(), 20);
    recording.Run(kFront, noon(), 100, true);
    // Half a tick later than kFront, so that no picture of the two cameras has the same time.
    recording.Run(kBack, noon() + kTick / 2, 100);
    recording.Run(kFront, noon() + 30 * kMinute, 20);
    recording.Run(kDoor, noon() + 40 * kMinute, 20);
    recording.Run(kYard, noon() + 40 * kMinute + 5 * kTick, 20);
}

void ServedRecorder::ShowClip() const {
    // One 4:2:0 frame of 64 x 48 needs 64 * 48 * 3 / 2 = 4608 bytes.
    WriteFile("clip.y4m",
              "YUV4MPEG2 W64 H48 F10:1 Ip C420\nFRAME\n" + std::string(64 * 48 * 3 / 2, 'x'));
    WriteFile("cameras", "1: " + root() + "/clip.y4m\n");
}

void ServedRecorder::LoseClip() const {
    // Camera 0 is the one that the file "cameras" calls 1.
    EXPECT_TRUE(eventually([&] { return !RecordedTimes(0, 0, now() + kHour).empty(); }));
    std::filesystem::remove(root() + "/clip.y4m");
}

void ServedRecorder::RecordLong(int camera, int pictures, utime tick, size_t length) {
    Recording().Run(camera, noon(), pictures, false, tick, length);
}

void ServedRecorder::KeepReceipt(utime time) {
    PosTransaction receipt;
    receipt.key = receipt.time = time;
    receipt.camera = receipt.terminal = 1;
    PosReceiptLine item;
    item.quantity = 1;
    ServerLog log;
    TransactionStore(log, u"C:\\POSDB").Add(receipt, item);
}

Peer ServedRecorder::LogIn(const std::u16string& user, int from) const {
    Peer console(port(), from);
    // AddUser gives kPassword to its users, so this suits them unless their edit changed it.
    EXPECT_EQ(console.LogIn(user, kPassword), 0u);
    return console;
}

Peer ServedRecorder::OpenMedia(const Peer& console, uint32_t kind, int from) const {
    Peer media(port(), from);
    EXPECT_EQ(media.OpenMedia(kind, console.passport), 0u);
    return media;
}

std::vector<utime> ServedRecorder::RecordedTimes(int camera, utime from, utime to) const {
    Peer console = LogIn(kOwner, kLocal);
    // The console has to be logged in first, since its passport opens the media connection below.
    console.Ask(304, range(kEveryCamera));
    Peer backup = OpenMedia(console, 3, kLocal);
    backup.AskMedia(0x10003, range(1 << camera, from, to));
    std::vector<utime> times;
    for (auto block = backup.NextStreamed(); block && !block->is_marker();
         block = backup.NextStreamed()) {
        times.push_back(block->time);
    }
    return times;
}

}  // namespace zntest
