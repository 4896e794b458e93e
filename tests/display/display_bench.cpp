// What sixteen cameras cost a console in a window of 1920 x 1080. "core" is the share of one core
// that the whole process takes; the recorder is another process.
#include <benchmark/benchmark.h>

#include <ctime>

#include "codecs/testing/scene.h"
#include "common/time/clocks.h"
#include "config/records/cameras.h"
#include "tests/display/viewer.h"

namespace zntest {
namespace {

constexpr SIZE kWindow{1920, 1080};
constexpr VIDDATFMT kFullSize{0x1114, kCapturedYvu};
constexpr int kSeconds = 5;

void measure_load(benchmark::State& state, const ShowingProcess& process) {
    std::this_thread::sleep_for(std::chrono::seconds(2));
    const std::clock_t start = std::clock();
    for (auto _ : state) std::this_thread::sleep_for(std::chrono::seconds(kSeconds));
    state.counters["core"] = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / kSeconds;
    state.counters["pictures/s"] = process.GetFps();
}

void tell_times(benchmark::State& state, const std::string& what, std::vector<int64_t> ms) {
    std::ranges::sort(ms);
    state.counters[what + ", ms"] = ms[ms.size() / 2];
    state.counters["slowest " + what + ", ms"] = ms.back();
}

// How old the pictures of a view are when they have been drawn, over some seconds.
std::vector<int64_t> ages(MdDisp& display, int position) {
    std::vector<int64_t> ms;
    for (utime look = 0, before = 0, taken, now; look < 3 * kSecond; ++look, before = taken) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        const uint8_t* picture;
        display.GetViewImg(position, picture, nullptr, &taken);
        getcurutime(&now);
        if (look > 0 && taken != before) ms.push_back(now - taken);
    }
    return ms;
}

void live(benchmark::State& state, uint32_t road, VIDDATFMT format) {
    RealRecorder recorder({.cameras = 16, .room_mb = 2000, .on_this_pc = true});
    recorder.Change<cfgSET_CAMABILITY>([&](cfgSET_CAMABILITY& presets) {
        for (cfgSET_CAMABL_INFO& preset : presets.items) {
            for (cfgSET_FRAME_INFO& camera : preset.frames) {
                camera.uFrameRate = 30;
                camera.vrfResFmt = format.resolution;
            }
        }
    });
    recorder.Start();
    Viewer viewer(recorder, kWindow);
    MdProcWch& watch = viewer.Watch(road);
    viewer.Assign(16);
    measure_load(state, watch);
    tell_times(state, "from the board", ages(viewer.display, 15));
    SIZE size{};
    viewer.display.GetImgSize(0, size);
    state.counters["width"] = size.cx;
    viewer.Photograph("sixteen_live.png");
}
// The board takes thirty pictures a second of all cameras only at a quarter of the full size.
BENCHMARK_CAPTURE(live, shared_memory, kMediaLocal, Recordings().format)->Iterations(1);
BENCHMARK_CAPTURE(live, socket, kMediaRemote, Recordings().format)->Iterations(1);
BENCHMARK_CAPTURE(live, full_size_shared_memory, kMediaLocal, kFullSize)->Iterations(1);
BENCHMARK_CAPTURE(live, full_size_socket, kMediaRemote, kFullSize)->Iterations(1);

void playback(benchmark::State& state, uint32_t road, VIDDATFMT format, SIZE size) {
    RealRecorder recorder({.cameras = 0, .room_mb = 2000, .on_this_pc = true});
    const Scene scene(size.cx, size.cy);
    Recordings{16, kSeconds + 3, 33, format, [&](int number) { return scene.picture(number); }}
        .write();
    recorder.Start();
    Viewer viewer(recorder, kWindow);
    MdProcPlb& play = viewer.Play(road);
    viewer.Assign(16);

    std::vector<int64_t> took;
    // Jumps to the end of a second take longest, because all pictures since the key frame at its
    // start are decoded.
    for (int jump = 0; jump < 3 * kSeconds; ++jump) {
        const int second = jump % kSeconds;
        const int64_t start = hqtime_now_ms();
        GotoMedia(&play, 1 << second, noon() + second * kSecond + 950, 0, 1, 0);
        viewer.WaitForEnd();
        took.push_back(hqtime_now_ms() - start);
    }
    tell_times(state, "go-to", took);

    StartMedia(&play, 0xFFFF, noon(), 0, 1);
    measure_load(state, play);
    viewer.Photograph("sixteen_recorded.png");
}
BENCHMARK_CAPTURE(playback, shared_memory, kMediaLocal, kFullSize, SIZE{704, 480})->Iterations(1);
BENCHMARK_CAPTURE(playback, socket, kMediaRemote, kFullSize, SIZE{704, 480})->Iterations(1);
BENCHMARK_CAPTURE(playback, quarter_size, kMediaLocal, Recordings().format, SIZE{352, 240})
    ->Iterations(1);

}  // namespace
}  // namespace zntest
