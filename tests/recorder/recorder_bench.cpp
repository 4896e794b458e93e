// What the whole recorder costs, compared with the tool ffmpeg, which must be installed. Both get
// the same clips of raw pictures: a test pattern, or the beginning of the film that ZN_FOOTAGE
// names. They work in the same seconds, so that what else the machine does slows both down.
#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <iterator>

#include "common/time/utime.h"
#include "config/records/cameras.h"
#include "config/records/schedules.h"
#include "tests/recorder/playback.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {
namespace {

using namespace zn;

constexpr int kCameras = 16, kSeconds = 20;
constexpr int kClipSeconds = 10;        // divides kSeconds, so all parts of the clip count alike
constexpr int kSecondsBetweenKeys = 2;  // as the recorder has them

double cpu_seconds(pid_t process) {
    clockid_t clock;
    timespec time{};
    if (clock_getcpuclockid(process, &clock) == 0) clock_gettime(clock, &time);
    return time.tv_sec + time.tv_nsec / 1e9;
}

double resident_mb(pid_t process) {
    double all = 0, resident = 0;
    std::ifstream("/proc/" + std::to_string(process) + "/statm") >> all >> resident;
    return resident * getpagesize() / 1e6;
}

// Runs a shell command in a process of its own, so that its cost can be measured.
const Part kCommand("command", [](Channel&) {
    return execl("/bin/sh", "sh", "-c", part_arguments()[0].c_str(), nullptr);
});

const std::string kFfmpeg = "exec ffmpeg -v error -nostdin -y ";

// Lets the recorder and the command `other` work for a while, and reports what they cost.
void measure(benchmark::State& state, RealRecorder& recorder, const std::string& other = "true") {
    if (!recorder.Start()) return state.SkipWithError("the recorder does not start");
    const Process peer("command", {other});
    sleep(5);
    utime from, to;
    getcurutime(&from);
    const double before = cpu_seconds(recorder.pid()), peer_before = cpu_seconds(peer.pid());
    state.counters["MB_first"] = resident_mb(recorder.pid());
    for (auto _ : state) sleep(kSeconds);
    const double own = cpu_seconds(recorder.pid()) - before;
    const double others = cpu_seconds(peer.pid()) - peer_before;
    state.counters["MB_last"] = resident_mb(recorder.pid());
    getcurutime(&to);
    recorder.Stop();

    int pictures = 0;
    for (int i = 0; i < kCameras; i++) pictures += play_all(recorder.storage(), i).count(from, to);
    state.counters["rate"] = 1e3 * pictures / kCameras / (to - from);
    state.counters["core_percent"] = 100 * own / kSeconds;
    if (others > 0) state.counters["against_ffmpeg"] = own / others;
    if (recorder.output().find("were not recorded") != std::string::npos)
        state.SetLabel("PICTURES LOST");
}

void with_the_defaults(benchmark::State& state) {
    RealRecorder recorder({.cameras = kCameras});
    measure(state, recorder);
}
BENCHMARK(with_the_defaults)->Iterations(1)->Unit(benchmark::kSecond);

// The arguments are pictures a second, the height, and whether motion is detected.
void against_ffmpeg(benchmark::State& state) {
    const auto times_rate = [&](int seconds) { return std::to_string(seconds * state.range(0)); };
    const bool large = state.range(1) == 480, detects = state.range(2);
    const uint16_t resolution = large ? 0x1114 : 0x1112;
    RealRecorder recorder({.cameras = kCameras});
    const std::string clip = recorder.root() + "/clip.y4m";
    const char* const footage = std::getenv("ZN_FOOTAGE");
    const std::string source =
        footage ? "-i '" + std::string(footage) + "'" : "-f lavfi -i testsrc2";
    Process maker("command", {kFfmpeg + "-r " + times_rate(1) + ' ' + source + " -frames " +
                              times_rate(kClipSeconds) + " -s " + (large ? "704x480" : "352x240") +
                              " -pix_fmt yuv420p " + clip});
    if (maker.wait() != 0) return state.SkipWithError("ffmpeg cannot make the clip");

    // Each camera gets a name of its own for the clip, because cameras with the same file share one
    // reader.
    std::string cameras, inputs, outputs;
    for (int i = 0; i < kCameras; i++) {
        const std::string name = recorder.root() + "/" + std::to_string(i);
        if (link(clip.c_str(), (name + ".y4m").c_str())) return state.SkipWithError("no links");
        cameras += std::to_string(i + 1) + ": " + name + ".y4m\n";
        inputs += "-re -stream_loop -1 -i " + name + ".y4m ";
        outputs += "-map " + std::to_string(i) + " -c:v mpeg4 -threads 1 -q:v 4 -g " +
                   times_rate(kSecondsBetweenKeys) + ' ' + name + ".avi ";
    }
    recorder.WriteFile("cameras", cameras);
    recorder.Change<cfgSET_CAMABILITY>([&](cfgSET_CAMABILITY& presets) {
        for (cfgSET_FRAME_INFO& frame : presets.items[0].frames) {
            frame.uFrameRate = static_cast<uint16_t>(state.range(0));
            frame.vrfResFmt = resolution;
        }
    });
    recorder.Change<cfgSET_RECSCHD>([&](cfgSET_RECSCHD& schedule) {
        for (cfgSET_RECSCHD_ITEM& day : schedule.items) {
            for (auto& table : day.tables)
                std::ranges::fill(table.uIdx, kRecordAlways | (detects ? kRecordMotion : 0));
        }
    });
    measure(state, recorder, kFfmpeg + inputs + outputs);
}
BENCHMARK(against_ffmpeg)
    ->ArgNames({"rate", "height", "motion"})
    ->Args({10, 240, 0})
    ->Args({30, 240, 1})
    ->Args({7, 480, 0})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

}  // namespace
}  // namespace zntest
