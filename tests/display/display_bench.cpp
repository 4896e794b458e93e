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

void measure_load(benchmark::State& state, const ShowingProcess& process,
                  const std::function<void()>& each_moment) {
    std::this_thread::sleep_for(std::chrono::seconds(2));
    const std::clock_t start = std::clock();
    for (auto _ : state) {
        for (int moment = 0; moment < kSeconds * 10; ++moment) {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            each_moment();
        }
    }
    state.counters["core"] = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / kSeconds;
    state.counters["pictures/s"] = process.GetFps();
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
    utime oldest = 0;
    measure_load(state, watch, [&] {
        const uint8_t* picture;
        utime taken, now;
        viewer.display.GetViewImg(15, picture, nullptr, &taken);
        getcurutime(&now);
        oldest = std::max(oldest, now - taken);
    });
    SIZE size{};
    viewer.display.GetImgSize(0, size);
    state.counters["width"] = size.cx;
    state.counters["oldest picture, ms"] = oldest;
    viewer.Photograph("sixteen_live.png");
}
BENCHMARK_CAPTURE(live, shared_memory, kMediaLocal, kFullSize)->Iterations(1);
BENCHMARK_CAPTURE(live, socket, kMediaRemote, kFullSize)->Iterations(1);
BENCHMARK_CAPTURE(live, quarter_size, kMediaLocal, Recordings().format)->Iterations(1);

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
    for (int jump = 0; jump < 3 * kSeconds; ++jump) {  // to the last picture of a group
        const int second = jump % kSeconds;
        const int64_t start = hqtime_now_ms();
        GotoMedia(&play, 1 << second, noon() + second * kSecond + 950, 0, 1, 0);
        viewer.WaitForEnd();
        took.push_back(hqtime_now_ms() - start);
    }
    std::ranges::sort(took);
    state.counters["go-to, ms"] = took[took.size() / 2];
    state.counters["slowest go-to, ms"] = took.back();

    StartMedia(&play, 0xFFFF, noon(), 0, 1);
    measure_load(state, play, [] {});
    viewer.Photograph("sixteen_recorded.png");
}
BENCHMARK_CAPTURE(playback, shared_memory, kMediaLocal, kFullSize, SIZE{704, 480})->Iterations(1);
BENCHMARK_CAPTURE(playback, socket, kMediaRemote, kFullSize, SIZE{704, 480})->Iterations(1);
BENCHMARK_CAPTURE(playback, quarter_size, kMediaLocal, Recordings().format, SIZE{352, 240})
    ->Iterations(1);

}  // namespace
}  // namespace zntest
