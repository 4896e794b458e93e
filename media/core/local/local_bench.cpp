// Measures what frames cost the recorder while three consoles watch, compared with copying the same
// bytes.
#include <benchmark/benchmark.h>
#include <string.h>

#include <algorithm>
#include <memory>
#include <vector>

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "media/core/local/local_source.h"
#include "media/core/local/shs_server.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

constexpr int kKey = 29000;
constexpr int kCameras = 16;
constexpr int kPicture = 704 * 480 * 3 / 2;

// Takes every frame and reads it once.
const zntest::Part console("console", [](zntest::Channel& parent) {
    MdSrcProxyLocal source;
    source.SetAttr(kMediaLive);
    if (!source.Connect({}, 0)) return 1;
    source.Start(0xFFFF, 0, 0, kStrmForward, -1);
    parent.say("ready");
    std::string picture(kPicture, 0);
    for (;;) {
        int count, stream;
        STREAMHDR* header;
        if (!source.WaitStream(count)) thr_sleep_ms(1);
        for (int i = 0; i < count; ++i) {
            if (!source.GetStream(i, stream, header)) continue;
            memcpy(picture.data(), header + 1, std::min(header->data_length, kPicture));
            source.ReleaseStream(i);
        }
    }
    return 0;
});

class Recorder {
 public:
    Recorder() {
        server_.SetListenKey(kKey);
        server_.LiveSetVideoStreamCount(kCameras);
        for (int i = 0; i < kCameras; ++i) server_.LiveCreateStream(i, 0, kStreamVideo);
        server_.Listen();
    }

    // False when a camera's picture was lost.
    bool publish(const std::string& picture) {
        ++time_;
        for (int camera = 0; camera < kCameras; ++camera) {
            STREAMHDR* header;
            if (!server_.LiveStreamLock(camera, header, sizeof *header + kPicture, 1)) return false;
            header->header_size = sizeof *header;
            header->time = time_;
            header->data_length = kPicture;
            memcpy(header + 1, picture.data(), kPicture);
            server_.LiveStreamUnlock(camera);
            server_.LiveStreamUpdate(camera);
        }
        return true;
    }

 private:
    ShsServer server_;
    int64_t time_ = 0;
};

// Publishes sixteen cameras thirty times a second. Each time it also copies the same bytes, so that
// whatever else the machine does slows down both.
void Live(benchmark::State& state) {
    Recorder recorder;
    std::vector<std::unique_ptr<zntest::Process>> consoles;
    for (int i = 0; i < 3; ++i) {
        consoles.push_back(std::make_unique<zntest::Process>("console"));
        consoles.back()->hear();
    }
    const std::string picture(kPicture, 'x');
    std::vector<std::string> places(kCameras, picture);
    std::vector<double> ratios;
    int64_t next = hqtime_now_us(), missed = 0;
    for (auto _ : state) {
        const int64_t start = hqtime_now_ns();
        missed += !recorder.publish(picture);
        const int64_t published = hqtime_now_ns();
        state.SetIterationTime((published - start) / 1e9);

        next += 1'000'000 / 60;
        thr_sleep_us(static_cast<uint32_t>(std::max<int64_t>(0, next - hqtime_now_us())));
        const int64_t copied = hqtime_now_ns();
        for (std::string& place : places) {
            memcpy(place.data(), picture.data(), kPicture);
            benchmark::ClobberMemory();
        }
        ratios.push_back(static_cast<double>(published - start) / (hqtime_now_ns() - copied));
        next += 1'000'000 / 60;
        thr_sleep_us(static_cast<uint32_t>(std::max<int64_t>(0, next - hqtime_now_us())));
    }
    state.counters["missed"] = static_cast<double>(missed);
    std::ranges::sort(ratios);
    state.counters["times_memcpy"] = ratios[ratios.size() / 2];
}
BENCHMARK(Live)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zn
