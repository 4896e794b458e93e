// How many cameras of 704 x 480 at 30 pictures a second can be recorded in real time. To tell what
// sets the limit, the disk is measured alone, then recording, then encoding and recording.
// Everything that is recorded is on the disk when the clock stops.
#include <benchmark/benchmark.h>

#include <ctime>
#include <thread>

#include "codecs/testing/loaded_codec.h"
#include "common/files/file_io.h"
#include "common/time/clocks.h"
#include "store/recdb/test_database.h"
#include "tests/recording/clip.h"

namespace zntest {
namespace {

constexpr ClipFormat kFormat{{0x1114, 0x1008}, 30, 10};
constexpr int kPictures = kFormat.rate * kFormat.seconds;
constexpr int kCameras = 16;
constexpr int kRecorded = 2 * 60 * kFormat.rate;  // pictures for each camera
constexpr int kEncoded = 40 * kFormat.rate;

const Clip& clip() {
    static const Clip clip(0, kFormat);
    return clip;
}

const std::vector<Picture>& originals() {
    static const std::vector<Picture> pictures = [] {
        std::vector<Picture> all;
        for (int i = 0; i < kPictures; i++) all.push_back(original(0, i, kFormat.video));
        return all;
    }();
    return pictures;
}

// Measures a piece of work: the time by the clock, and that of the processors.
class Watch {
 public:
    // `pictures` were handled.
    void Report(benchmark::State& state, int64_t pictures) const {
        const double seconds = static_cast<double>(hqtime_now_us() - start_) / 1e6;
        const double cameras = static_cast<double>(pictures) / kFormat.rate;
        state.SetIterationTime(seconds);
        state.counters["cameras"] = cameras / seconds;
        // The cameras for each core, as if nothing else ran on the machine.
        state.counters["cameras_a_core"] = cameras / (processor_seconds() - processors_);
    }

 private:
    static double processor_seconds() { return static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }
    const int64_t start_ = hqtime_now_us();
    const double processors_ = processor_seconds();
};

// How fast the drive takes the same bytes in one plain file.
void disk(benchmark::State& state) {
    const TestDrives drives({8000 * kMiB});
    for (auto _ : state) {
        const Watch watch;
        FileIO file;
        file.Open(u"D:\\plain", kFileWrite | kFileCreateAlways);
        for (int i = 0; i < kCameras * kRecorded; i++) {
            const tagZNBFRAME& picture = clip().picture(i % kPictures);
            file.Write(picture.data, picture.length);
        }
        file.Flush();
        watch.Report(state, kCameras * kRecorded);
    }
}
BENCHMARK(disk)->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);

tagZNBFRAME frame_at(int number) {
    tagZNBFRAME frame = clip().picture(number % kPictures);
    frame.time = kNoon + number * kSecond / kFormat.rate;
    frame.type = kRecContinuous;
    return frame;
}

// One thread records pictures that are encoded already.
void record(benchmark::State& state) {
    TestDatabase database({8000 * kMiB});
    ZNBWrite* writers[kCameras];
    for (int i = 0; i < kCameras; i++) writers[i] = database.Writer(i);
    for (auto _ : state) {
        const Watch watch;
        for (int i = 0; i < kRecorded; i++) {
            const tagZNBFRAME frame = frame_at(i);
            for (ZNBWrite* writer : writers) {
                if (writer->WriteFrame(&frame) != kStoreOk) state.SkipWithError("recording");
            }
        }
        database.Close();
        watch.Report(state, kCameras * kRecorded);
    }
}
BENCHMARK(record)->UseManualTime()->Iterations(1)->Unit(benchmark::kSecond);

// Encodes and records with this many threads, one for each camera.
void encode_and_record(benchmark::State& state) {
    const int threads = static_cast<int>(state.range(0));
    TestDatabase database({8000 * kMiB});
    std::vector<ZNBWrite*> writers;
    for (int i = 0; i < threads; i++) writers.push_back(database.Writer(i));
    originals();
    const auto work = [&](ZNBWrite* writer) {
        const auto encoder = load_codec<Encoder>(u"record.enc");
        encoder->Create(kFormat.video.resolution);
        std::vector<uint8_t> data(originals()[0].size());
        for (int i = 0; i < kEncoded; i++) {
            const Picture& picture = originals()[i % kPictures];
            const int size = encoder->Encode(picture.data(), data.data(), i % kFormat.rate == 0);
            tagZNBFRAME frame = frame_at(i);
            frame.data = data.data();
            frame.length = size;
            writer->WriteFrame(&frame);
        }
    };
    for (auto _ : state) {
        const Watch watch;
        std::vector<std::thread> all;
        for (ZNBWrite* writer : writers) all.emplace_back(work, writer);
        for (std::thread& thread : all) thread.join();
        database.Close();
        watch.Report(state, int64_t{kEncoded} * threads);
    }
}
BENCHMARK(encode_and_record)
    ->Arg(1)
    ->Arg(static_cast<int>(std::thread::hardware_concurrency()))
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

}  // namespace
}  // namespace zntest
