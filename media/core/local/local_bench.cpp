// What frames cost the recorder while three consoles watch, beside copying the same bytes.
#include <benchmark/benchmark.h>
#include <string.h>

#include <memory>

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

// A thirtieth of a second, with nothing to do for the rest of it.
template <class Publish>
void thirty_a_second(benchmark::State& state, Publish publish) {
    int64_t next = hqtime_now_us();
    for (auto _ : state) {
        const int64_t start = hqtime_now_ns();
        for (int camera = 0; camera < kCameras; ++camera) publish(camera);
        state.SetIterationTime((hqtime_now_ns() - start) / 1e9);
        next += 1'000'000 / 30;
        const int64_t left = next - hqtime_now_us();
        if (left > 0) thr_sleep_us(static_cast<uint32_t>(left));
    }
    state.SetBytesProcessed(state.iterations() * kCameras * kPicture);
}

const std::string& picture(int camera) {
    static const std::vector<std::string> all(kCameras, std::string(kPicture, 'x'));
    return all[camera];
}

void Recorder(benchmark::State& state) {
    ShsServer server;
    server.SetListenKey(kKey);
    server.LiveSetVideoStreamCount(kCameras);
    for (int i = 0; i < kCameras; ++i) server.LiveCreateStream(i, 0, kStreamVideo);
    server.Listen();
    std::vector<std::unique_ptr<zntest::Process>> consoles;
    for (int i = 0; i < 3; ++i) {
        consoles.push_back(std::make_unique<zntest::Process>("console"));
        consoles.back()->hear();
    }
    int64_t time = 0, missed = 0;
    thirty_a_second(state, [&](int camera) {
        STREAMHDR* header;
        if (!server.LiveStreamLock(camera, header, sizeof *header + kPicture, 1)) {
            ++missed;
            return;
        }
        header->header_size = sizeof *header;
        header->time = ++time;
        header->data_length = kPicture;
        memcpy(header + 1, picture(camera).data(), kPicture);
        server.LiveStreamUnlock(camera);
        server.LiveStreamUpdate(camera);
    });
    state.counters["missed"] = static_cast<double>(missed);
}
BENCHMARK(Recorder)->Iterations(60)->UseManualTime()->Unit(benchmark::kMillisecond);

void Memcpy(benchmark::State& state) {
    std::vector<std::string> places(kCameras, std::string(kPicture, 0));
    thirty_a_second(state, [&](int camera) {
        memcpy(places[camera].data(), picture(camera).data(), kPicture);
        benchmark::ClobberMemory();
    });
}
BENCHMARK(Memcpy)->Iterations(60)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zn
