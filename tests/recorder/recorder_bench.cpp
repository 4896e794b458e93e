// What the whole recorder costs, beside the tool ffmpeg, which must be installed. Both get the same
// clip of raw pictures: a test pattern, or the beginning of the film that ZN_FOOTAGE names.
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

constexpr int kCameras = 16, kRate = 30, kSeconds = 20;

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

// The CPU time that it took; below 0 when it failed.
double run_ffmpeg(const std::string& arguments) {
    const auto spent = [] {
        rusage use;
        getrusage(RUSAGE_CHILDREN, &use);
        return use.ru_utime.tv_sec + use.ru_stime.tv_sec +
               (use.ru_utime.tv_usec + use.ru_stime.tv_usec) / 1e6;
    };
    const double before = spent();
    return std::system(("ffmpeg -v error -nostdin -y " + arguments).c_str()) ? -1
                                                                             : spent() - before;
}

// Lets it record for a while. Gives its share of a core.
double measure(benchmark::State& state, RealRecorder& recorder) {
    if (!recorder.Start()) return state.SkipWithError("the recorder does not start"), 0;
    sleep(3);
    utime from, to;
    getcurutime(&from);
    const double before = cpu_seconds(recorder.pid());
    state.counters["MB_first"] = resident_mb(recorder.pid());
    for (auto _ : state) sleep(kSeconds);
    const double share = (cpu_seconds(recorder.pid()) - before) / kSeconds;
    state.counters["MB_last"] = resident_mb(recorder.pid());
    getcurutime(&to);
    recorder.Stop();

    int pictures = 0;
    for (int i = 0; i < kCameras; i++) pictures += play_all(recorder.storage(), i).count(from, to);
    state.counters["rate"] = 1e3 * pictures / kCameras / (to - from);
    state.counters["core_percent"] = 100 * share;
    if (recorder.output().find("were not recorded") != std::string::npos)
        state.SetLabel("PICTURES LOST");
    return share;
}

void with_the_defaults(benchmark::State& state) {
    RealRecorder recorder({.cameras = kCameras});
    measure(state, recorder);
}
BENCHMARK(with_the_defaults)->Iterations(1)->Unit(benchmark::kSecond);

void full_rate_with_motion_detection(benchmark::State& state) {
    RealRecorder recorder({.cameras = kCameras});
    const std::string clip = recorder.root() + "/clip.y4m";
    const char* const footage = std::getenv("ZN_FOOTAGE");
    const std::string source =
        footage ? "-i '" + std::string(footage) + "'" : "-f lavfi -i testsrc2";
    if (run_ffmpeg("-r 30 " + source + " -frames 300 -s 352x240 -pix_fmt yuv420p " + clip) < 0) {
        return state.SkipWithError("ffmpeg cannot make the clip");
    }

    // Each camera has a name of its own for it, or they would share one reader.
    std::string cameras, inputs, outputs;
    for (int i = 0; i < kCameras; i++) {
        const std::string name = recorder.root() + "/" + std::to_string(i);
        if (link(clip.c_str(), (name + ".y4m").c_str())) return state.SkipWithError("no links");
        cameras += std::to_string(i + 1) + ": " + name + ".y4m\n";
        inputs += "-re -stream_loop -1 -t " + std::to_string(kSeconds) + " -i " + name + ".y4m ";
        outputs +=
            "-map " + std::to_string(i) + " -c:v mpeg4 -threads 1 -q:v 5 -g 60 " + name + ".avi ";
    }
    recorder.WriteFile("cameras", cameras);
    recorder.Change<cfgSET_CAMABILITY>([](cfgSET_CAMABILITY& presets) {
        for (cfgSET_FRAME_INFO& frame : presets.items[0].frames) frame.uFrameRate = kRate;
    });
    recorder.Change<cfgSET_RECSCHD>([](cfgSET_RECSCHD& schedule) {
        for (cfgSET_RECSCHD_ITEM& day : schedule.items) {
            for (auto& table : day.tables)
                std::ranges::fill(table.uIdx, kRecordAlways | kRecordMotion);
        }
    });

    const double own = measure(state, recorder);
    state.counters["against_ffmpeg"] = own / (run_ffmpeg(inputs + outputs) / kSeconds);
}
BENCHMARK(full_rate_with_motion_detection)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace zntest
