// Backups from the real recorder: how many times faster than they were recorded, and an AVI
// compared with the same file made by the ffmpeg tool from the same pictures.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <fstream>

#include "client/media/backup/native/native_reader.h"
#include "codecs/testing/scene.h"
#include "common/time/clocks.h"
#include "tests/backups/backup_console.h"
#include "tests/backups/targets.h"
#include "tests/display/footage.h"

namespace zntest {
namespace {

constexpr int kSeconds = 120;

// One camera of 704 x 480 with 30 pictures a second, and sound.
struct Recorded {
    Recorded() {
        const Scene scene(704, 480);
        stand_in_for_viewer();
        Recordings{.cameras = 1,
                   .seconds = kSeconds,
                   .tick = 33,
                   .format = {0x1114, kCapturedYvu},
                   .film = [&](int number) { return scene.picture(number); }}
            .write();
        recorder.Launch();
    }
    RealRecorder recorder{{.cameras = 0, .room_mb = 2000, .on_this_pc = true}};
    TestDrive drive{u'E'};
};

double seconds_of(const std::function<void()>& work) {
    const int64_t start = hqtime_now_us();
    work();
    return (hqtime_now_us() - start) / 1e6;
}

// The seconds that ffmpeg takes, which makes no stamps and no watermark. 0 when it is not
// installed.
double ffmpeg_seconds(const Recorded& recorded) {
    const std::string& folder = recorded.drive.folder();
    MdBakZnbr reader;
    reader.CreateZnbReader(recorded.recorder.storage().c_str(), 1);
    std::ofstream stream(folder + "/in.m4v", std::ios::binary);
    tagZNBFRAME frame;
    for (int more = reader.GetFrameByTime(0, noon(), 1, &frame, nullptr, 0); more;
         more = reader.GetFrameNext(0, 1, &frame, nullptr, 0)) {
        stream.write(reinterpret_cast<const char*>(frame.data), frame.length);
    }
    stream.close();
    const std::string command = platform::format(
        "ffmpeg -v error -nostdin -y -f m4v -r 30 -i '%s/in.m4v' -c:v msmpeg4v2 -q:v 5 -g 30 "
        "'%s/out.avi'",
        folder, folder);
    int result = 0;
    const double seconds = seconds_of([&] { result = system(command.c_str()); });
    return result == 0 ? seconds : 0;
}

void backups(benchmark::State& state) {
    const Recorded recorded;
    for (auto _ : state) {
        const double tool = ffmpeg_seconds(recorded);
        for (const auto& [way, way_name] :
             {std::pair{kMediaLocal, "local "}, {kMediaRemote, "socket "}}) {
            BackupConsole console(recorded.recorder, way);
            for (const auto& [type, name] : {std::pair{kBakNative, "native"},
                                             {kBakPackage, "package"},
                                             {kBakAvi, "avi/ffmpeg"}}) {
                const BakupItem job = make_job(type, kBakHardDisk, 1, noon(), noon() + kHour);
                const double seconds = seconds_of([&] {
                    if (console.Run(job) != "done") state.SkipWithError("a backup has failed");
                });
                state.counters[std::string(way_name) + name] =
                    (type == kBakAvi ? tool : kSeconds) / seconds;
            }
        }
    }
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak MB"] = usage.ru_maxrss / 1024;
}
BENCHMARK(backups)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace zntest
