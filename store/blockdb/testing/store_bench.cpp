// Measures how fast the store records compared with a program that only writes, how fast it finds a
// given second, and how much the files of some months in a folder slow it down.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <random>
#include <thread>

#include "common/time/clocks.h"
#include "store/blockdb/testing/test_recorder.h"

namespace zntest {
namespace {

constexpr uint32_t kFrame = 16 * 1024;
constexpr int kCameras = 16;
constexpr int kFramesEach = 16000;  // 4 GB together
// The cast comes first so that the whole product is computed in 64 bits. It is 4,194,304,000
// bytes, or 4000 MiB, already more than a signed 32-bit integer holds.
constexpr int64_t kBytes = int64_t{kFrame} * kCameras * kFramesEach;

double seconds_since(int64_t start_us) {
    return static_cast<double>(hqtime_now_us() - start_us) / 1e6;
}

// Sets the pace to compare with: one thread appends the same frame until kBytes are written.
// Creating and deleting the file stay outside the measured time.
double plain_writer(const std::string& path) {
    const std::vector<uint8_t> frame = make_frame(0, kStart, kFrame);
    const int fd = open(path.c_str(), O_RDWR | O_CREAT | O_TRUNC, 0600);
    const int64_t start = hqtime_now_us();
    int64_t flushed = start;
    for (int64_t written = 0; written < kBytes; written += kFrame) {
        benchmark::DoNotOptimize(write(fd, frame.data(), frame.size()));
        // Flushing about once a second makes the disk keep up, or the page cache would take much
        // of the data. The second counts from the end of the last flush.
        if (hqtime_now_us() - flushed < 1'000'000) continue;
        fdatasync(fd);
        flushed = hqtime_now_us();
    }
    // What was written since the last flush must reach the disk before the clock is read.
    fdatasync(fd);
    const double seconds = seconds_since(start);
    close(fd);
    unlink(path.c_str());
    return seconds;
}

// Writes the same kBytes through the store, with one thread for each camera. Creating the store is
// not measured, but starting the threads and closing the store are.
double sixteen_cameras() {
    TestDrives drives({8000 * kMiB});
    TestStore store(drives.count());
    store.Create();
    const int64_t start = hqtime_now_us();
    std::vector<std::thread> threads;
    for (int i = 0; i < kCameras; i++) {
        threads.emplace_back([&, i] {
            // The camera lives inside its thread, so it is gone before join returns and the store
            // closes.
            TestCamera camera(store.engine, i);
            const std::vector<uint8_t> frame = make_frame(i, kStart, kFrame);
            for (int n = 0; n < kFramesEach; n++)
                camera.Record(kStart + n * 33, frame, n % 30 == 0);
        });
    }
    for (std::thread& thread : threads) thread.join();
    store.Close();  // flushes
    return seconds_since(start);
}

// The plain writer and the store run in turns, because other programs may use the disk, too.
void record_beside_plain_writer(benchmark::State& state) {
    TempFolder folder;
    std::vector<double> ratios;
    double plain = 0, store = 0;
    for (auto _ : state) {
        const double plain_seconds = plain_writer(folder.path() + "/plain");
        const double store_seconds = sixteen_cameras();
        plain += plain_seconds;
        store += store_seconds;
        // Both wrote the same number of bytes, so this is the store's speed as a share of the
        // plain writer's: 20 s against 25 s gives 0.8.
        ratios.push_back(plain_seconds / store_seconds);
    }
    // With three turns, index 1 is the median, which a single disturbed turn hardly moves.
    std::ranges::sort(ratios);
    const double megabytes = static_cast<double>(kBytes * state.iterations()) / kMiB;
    state.counters["plain_MB/s"] = megabytes / plain;
    state.counters["store_MB/s"] = megabytes / store;
    state.counters["median_ratio"] = ratios[ratios.size() / 2];
}
BENCHMARK(record_beside_plain_writer)->Iterations(3)->Unit(benchmark::kSecond);

// Two million small frames, in as many files as frames of the usual size would need.
class FullStore {
 public:
    static constexpr int kFrames = 125'000;  // of each camera
    static constexpr utime kStep = 33;

    FullStore() : drives_({8000 * kMiB}), store(1) {
        store.Create();
        for (int i = 0; i < kCameras; i++) {
            TestCamera camera(store.engine, i);
            const std::vector<uint8_t> frame = make_frame(i, kStart, 400);
            for (int n = 0; n < kFrames; n++) {
                // 4000 frames of 16 KiB would make 62.5 MiB, but 4000 of 400 bytes only 1.6 MB, so
                // files are changed by count. Each camera gets 32, the last with 1000 frames.
                if (n % 4000 == 0) camera.writer->OpenNewFile();
                camera.Record(kStart + n * kStep, frame, n % 30 == 0);
            }
        }
    }

 private:
    // Must stay declared before the store: members are built in this order and destroyed in
    // reverse, so the drives outlast the store.
    TestDrives drives_;

 public:
    TestStore store;
};

void find_a_second_among_two_million_frames(benchmark::State& state) {
    FullStore full;
    // The fixed seed gives each run the same times and cameras.
    std::mt19937 random(1);
    std::vector<int64_t> times;
    BDBTableReader* readers[kCameras];
    for (int i = 0; i < kCameras; i++) {
        full.store.engine->OpenTableReader(u"_FRAME", i, &readers[i]);
    }
    for (auto _ : state) {
        const utime second = kStart + random() % (FullStore::kFrames * FullStore::kStep);
        const int64_t start = hqtime_now_us();
        const uint32_t result = readers[random() % kCameras]->SeekTime(second, kReadForward);
        // Each seek is timed by itself, because an average would hide the slowest one.
        times.push_back(hqtime_now_us() - start);
        if (result != kStoreOk) state.SkipWithError("not found");
    }
    // The readers belong to the engine, so they are closed before the store is.
    for (BDBTableReader* reader : readers) full.store.engine->CloseTableReader(reader);
    std::ranges::sort(times);
    state.counters["median_us"] = static_cast<double>(times[times.size() / 2]);
    state.counters["slowest_us"] = static_cast<double>(times.back());

    full.store.Close();
    const int64_t start = hqtime_now_us();
    full.store.Open();
    state.counters["open_ms"] = 1000 * seconds_since(start);
}
BENCHMARK(find_a_second_among_two_million_frames)->Iterations(2000)->Unit(benchmark::kMicrosecond);

// Every few seconds, the pre-alarm buffer begins a file, and deletes an old one with SelectFile.
// The argument is the number of other files in the folder.
void begin_a_file_and_delete_the_one_before(benchmark::State& state) {
    TestDrives drives({8000 * kMiB});
    TestStore store(drives.count());
    store.Create();
    TestCamera camera(store.engine, 0, u"_PREALARM");
    camera.Record(kStart, 400);
    const std::string folder = drives.folder() + "/D/ZNB/01/";
    for (int64_t i = 0; i < state.range(0); i++) {
        // Leaves an empty file named by its number, and no descriptor open.
        close(open((folder + std::to_string(i)).c_str(), O_WRONLY | O_CREAT, 0600));
    }
    utime time = kStart;
    for (auto _ : state) {
        // Read before OpenNewFile, while the writer is still on the file that is to be deleted.
        const uint32_t before = camera.writer->GetFileId();
        camera.writer->OpenNewFile();
        camera.Record(time += kSecond, 400);
        camera.writer->SelectFile(before);
    }
}
// Zero other files is the baseline; what 200,000 add to it is the cost of a crowded folder.
BENCHMARK(begin_a_file_and_delete_the_one_before)
    ->Arg(0)
    ->Arg(200'000)
    ->Iterations(200)
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zntest
