// The real recorder over loopback: a request compared with a bare exchange of the same bytes, ten
// consoles that watch all cameras, and a backup compared with the time that it took to record.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <set>
#include <thread>

#include "common/time/clocks.h"
#include "config/records/cameras.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;

constexpr int kCameras = 16, kRate = 30;

// Takes a copy, so the caller's order survives. Of an even number it returns the upper middle
// value: 3 for {1, 2, 3, 4}. The list must not be empty.
double median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

void Request(benchmark::State& state) {
    constexpr uint32_t kCameraStates = 105;
    ServedRecorder recorder;
    if (!recorder.Start()) return state.SkipWithError("no recorder");
    Peer console = recorder.LogIn();
    // The bare exchange returns the recorder's own answer, so both sides move the same bytes and
    // the difference is the recorder's work.
    const Bytes answer = packet(kControl, kAnswer + kCameraStates, console.Ask(kCameraStates).body);
    Callee callee(0x7F000001, 0);
    std::optional<Peer> bare(std::in_place, callee.port(), kRemote);
    std::thread echo([&] {
        for (Peer peer = callee.Accept(); peer.Receive();) peer.Send(answer);
    });
    const auto microseconds = [&](Peer& peer) {
        const int64_t start = hqtime_now_ns();
        peer.Ask(kCameraStates);
        return (hqtime_now_ns() - start) / 1e3;
    };
    std::vector<double> ours, theirs;
    // The two are measured in turns, so that a change in the machine's load touches both.
    for (auto _ : state) {
        ours.push_back(microseconds(console));
        theirs.push_back(microseconds(*bare));
    }
    // Closing the connection makes Receive fail, which ends the echo's loop. Without this the join
    // would wait forever.
    bare.reset();
    echo.join();
    state.counters["us"] = median(ours);
    state.counters["times_bare"] = median(ours) / median(theirs);
}
BENCHMARK(Request)->Iterations(20'000);

void TenConsolesWatch(benchmark::State& state) {
    constexpr int kConsoles = 10;
    constexpr utime kWatched = 20 * kSecond;
    ServedRecorder recorder(kCameras);
    recorder.Change<cfgSET_CAMABILITY>([](cfgSET_CAMABILITY& presets) {
        // Sets the rate in every preset, so it doesn't matter which one is in use.
        for (auto& preset : presets.items) {
            for (cfgSET_FRAME_INFO& camera : preset.frames) camera.uFrameRate = kRate;
        }
    });
    if (!recorder.Start()) return state.SkipWithError("no recorder");
    // The two seconds of lead give the consoles time to log in before the counted span begins.
    const utime from = now() + 2 * kSecond, to = from + kWatched;
    // Camera, time and a digest of the bytes: a picture that is encoded anew has other bytes.
    using Picture = std::tuple<int, utime, size_t>;
    // Each thread fills only its own set and the vector keeps its size, so no lock is needed.
    std::vector<std::set<Picture>> seen(kConsoles);
    const auto watch = [&](int number) {
        const Peer console = recorder.LogIn(kOwner, kRemote + number);
        Peer live = recorder.OpenMedia(console, 1, kRemote + number);
        live.AskMedia(0x10003, range(kEveryCamera));
        // Reads a second past the end, because the cameras' blocks needn't arrive in the order of
        // their times.
        for (auto block = live.NextStreamed(); block && block->time < to + kSecond;
             block = live.NextStreamed()) {
            if (block->time < from || block->time >= to) continue;
            const std::string bytes(block->data.begin(), block->data.end());
            seen[number].emplace(block->camera, block->time, std::hash<std::string>()(bytes));
        }
    };
    for (auto _ : state) {
        // The destructors of the jthreads join them, so every set is complete after the loop.
        std::vector<std::jthread> consoles;
        for (int number = 0; number < kConsoles; ++number) consoles.emplace_back(watch, number);
    }
    double recorded = 0;
    for (int camera = 0; camera < kCameras; ++camera) {
        // RecordedTimes may bring an earlier key frame and one picture past the end, which don't
        // count here.
        recorded += std::ranges::count_if(recorder.RecordedTimes(camera, from, to),
                                          [&](utime time) { return time >= from && time < to; });
    }
    // Planned are 16 * 30 * 20 = 9600 pictures.
    state.counters["recorded_of_planned"] = recorded / (kCameras * kRate * kWatched / kSecond);
    state.counters["worst_console_of_recorded"] =
        std::ranges::min(seen, {}, &std::set<Picture>::size).size() / recorded;
    // This must follow the search for the worst console, because it enlarges the first set. If all
    // consoles got the same bytes, the merged set has one entry per picture; a second encoding of
    // each would double the ratio.
    for (auto& other : seen) seen[0].insert(other.begin(), other.end());
    state.counters["encodings_of_recorded"] = seen[0].size() / recorded;
}
BENCHMARK(TenConsolesWatch)->Iterations(1)->Unit(benchmark::kSecond);

void Backup(benchmark::State& state) {
    // These are 18,000 pictures of 8,000 bytes, or 144 MB.
    constexpr int kPictures = 10 * 60 * kRate;
    constexpr utime kBetween = kSecond / kRate;
    ServedRecorder recorder;
    recorder.RecordLong(kFront, kPictures, kBetween, 8000);
    if (!recorder.Start()) return state.SkipWithError("no recorder");
    const Peer console = recorder.LogIn();
    Peer backup = recorder.OpenMedia(console, 3);
    int64_t pictures = 0;
    const int64_t start = hqtime_now_ms();
    for (auto _ : state) {
        // NextStreamed().value() throws if the connection ends before the marker, so a backup that
        // was cut short can't pass as a fast one.
        backup.AskMedia(0x10003, range(kFrontBit, noon()));
        while (!backup.NextStreamed().value().is_marker()) ++pictures;
    }
    // Pictures and elapsed time both add up over all iterations, so this is the average speed.
    state.counters["times_real_time"] = 1.0 * pictures * kBetween / (hqtime_now_ms() - start);
}
BENCHMARK(Backup)->Iterations(3)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zntest
