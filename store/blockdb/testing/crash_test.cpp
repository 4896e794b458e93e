// Kills a recorder at random moments and looks whether every frame that it had committed is there.
//
// ./test does it a few times. ZN_CRASHES=300 bin/znbdb_test --gtest_filter='Crash.*' does it 300
// times. ZN_SEED repeats the run that had this seed.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

#include <atomic>
#include <random>
#include <thread>

#include "platform/testing/eventually.h"
#include "store/blockdb/testing/test_recorder.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zntest {
namespace {

constexpr int kCameras = 4;
constexpr int kDrives = 2;
constexpr utime kFrameTime = 100;

// What the recorder had committed when it died. Both programs map the file in which this lies.
struct Progress {
    struct Camera {
        std::atomic<int64_t> number;
        std::atomic<utime> time;
    };
    Camera cameras[kCameras];
    std::atomic<utime> clock;
    std::atomic<utime> overwritten;  // files up to this time may have been overwritten
};

Progress* map_progress(const std::string& path) {
    const int fd = open(path.c_str(), O_RDWR | O_CREAT, 0600);
    if (ftruncate(fd, sizeof(Progress)) != 0) return nullptr;
    void* memory = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED, fd, 0);
    close(fd);
    return static_cast<Progress*>(memory);
}

void record_until_killed(TestCamera& camera, Progress* progress, unsigned seed) {
    Progress::Camera& committed = progress->cameras[camera.channel];
    std::mt19937 random(seed);
    int64_t number = 0;
    for (;;) {
        // All cameras share one clock, which runs much faster than the real one.
        const utime time = kStart + progress->clock.fetch_add(kFrameTime);
        const uint32_t result = camera.Record(time, 100 + random() % 60000, random() % 10 == 0);
        if (result != kStoreOk && result != kStoreNewFile) _exit(static_cast<int>(result & 0xFF));
        int channel;
        utime first, last, noted = progress->overwritten;
        camera.engine->GetCoreState(&channel, &first, &last);
        while (noted < last && !progress->overwritten.compare_exchange_weak(noted, last)) continue;
        camera.writer->GetRecordNumber(&number);
        committed.number = number;
        committed.time = time;
        if (random() % 100 == 0) camera.writer->OpenNewFile();
        if (random() % 300 == 0) camera.engine->SaveSchema();
    }
}

const Part recorder("crash_recorder", [](Channel& parent) {
    Progress* progress = map_progress(part_arguments()[0]);
    const unsigned seed = static_cast<unsigned>(std::stoul(part_arguments()[1]));
    TestStore store(kDrives);
    if (uint32_t result = store.Open()) return static_cast<int>(result);
    parent.say("recording");
    std::vector<std::unique_ptr<TestCamera>> cameras;
    for (uint32_t i = 0; i < kCameras; i++) {
        cameras.push_back(std::make_unique<TestCamera>(store.engine, i));
    }
    std::vector<std::thread> threads;
    for (uint32_t i = 0; i < kCameras; i++) {
        threads.emplace_back([&, i] { record_until_killed(*cameras[i], progress, seed + i); });
    }
    for (std::thread& thread : threads) thread.join();
    return 0;
});

// Reads from the newest frame back to the oldest, and checks that none is missing or damaged.
// Collects their times. Among the frames that were to be overwritten some may be missing and others
// not, because one drive deletes faster than the other.
void check_frames(BDBEngine* engine, uint32_t channel, Progress& progress,
                  std::vector<utime>& times) {
    Progress::Camera& committed = progress.cameras[channel];
    if (committed.number == 0) return;
    BDBTableReader* reader;
    ASSERT_EQ(engine->OpenTableReader(u"_FRAME", channel, &reader), kStoreOk);
    ASSERT_EQ(reader->SeekTime(INT64_MAX, kReadBackward), kStoreOk);
    int64_t last = 0, number = 0;
    utime time = 0;
    reader->GetReadNumber(&last);
    // The frame that the recorder was writing when it died may be there, too.
    EXPECT_TRUE(last == committed.number || last == committed.number + 1)
        << last << " and not " << committed.number;
    // Notes that frame, too. Otherwise, if the next recorder died during its first frame, the next
    // check would find two frames that nobody has noted.
    committed.number = last;
    for (int64_t expected = last;; expected--) {
        reader->GetReadNumber(&number);
        reader->GetReadTime(&time);
        if (number < expected && time <= progress.overwritten) expected = number;
        ASSERT_EQ(number, expected);
        times.push_back(time);
        ASSERT_TRUE(is_frame_whole(*reader, channel)) << number;
        if (reader->ReadNext(0) != kStoreOk) break;
    }
    engine->CloseTableReader(reader);
}

// The timelines must hold all frames, and nothing that was deleted. Only the oldest frames may be
// missing there, when the recorder died while it overwrote them.
void check_timeline(const TestStore& store, uint32_t channel, const std::vector<utime>& times) {
    std::vector<tagEXTTLItem> all;
    for (int drive = 0; drive < kDrives; drive++) {
        std::vector<tagEXTTLItem> items;
        read_timeline(store.Path(drive), channel, &items);
        all.insert(all.end(), items.begin(), items.end());
    }
    ASSERT_FALSE(all.empty());
    const utime first = std::ranges::min(all, {}, &tagEXTTLItem::start).start;
    EXPECT_GE(first, times.back());
    for (const utime time : times) {
        if (time < first) break;
        ASSERT_TRUE(std::ranges::any_of(all, [&](const tagEXTTLItem& item) {
            return item.start <= time && time <= item.end;
        })) << time - kStart;
    }
}

TEST(Crash, LosesNothingThatWasCommitted) {
    const char* wanted = getenv("ZN_CRASHES");
    const int crashes = wanted ? atoi(wanted) : 6;
    const char* wanted_seed = getenv("ZN_SEED");
    const unsigned seed = wanted_seed ? atoi(wanted_seed) : std::random_device()();
    SCOPED_TRACE("ZN_SEED=" + std::to_string(seed));
    std::mt19937 random(seed);

    // The drives are so small that the oldest files are overwritten all the time, by turns on one
    // drive and on the other. First, each drive gets one frame, so that both begin with a
    // recording. For that frame, the drive is made large. The other drive counts as full, so the
    // frame doesn't go there.
    constexpr uint64_t kSmall = (1130 + 64 + 30) * kMiB, kLarge = 4000 * kMiB;
    TestDrives drives({kSmall, kSmall});
    TestStore store(kDrives);
    ASSERT_EQ(store.Create(), kStoreOk);
    store.Close();
    Progress* progress = map_progress(drives.folder() + "/progress");
    for (int drive = 0; drive < kDrives; drive++) {
        drives.Attach(static_cast<char16_t>(u'D' + drive), kLarge);
        ASSERT_EQ(store.Open(), kStoreOk);
        TestCamera(store.engine, 0).Record(kStart - 1000 + drive, 1000);
        store.Close();
        drives.Attach(static_cast<char16_t>(u'D' + drive), kSmall);
    }

    for (int crash = 0; crash < crashes; crash++) {
        Process recorder("crash_recorder",
                         {drives.folder() + "/progress", std::to_string(random())});
        // Some recorders are killed while they still repair what the previous one left, the others
        // after a random number of frames.
        constexpr int kMostFrames = 3000;
        if (random() % 4 == 0) {
            usleep(random() % 300'000);
        } else {
            ASSERT_EQ(recorder.hear(), "recording");
            const utime end = progress->clock + random() % kMostFrames * kFrameTime;
            EXPECT_TRUE(eventually([&] { return progress->clock >= end; }));
        }
        recorder.kill();

        // Half of the time the store is only read here, so that the next recorder finds it as the
        // crash left it.
        const bool mends = random() % 2;
        ASSERT_EQ(store.Open(mends ? kOpenRecording : kOpenCatalogue), kStoreOk);
        for (int drive = 0; mends && drive < kDrives; drive++) {
            // Waits for the drive's thread, which still looks for files that are gone.
            wait_for_drive(storage_at(store.engine, drive));
        }
        for (uint32_t i = 0; i < kCameras; i++) {
            SCOPED_TRACE("crash " + std::to_string(crash) + " camera " + std::to_string(i));
            // On a busy machine a camera may stand still until all of its frames are overwritten.
            constexpr utime kRest = 300 * kFrameTime;
            if (kStart + progress->clock - progress->cameras[i].time > kRest) continue;
            std::vector<utime> times;
            check_frames(store.engine, i, *progress, times);
            if (mends && !times.empty()) check_timeline(store, i, times);
        }
        store.Close();
        if (HasFailure()) break;
    }
    std::string recorded = "frames:";
    for (const Progress::Camera& camera : progress->cameras) {
        recorded += " " + std::to_string(camera.number);
    }
    RecordProperty("recorded", recorded);
    printf("%s\n", recorded.c_str());
    munmap(progress, sizeof(Progress));
}

}  // namespace
}  // namespace zntest
