// Tests with a drive that fails: system calls for files below its folder return errors, do half of
// what they should, or do not return.
#include <dirent.h>
#include <dlfcn.h>
#include <errno.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <stdarg.h>
#include <stdio.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <future>
#include <list>
#include <random>
#include <set>
#include <string_view>

#include "platform/disks/room/space.h"
#include "platform/files/entries.h"
#include "platform/files/paths.h"
#include "platform/testing/eventually.h"
#include "store/blockdb/core/storage.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/testing/test_recorder.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zntest {
namespace {

char faulty_folder[200];  // set before `there`
std::atomic<bool> there = false;
std::atomic<int> failing = 0;  // per mille
std::atomic<bool> hanging = false, flushing_hangs = false, listing_hangs = false, slow = false;
std::atomic<bool> read_only = false, is_listed = false;
std::atomic<ino_t> lost_file = 0;
std::atomic<int> lost_reads = 0;  // how many reads of that file still fail
std::atomic<bool> protects = false;

bool is_faulty(const char* path) {
    return there && std::string_view(path).starts_with(faulty_folder);
}

bool is_faulty(int fd) {
    if (!there || (!failing && !hanging && !flushing_hangs && !slow && !read_only)) return false;
    char path[4096], link[40];
    snprintf(link, sizeof(link), "/proc/self/fd/%d", fd);
    const ssize_t length = readlink(link, path, sizeof(path) - 1);
    if (length < 0) return false;
    path[length] = 0;
    return is_faulty(path);
}

bool is_lost(int fd) {
    struct stat info;
    return lost_reads > 0 && fstat(fd, &info) == 0 && info.st_ino == lost_file && lost_reads-- > 0;
}

// Whether this call to the drive fails.
bool fails() {
    hanging.wait(true);
    thread_local std::mt19937 random{std::random_device()()};
    if (static_cast<int>(random() % 1000) >= failing) return false;
    errno = random() % 4 ? EIO : ENOSPC;
    return true;
}

bool refuses() {
    if (read_only) errno = EROFS;
    return read_only;
}

template <class Function>
Function* next(Function*, const char* name) {
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

class FaultyDrive {
 public:
    // Takes the start of the native paths that fail: a drive's folder, a folder on it, or just one
    // file. There can be one such drive at a time.
    explicit FaultyDrive(const std::string& folder) {
        faulty_folder[folder.copy(faulty_folder, sizeof(faulty_folder) - 1)] = 0;
        there = true;
    }
    ~FaultyDrive() {
        Fail(0);
        LetGo();
        there = false;
    }

    // Makes `per_mille` of a thousand calls fail.
    void Fail(int per_mille) { failing = per_mille; }
    // From now on all calls wait until LetGo().
    void Hang() { hanging = true; }
    // Only flushing waits: the system still takes what is written into its memory.
    void HangFlushing() { flushing_hangs = true; }
    // Nothing can be written, as when the system has found an error on the disk.
    void RefuseWriting() { read_only = true; }
    void RefuseDeleting() { protects = true; }
    // `is_listed` tells when somebody waits for a folder's names.
    void HangListing() {
        is_listed = false;
        listing_hangs = true;
    }
    // Each flush takes a second.
    void Slow() { slow = true; }
    void LetGo() {
        for (std::atomic<bool>* const hangs :
             {&hanging, &flushing_hangs, &listing_hangs, &slow, &read_only, &protects}) {
            *hangs = false;
            hangs->notify_all();
        }
    }
};

}  // namespace
}  // namespace zntest

// These functions take the place of the system's own, and call them.
#define NEXT(name) static const auto real = zntest::next(&name, #name)
using zntest::fails;
using zntest::is_faulty;

extern "C" {

ssize_t pwrite(int fd, const void* data, size_t size, off_t place) {
    NEXT(pwrite);
    if (is_faulty(fd) && zntest::refuses()) return -1;
    if (!is_faulty(fd) || !fails()) return real(fd, data, size, place);
    return size > 1 && size % 2 ? real(fd, data, size / 2, place) : -1;
}
ssize_t pread(int fd, void* data, size_t size, off_t place) {
    NEXT(pread);
    if (zntest::is_lost(fd)) return errno = EIO, -1;
    return is_faulty(fd) && fails() ? -1 : real(fd, data, size, place);
}
ssize_t write(int fd, const void* data, size_t size) {
    NEXT(write);
    return is_faulty(fd) && fails() ? -1 : real(fd, data, size);
}
int fdatasync(int fd) {
    NEXT(fdatasync);
    if (is_faulty(fd)) zntest::flushing_hangs.wait(true);
    if (is_faulty(fd) && zntest::slow) usleep(1'000'000);
    return is_faulty(fd) && fails() ? -1 : real(fd);
}
int fsync(int fd) {
    NEXT(fsync);
    return is_faulty(fd) && fails() ? -1 : real(fd);
}
int fallocate(int fd, int mode, off_t place, off_t size) {
    NEXT(fallocate);
    return is_faulty(fd) && fails() ? -1 : real(fd, mode, place, size);
}
int ftruncate(int fd, off_t size) noexcept {
    NEXT(ftruncate);
    return is_faulty(fd) && fails() ? -1 : real(fd, size);
}
int unlink(const char* path) noexcept {
    NEXT(unlink);
    if (is_faulty(path) && zntest::refuses()) return -1;
    if (is_faulty(path) && zntest::protects) return errno = EPERM, -1;
    return is_faulty(path) && fails() ? -1 : real(path);
}
int rename(const char* from, const char* to) noexcept {
    NEXT(rename);
    return is_faulty(to) && fails() ? -1 : real(from, to);
}
DIR* opendir(const char* path) {
    NEXT(opendir);
    if (is_faulty(path) && zntest::listing_hangs) {
        zntest::is_listed = true;
        zntest::listing_hangs.wait(true);
    }
    return is_faulty(path) && fails() ? nullptr : real(path);
}
int statvfs(const char* path, struct statvfs* disk) noexcept {
    NEXT(statvfs);
    if (is_faulty(path)) zntest::hanging.wait(true);
    return real(path, disk);
}
int open(const char* path, int flags, ...) {
    NEXT(open);
    va_list more;
    va_start(more, flags);
    const mode_t mode = flags & O_CREAT ? va_arg(more, mode_t) : 0;
    va_end(more);
    if (flags & (O_WRONLY | O_RDWR) && is_faulty(path) && zntest::refuses()) return -1;
    return is_faulty(path) && fails() ? -1 : real(path, flags, mode);
}

}  // extern "C"

namespace zntest {
namespace {

std::set<utime> play(BDBEngine* engine, uint32_t channel, const char16_t* table = u"_FRAME") {
    std::set<utime> times;
    BDBTableReader* reader;
    engine->OpenTableReader(table, channel, &reader);
    for (uint32_t found = reader->SeekTime(1, kReadForward); found == kStoreOk;) {
        utime time = 0;
        reader->GetReadTime(&time);
        EXPECT_TRUE(is_frame_whole(*reader, channel)) << time - kStart;
        EXPECT_TRUE(times.insert(time).second) << time - kStart;
        found = reader->ReadNext(1);
    }
    engine->CloseTableReader(reader);
    return times;
}

void try_drives(BDBEngine* engine) {
    for (int i = 0; i < engine->GetStorageCount(); i++) {
        BDBStorage* storage = &storage_at(engine, i);
        const auto tried = std::make_shared<std::promise<void>>();
        storage->PostJob([=] {
            if (storage->has_failed()) storage->TryDrive();
            tried->set_value();
        });
        // Waits without calling `storage`, which may be deleted meanwhile.
        tried->get_future().wait();
    }
}

// Runs four recorders, one after the other, on a drive that fails now and then, also while they
// start and stop. Checks that every committed frame is there in the end. Returns the number of
// frames that were refused.
int record_on_failing_drive(int drive_count, unsigned seed) {
    SCOPED_TRACE(std::to_string(drive_count) + " drives, ZN_SEED=" + std::to_string(seed));
    TestDrives drives(std::vector<uint64_t>(drive_count, 4000 * kMiB));
    TestStore store(drive_count);
    EXPECT_EQ(store.Create(), kStoreOk);
    store.Close();
    FaultyDrive faulty(drives.folder() + "/D/");
    std::mt19937 random(seed);
    std::set<utime> committed[2];
    utime time = kStart;
    int refused = 0;
    for (int recorder = 0; recorder < 4; recorder++) {
        faulty.Fail(random() % 2 ? 10 : 0);
        EXPECT_EQ(store.Open(), kStoreOk);
        TestCamera cameras[] = {{store.engine, 0}, {store.engine, 1}};
        for (int i = 0; i < 500; i++, time += 100) {
            faulty.Fail(i % 100 < 50 ? 1 << random() % 10 : 0);
            if (i % 100 == 60) try_drives(store.engine);
            for (TestCamera& camera : cameras) {
                const uint32_t result = camera.Record(time, 100 + random() % 20000);
                const bool taken = result == kStoreOk || result == kStoreNewFile;
                if (taken) committed[camera.channel].insert(time);
                refused += !taken;
            }
            if (random() % 50 == 0) cameras[random() % 2].writer->OpenNewFile();
            if (random() % 100 == 0) store.engine->SaveSchema();
        }
        faulty.Fail(random() % 2 ? 30 : 0);
        for (TestCamera& camera : cameras) camera.Stop();
        store.Close();
    }
    faulty.Fail(0);
    EXPECT_EQ(store.Open(), kStoreOk);
    // The drives' own threads now find files that could not be checked while the drive failed.
    for (int i = 0; i < drive_count; i++) wait_for_drive(storage_at(store.engine, i));
    for (uint32_t channel = 0; channel < 2; channel++) {
        const std::set<utime> found = play(store.engine, channel);
        std::string lost;
        for (const utime frame : committed[channel]) {
            if (!found.contains(frame)) lost += " " + std::to_string((frame - kStart) / 100);
        }
        EXPECT_EQ(lost, "") << "camera " << channel;
    }
    return refused;
}

// ZN_FAULTS=100 runs 100 rounds instead of one. ZN_SEED repeats the run that had this seed.
TEST(FaultyDrive, LosesNothingThatWasCommitted) {
    const char* wanted = getenv("ZN_FAULTS");
    const char* seed = getenv("ZN_SEED");
    const unsigned first = seed ? atoi(seed) : std::random_device()();
    for (int round = 0; round < (wanted ? atoi(wanted) : 1) && !HasFailure(); round++) {
        record_on_failing_drive(1, first + round);
        EXPECT_EQ(record_on_failing_drive(2, first + round), 0);
    }
}

// A camera that is recorded on one drive must not wait for another drive that hangs, not even when
// the keep period demands that recordings on the hanging drive are deleted.
TEST(FaultyDrive, ThatHangsHoldsUpNoCameraOnAnother) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    // The second camera is switched off, and keeps its empty file on the drive that will hang.
    TestCamera camera(store.engine, 0), off(store.engine, 1);
    for (int i = 0; i < 100; i++) camera.Record(kStart + i * kSecond, 100);
    drives.Attach(u'D', 100 * kMiB);
    storage_at(store.engine, 0).RefreshSpace();
    store.engine->SetRetention(1, kMinute, 0, 0);
    camera.Record(kStart + 100 * kSecond, 100);
    ASSERT_EQ(camera.writer->GetFilePath()[0], u'E');

    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.Hang();
    std::future<void> recording = std::async([&] {
        for (int i = 101; i < 500; i++) {
            const utime time = kStart + i * kSecond;
            EXPECT_EQ(camera.Record(time, 100), kStoreOk);
            if (i % 60 == 0) camera.writer->GetRetentionCut(0, time);
        }
        EXPECT_EQ(off.Record(kStart + 500 * kSecond, 100), kStoreOk) << "now it is switched on";
    });
    EXPECT_EQ(recording.wait_for(std::chrono::seconds(60)), std::future_status::ready);
    faulty.LetGo();
    recording.wait();
}

// The drive that hangs has the oldest recordings, and both drives are full.
TEST(FaultyDrive, ThatHangsIsNotOverwritten) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    int second = 0;
    const auto record = [&] {
        return camera.Record(kStart + ++second * kSecond, 100'000) & ~kStoreNewFile;
    };
    for (const char16_t drive : {u'D', u'E'}) {
        for (int i = 0; i < 100; i++) {
            if (i % 10 == 0) camera.writer->OpenNewFile();
            EXPECT_EQ(record(), kStoreOk);
        }
        ASSERT_EQ(camera.writer->GetFilePath()[0], drive);
        BDBStorage& storage = storage_at(store.engine, 0);
        wait_for_drive(storage);
        const uint64_t used = 4000 * kMiB - platform::drive_space(drive)->free;
        drives.Attach(drive, used + kSpaceLowMark);
        storage.RefreshSpace();  // as it does each second
        EXPECT_FALSE(storage.HasRoom());
    }
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.Hang();
    // Waits, because a fast disk would be full before the other one is known to hang.
    EXPECT_TRUE(eventually([&] { return !storage_at(store.engine, 1).Answers(); }));
    std::future<void> recording = std::async([&] {
        const utime oldest = storage_at(store.engine, 0).OldestTime();
        while (storage_at(store.engine, 0).OldestTime() == oldest) EXPECT_EQ(record(), kStoreOk);
    });
    EXPECT_EQ(recording.wait_for(std::chrono::seconds(60)), std::future_status::ready);
    EXPECT_EQ(camera.writer->GetFilePath()[0], u'E');
    faulty.LetGo();
    recording.wait();
}

TEST(FaultyDrive, ThatHangsDoesNotKeepOthersFromBeginning) {
    for (const auto hang : {&FaultyDrive::HangFlushing, &FaultyDrive::Hang}) {
        TestDrives drives({4000 * kMiB, 4000 * kMiB});
        TestStore store(2);
        ASSERT_EQ(store.Create(), kStoreOk);
        TestCamera(store.engine, 0).Record(kStart, 100);
        store.Close();
        FaultyDrive faulty(drives.folder() + "/D/");
        (faulty.*hang)();
        std::future<void> recording = std::async([&] {
            ASSERT_EQ(store.Open(), kStoreOk);
            EXPECT_EQ(TestCamera(store.engine, 0).Record(kStart + kSecond, 100), kStoreOk);
            EXPECT_EQ(store.engine->GetCurStoragePath(), store.Path(1));
        });
        EXPECT_EQ(recording.wait_for(std::chrono::seconds(60)), std::future_status::ready);
        faulty.LetGo();
        recording.wait();
        EXPECT_TRUE(eventually([&] { return play(store.engine, 0).size() == 2; }))
            << "it is there as soon as it answers";
    }
}

TEST(FaultyDrive, ThatIsOnlyBusyIsWaitedForWhereThereIsNoOther) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    store.Close();
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.HangFlushing();
    std::future<uint32_t> opening = std::async([&] { return store.Open(); });
    // A program that lists the drives meanwhile does not wait, and starts no new thread each time.
    EXPECT_FALSE(platform::drive_answers(u'D', false));
    const size_t threads = platform::names_in("/proc/self/task").size();
    EXPECT_FALSE(platform::drive_answers(u'D', false));
    EXPECT_EQ(platform::names_in("/proc/self/task").size(), threads);
    EXPECT_TRUE(platform::any_drive_hangs());
    EXPECT_TRUE(platform::find_drive(u'D'));
    faulty.LetGo();
    EXPECT_EQ(opening.get(), kStoreOk);
}

// Many files end at the same time, and each of them has to be flushed.
TEST(FaultyDrive, ThatIsSlowIsCutAndGivenUpWithoutAnError) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    std::list<TestCamera> cameras;
    for (uint32_t channel = 0; channel < 8; channel++) cameras.emplace_back(store.engine, channel);
    const auto record = [&](int second) {
        for (TestCamera& camera : cameras) camera.Record(kStart + second * kSecond, 100);
    };
    FaultyDrive faulty(drives.folder() + "/D/");
    const auto slowly = [&](auto task) {
        faulty.Slow();
        const uint32_t result = task();
        faulty.LetGo();
        return result;
    };
    for (int second = 1; second <= 3; second++) record(second);
    // Stands for the keep period, which deletes months of recordings meanwhile.
    storage_at(store.engine, 0).PostSteps([] { return usleep(1000) != 0; });
    const utime time = kStart + kSecond;
    EXPECT_EQ(slowly([&] { return store.engine->CutTimelinesAfter(&time); }), kStoreOk);
    for (uint32_t channel = 0; channel < 8; channel++) {
        EXPECT_EQ(play(store.engine, channel), std::set{time}) << channel;
    }
    record(4);
    auto slow = std::make_unique<tagBDBCreate>();
    slow->count = 1;
    set_path(slow->storages[0], store.Path(0), 0);
    EXPECT_EQ(slowly([&] { return RemoveBDBEngine(slow.get(), store.engine); }), kStoreOk);
}

// The clock is set back while the drive hangs. Nothing is recorded on this drive until its
// recordings after the new time are deleted.
TEST(FaultyDrive, ThatHangsIsCutWhenItIsBack) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    const utime time = kStart + kSecond;
    {
        TestCamera camera(store.engine, 0);
        for (int second = 1; second <= 3; second++) camera.Record(kStart + second * kSecond, 100);
        FaultyDrive failing(drives.folder() + "/D/");
        failing.Fail(1000);
        camera.Record(kStart + 4 * kSecond, 100);  // from now on to the other drive
    }
    try_drives(store.engine);
    ASSERT_EQ(play(store.engine, 0).size(), 4);
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.Hang();
    EXPECT_EQ(store.engine->CutTimelinesAfter(&time), kStoreOk);
    {
        TestCamera camera(store.engine, 0);
        EXPECT_EQ(camera.Record(time + 1, 100) & ~kStoreNewFile, kStoreOk);
    }
    faulty.LetGo();
    EXPECT_TRUE(eventually([&] { return play(store.engine, 0) == std::set{time, time + 1}; }));
}

// The camera has recorded nothing since the drive went away, so its file there stays open until
// CutTimelinesAfter() closes it.
TEST(FaultyDrive, ThatIsLateWhenItIsBackIsCutLikeOthers) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    for (int second = 0; second < 3; second++) camera.Record(kStart + second * kSecond, 100);
    platform::detach_drive(u'D');
    storage_at(store.engine, 0).RefreshSpace();
    try_drives(store.engine);
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.HangFlushing();
    drives.Attach(u'D', 4000 * kMiB);
    const std::string trial = drives.folder() + "/D/ZNB/drive.try";
    ASSERT_TRUE(eventually([&] { return std::filesystem::exists(trial); }));
    const utime time = kStart + kSecond;
    EXPECT_EQ(store.engine->CutTimelinesAfter(&time), kStoreOk);
    faulty.LetGo();
    try_drives(store.engine);
    EXPECT_EQ(play(store.engine, 0), (std::set{kStart, time}));
}

TEST(FaultyDrive, ThatCannotBeWrittenIsCutAsSoonAsItCan) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    {
        TestCamera camera(store.engine, 0);
        for (int second = 1; second <= 4; second++) {
            camera.Record(kStart + second * kSecond, 100);
            if (second % 2) camera.writer->OpenNewFile();
        }
    }
    wait_for_drive(storage_at(store.engine, 0));
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.Fail(1000);
    const utime time = kStart + 2 * kSecond;
    store.engine->CutTimelinesAfter(&time);
    faulty.Fail(0);
    EXPECT_TRUE(eventually([&] {
        store.engine->SaveSchema();
        return store.engine->GetStorageState(store.Path(0)) == StorageState::kWorks;
    }));
    EXPECT_EQ(play(store.engine, 0), (std::set{time - kSecond, time}));
}

TEST(FaultyDrive, ThatCanOnlyBeReadIsPlayedUpToTheTimeToWhichTheClockWasSetBack) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    camera.Record(kStart, 100);
    camera.Record(kStart + 2 * kSecond, 100);
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.RefuseWriting();
    camera.Record(kStart + 3 * kSecond, 100);
    const utime time = kStart + kSecond;
    EXPECT_EQ(store.engine->CutTimelinesAfter(&time), kStoreOk);
    camera.Record(time + 1, 100);
    try_drives(store.engine);
    EXPECT_EQ(play(store.engine, 0), (std::set{kStart, time + 1}));
    faulty.LetGo();
    try_drives(store.engine);
    EXPECT_EQ(play(store.engine, 0), (std::set{kStart, time + 1}));
}

// After an error, a disk can only be read. If it seemed to be empty then, its owner would take his
// recordings for lost.
TEST(FaultyDrive, ThatCanOnlyBeReadIsAsFullAsBefore) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    EXPECT_EQ(TestCamera(store.engine, 0).Record(kStart, 5 * kMiB), kStoreOk);
    store.Close();
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.RefuseWriting();
    // A recorder that has just started doesn't know yet how much lies there.
    platform::tell_length(drives.folder() + "/D/ZNB", 0);
    EXPECT_EQ(store.Open(), kStoreOk);
    EXPECT_LT(platform::drive_space(u'D')->free, 3996 * kMiB);
}

TEST(FaultyDrive, ThatCannotDeleteOneFileIsRecordedToAfterTheClockWasSetBack) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    camera.Record(kStart, 100);
    camera.writer->OpenNewFile();
    camera.Record(kStart + 2 * kSecond, 100);
    const std::string file = platform::find_path(camera.writer->GetFilePath());
    camera.writer->CloseFile();
    wait_for_drive(storage_at(store.engine, 0));
    FaultyDrive faulty(file);
    faulty.RefuseWriting();
    const utime time = kStart + kSecond;
    EXPECT_EQ(store.engine->CutTimelinesAfter(&time), kStoreOk);
    EXPECT_EQ(camera.Record(time + 1, 100), kStoreNewFile);
    EXPECT_EQ(play(store.engine, 0), (std::set{kStart, time + 1, kStart + 2 * kSecond}));
}

// One camera's folder may be damaged, or belong to another user.
TEST(FaultyDrive, ThatTakesNoFileOfOneCameraRecordsTheOthers) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera closed(store.engine, 0), other(store.engine, 1);
    closed.writer->CloseFile();
    const auto state = [&] { return store.engine->GetStorageState(store.Path(0)); };
    utime time = kStart;
    {
        FaultyDrive faulty(drives.folder() + "/D/ZNB/01");
        faulty.RefuseWriting();
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(2500);
        for (; std::chrono::steady_clock::now() < end; time += kSecond) {
            EXPECT_EQ(closed.Record(time, 100), kStoreCannotOpen);
            EXPECT_EQ(other.Record(time, 100) & ~kStoreNewFile, kStoreOk);
            other.writer->OpenNewFile();
            usleep(50'000);
        }
    }
    EXPECT_EQ(closed.Record(time, 100), kStoreNewFile);
    closed.writer->CloseFile();
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.RefuseWriting();
    closed.Record(time, 100);
    EXPECT_TRUE(eventually([&] { return state() == StorageState::kFails; }));
}

// The camera whose files the drive refuses is recorded on another drive. The other cameras go on as
// before.
TEST(FaultyDrive, ThatTakesNoFileOfOneCameraKeepsTheOthers) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera closed(store.engine, 0), other(store.engine, 1);
    utime time = kStart;
    const auto record = [&](TestCamera& camera) {
        EXPECT_EQ(camera.Record(time += kSecond, 100) & ~kStoreNewFile, kStoreOk);
        return std::u16string(camera.writer->GetFilePath());
    };
    record(closed);
    const std::u16string file = record(other);
    ASSERT_EQ(file[0], u'D');
    closed.writer->CloseFile();
    wait_for_drive(storage_at(store.engine, 0));
    FaultyDrive faulty(drives.folder() + "/D/ZNB/01");
    faulty.RefuseWriting();
    for (int i = 0; i < 3; i++) {
        closed.writer->OpenNewFile();
        const std::u16string elsewhere = record(closed);
        EXPECT_EQ(elsewhere[0], u'E');
        usleep(20'000);  // after this time, the drives are sorted again
        EXPECT_EQ(record(closed), elsewhere);
        EXPECT_EQ(record(other), file);
    }
    // Other programs have filled the other drive.
    drives.Attach(u'E', 100 * kMiB);
    storage_at(store.engine, 1).RefreshSpace();
    closed.writer->OpenNewFile();
    EXPECT_EQ(closed.Record(time, 100), kStoreCannotOpen);
    EXPECT_EQ(record(other), file);
    EXPECT_EQ(store.engine->GetStorageState(store.Path(0)), StorageState::kWorks);
    // Now the other drive takes no file of that camera, either.
    drives.Attach(u'E', 4000 * kMiB);
    storage_at(store.engine, 1).RefreshSpace();
    const std::string folder = drives.folder() + "/E/ZNB/01";
    std::filesystem::rename(folder, folder + "away");
    std::ofstream(folder).put(0);
    EXPECT_EQ(closed.Record(time, 100), kStoreCannotOpen);
    EXPECT_EQ(record(other), file);
    EXPECT_EQ(store.engine->GetStorageState(store.Path(0)), StorageState::kWorks);
    std::filesystem::remove(folder);
    std::filesystem::rename(folder + "away", folder);
    EXPECT_TRUE(eventually([&] { return closed.Record(time, 100) == kStoreNewFile; }));
    closed.Stop();
    EXPECT_EQ(play(store.engine, 0).size(), 8u);
}

// The folder of one camera cannot be opened at the start. Its owner reads the log, and mends that
// while the recorder runs.
TEST(FaultyDrive, ThatHidesOneCameraAtTheStartHasAllOfItsTimelineLater) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera(store.engine, 0).Record(kStart, 100);
    store.Close();
    const std::string folder = drives.folder() + "/D/ZNB/01";
    std::filesystem::rename(folder, folder + "away");
    std::ofstream(folder).put(0);
    ASSERT_EQ(store.Open(), kStoreOk);
    TestCamera camera(store.engine, 0);
    EXPECT_EQ(camera.Record(kStart + kHour, 100), kStoreCannotOpen);
    wait_for_drive(storage_at(store.engine, 0));

    std::filesystem::remove(folder);
    std::filesystem::rename(folder + "away", folder);
    EXPECT_TRUE(eventually([&] { return camera.Record(kStart + kHour, 100) == kStoreNewFile; }));
    wait_for_drive(storage_at(store.engine, 0));
    camera.Stop();
    std::vector<tagEXTTLItem> spans;
    read_timeline(store.Path(0), 0, &spans);
    ASSERT_EQ(spans.size(), 2u);
    EXPECT_EQ(spans.front().start, kStart);
    EXPECT_EQ(spans.back().start, kStart + kHour);
}

// With `lost_reads` of INT_MAX, the sector is lost. With 1, only one read fails. With 0, the list
// can be read but not written, as when it belongs to another user.
TEST(FaultyDrive, ThatHasLostASectorOfAListRecordsAndPlaysAll) {
    const struct {
        const char* file;
        int lost_reads;
        const char* lost_before = "";
    } cases[] = {{"dbschema.dat", INT_MAX}, {"dbschema.dat", INT_MAX, "dbschema.bak"},
                 {"dbschema.dat", 0},       {"01/TimeInfo.tlx", INT_MAX},
                 {"01/TimeInfo.tlx", 1},    {"01/01000002.tix", INT_MAX}};
    for (const auto& [file, reads, lost_before] : cases) {
        SCOPED_TRACE(file);
        TestDrives drives({4000 * kMiB});
        TestStore store(1);
        ASSERT_EQ(store.Create(), kStoreOk);
        int second = 0;
        const auto record = [&](int count) {
            TestCamera camera(store.engine, 0);
            for (; count > 0; count--) {
                EXPECT_EQ(camera.Record(kStart + ++second * kSecond, 100) & ~kStoreNewFile, 0u);
                camera.writer->OpenNewFile();
            }
        };
        record(4);
        store.Close();
        std::ignore = remove((drives.folder() + "/D/ZNB/" + lost_before).c_str());
        // The file stays open, so that no other file gets its inode number.
        const std::string path = drives.folder() + "/D/ZNB/" + file;
        const std::ifstream lost(path);
        struct stat info;
        ASSERT_EQ(stat(path.c_str(), &info), 0);
        FaultyDrive faulty(path);
        lost_file = info.st_ino;
        lost_reads = reads;
        if (reads == 0) faulty.RefuseWriting();
        ASSERT_EQ(store.Open(), kStoreOk);
        EXPECT_EQ(store.engine->GetStorageState(store.Path(0)), StorageState::kWorks);
        record(2);
        wait_for_drive(storage_at(store.engine, 0));
        EXPECT_EQ(play(store.engine, 0).size(), 6u);
        std::vector<tagEXTTLItem> spans;
        EXPECT_EQ(read_timeline(store.Path(0), 0, &spans), TimelineState::kRead);
        EXPECT_EQ(spans.empty() ? 0 : spans.front().start, kStart + kSecond);
        EXPECT_EQ(spans.empty() ? 0 : spans.back().end, kStart + 6 * kSecond);
        EXPECT_EQ(std::filesystem::exists(drives.folder() + "/D/ZNB/01/TimeInfo.bad"),
                  file == std::string_view("01/TimeInfo.tlx") && reads > 1);
        lost_reads = 0;
    }
}

// The drive refuses to delete the oldest file of the camera that is recording, or all files of a
// camera that has stopped.
TEST(FaultyDrive, ThatDoesNotDeleteWhatIsOldestOverwritesTheNext) {
    const std::pair<const char*, uint32_t> cases[] = {{"/D/ZNB/01/01000001.tbl", 0},
                                                      {"/D/ZNB/01", 1}};
    for (const auto& [kept, recorded] : cases) {
        SCOPED_TRACE(kept);
        constexpr int kFrame = 1 << 20, kPossible = 40;
        TestDrives drives({kSpaceLowMark + kPossible * uint64_t{kFrame}});
        TestStore store(1);
        ASSERT_EQ(store.Create(), kStoreOk);
        int second = 0;
        const auto record = [&](TestCamera& camera, int count) {
            for (; count > 0; count--) {
                const utime time = kStart + ++second * kSecond;
                ASSERT_EQ(camera.Record(time, kFrame) & ~kStoreNewFile, kStoreOk) << second;
                if (second % 4 == 0) camera.writer->OpenNewFile();
                wait_for_drive(storage_at(store.engine, 0));
            }
        };
        {
            TestCamera camera(store.engine, 0);
            record(camera, 8);
        }
        wait_for_drive(storage_at(store.engine, 0));
        FaultyDrive faulty(drives.folder() + kept);
        faulty.RefuseWriting();
        TestCamera camera(store.engine, recorded);
        record(camera, 3 * kPossible);
        EXPECT_GE(platform::drive_space(u'D')->free, kSpaceLowMark - 8 * kFrame);
        EXPECT_GT(play(store.engine, recorded).size(), kPossible / 2u);
    }
}

// Somebody has protected the files. Overwriting tries in vain to delete them, and must not take all
// of them off the list.
TEST(FaultyDrive, ThatDeletesNothingStillShowsItsRecordings) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    for (int second = 1; second <= 40; second++) {
        camera.Record(kStart + second * kSecond, 1 << 20);
        camera.writer->OpenNewFile();
    }
    wait_for_drive(storage_at(store.engine, 0));
    drives.Attach(u'D', 4000 * kMiB - platform::drive_space(u'D')->free + kSpaceLowMark);
    storage_at(store.engine, 0).RefreshSpace();
    FaultyDrive faulty(drives.folder() + "/D/ZNB/01/010000");
    faulty.RefuseDeleting();
    const size_t before = play(store.engine, 0).size();
    for (int i = 0; i < 100; i++) {
        camera.writer->RunOverwrite();
        wait_for_drive(storage_at(store.engine, 0));
    }
    EXPECT_GE(play(store.engine, 0).size() + 10, before);
}

// Somebody may have filled the disk on another PC.
TEST(FaultyDrive, ThatIsFullToTheLastByteWhenItIsBackMakesRoom) {
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    for (int second = 1; second <= 100; second++) {
        camera.Record(kStart + second * kSecond, 1 << 20);
        if (second % 10 == 0) camera.writer->OpenNewFile();
    }
    wait_for_drive(storage_at(store.engine, 0));
    const uint64_t used = 4000 * kMiB - platform::drive_space(u'D')->free;
    platform::detach_drive(u'D');
    storage_at(store.engine, 0).RefreshSpace();
    drives.Attach(u'D', used);
    try_drives(store.engine);
    ASSERT_EQ(store.engine->GetStorageState(store.Path(0)), StorageState::kWorks);
}

// One drive has lost its lists, so all its folders are searched. Another one has failed.
TEST(FaultyDrive, ThatHangsWhileItIsOpenedHoldsUpNoChangeOfTheClock) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB, 4000 * kMiB});
    TestStore store(3);
    ASSERT_EQ(store.Create(), kStoreOk);
    for (const char16_t drive : {u'E', u'F'}) platform::detach_drive(drive);
    for (int i = 0; i < 3; i++) storage_at(store.engine, i).RefreshSpace();
    const std::string camera = drives.folder() + "/F/ZNB/01";
    std::filesystem::remove_all(drives.folder() + "/F/ZNB");
    std::filesystem::create_directories(camera);
    FaultyDrive faulty(camera);
    faulty.HangListing();
    drives.Attach(u'F', 4000 * kMiB);
    ASSERT_TRUE(eventually([] { return is_listed.load(); }));
    std::future<uint32_t> cut =
        std::async([&] { return store.engine->CutTimelinesAfter(&kStart); });
    EXPECT_EQ(cut.wait_for(std::chrono::seconds(30)), std::future_status::ready);
    faulty.LetGo();
}

// Looking for a name that is not there reads the whole folder.
TEST(FaultyDrive, ThatHangsHoldsUpNobodyWhoLooksForAFileElsewhere) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    const auto before = std::filesystem::file_time_type::clock::now() - std::chrono::minutes(1);
    for (const char* drive : {"/D", "/E"}) {
        std::filesystem::last_write_time(drives.folder() + drive, before);
    }
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.HangListing();
    const auto hanging = std::async([] { platform::find_path(u"D:\\none"); });
    ASSERT_TRUE(eventually([] { return is_listed.load(); }));
    const auto other = std::async([] { platform::find_path(u"E:\\none"); });
    EXPECT_EQ(other.wait_for(std::chrono::seconds(30)), std::future_status::ready);
    faulty.LetGo();
}

TEST(FaultyDrive, ThatHangsCanBeGivenUpWhileRecordingGoesOn) {
    TestDrives drives({4000 * kMiB, 4000 * kMiB});
    TestStore store(2);
    ASSERT_EQ(store.Create(), kStoreOk);
    TestCamera camera(store.engine, 0);
    camera.Record(kStart, 100);
    auto hanging = std::make_unique<tagBDBCreate>();
    hanging->count = 1;
    set_path(hanging->storages[0], store.Path(1), 0);
    FaultyDrive faulty(drives.folder() + "/E/");
    faulty.HangFlushing();
    storage_at(store.engine, 1).PostJob([&] { takes_files(store.Path(1)); });
    std::future<uint32_t> removal =
        std::async([&] { return RemoveBDBEngine(hanging.get(), store.engine); });
    int second = 0;
    do {
        EXPECT_EQ(camera.Record(kStart + ++second * kSecond, 100) & ~kStoreNewFile, kStoreOk);
    } while (removal.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready &&
             second < 6000);
    EXPECT_EQ(removal.get(), kStoreCannotOpen);
    EXPECT_EQ(store.engine->GetStorageCount(), 1);
    faulty.LetGo();
}

// Each event ends a file, which stays open until it is on the disk.
TEST(FaultyDrive, ThatHangsKeepsFewFilesOpenHoweverManyEventsThereAre) {
    const auto open_files = [] {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    TestDrives drives({4000 * kMiB});
    TestStore store(1);
    ASSERT_EQ(store.Create(), kStoreOk);
    const auto before = open_files();
    FaultyDrive faulty(drives.folder() + "/D/");
    faulty.HangFlushing();
    constexpr int kEvents = 1000;
    {
        TestCamera camera(store.engine, 0, u"_EVENT");
        for (int i = 0; i < kEvents; i++) {
            EXPECT_EQ(camera.Record(kStart + i * kSecond, 100), kStoreOk);
            camera.writer->OpenNewFile();
        }
    }
    EXPECT_LT(open_files() - before, 500);
    faulty.LetGo();
    wait_for_drive(storage_at(store.engine, 0));
    store.Close();
    EXPECT_LE(open_files(), before);
    ASSERT_EQ(store.Open(), kStoreOk);
    EXPECT_EQ(play(store.engine, 0, u"_EVENT").size(), kEvents);
}

}  // namespace
}  // namespace zntest
