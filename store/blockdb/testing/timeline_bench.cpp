// Measures what timelines cost a recorder after years of events, compared with a new recorder.
#include <benchmark/benchmark.h>

#include <fstream>

#include "common/time/clocks.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/testing/test_recorder.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zntest {
namespace {

constexpr int kCameras = 16;
constexpr utime kBetweenEvents = 5 * kMinute;

// A recorder whose cameras have sound and `events` events each, the last of them just now.
class Recorder {
 public:
    explicit Recorder(int64_t events) : end_(kStart + events * kBetweenEvents) {
        store.Create();
        for (uint32_t i = 0; i < kCameras; i++) {
            for (const char16_t* table : {u"_EVENT", u"_PREALARM", u"_AUDIO"}) {
                TestCamera camera(store.engine, i, table);
                camera.Record(kStart, 400);
                camera.Record(end_, 400);
            }
        }
        store.Close();
        for (uint32_t channel = 0; channel < kCameras; channel++) {
            std::vector<tagEXTTLItem> spans;
            for (utime time = kStart; time < end_; time += kBetweenEvents) {
                for (const tagEXTTLItem& span : EventAt(channel, time)) spans.push_back(span);
            }
            BDBTimelineWriter().Write(store.Path(0), channel, spans);
        }
    }

    void Open(bool crashed = false) {
        if (crashed) mark_schema_open(store.Path(0), {});
        store.Open();
        if (crashed) return;
        for (uint32_t i = 0; i < kCameras; i++) {
            cameras.push_back(std::make_unique<TestCamera>(store.engine, i, u"_EVENT"));
        }
        wait_for_drive(storage_at(store.engine, 0));
    }
    void Close() {
        cameras.clear();
        store.Close();
    }

    // The seconds before an event and the event, each with its sound.
    static std::vector<tagEXTTLItem> EventAt(uint32_t channel, utime time) {
        std::vector<tagEXTTLItem> spans;
        for (const uint32_t kind : {kRecMotion | kRecPrealarm, uint32_t{kRecMotion}}) {
            tagEXTTLItem span{.start = time, .channel = channel, .in_use = 1, .kind = kind};
            span.end = time + 5 * kSecond;
            spans.push_back(span);
            span.kind = kRecMotion | kRecAudio;
            spans.push_back(span);
            time += 6 * kSecond;
        }
        return spans;
    }

    // Records an event, and saves its span as the recorder does: with the first picture and at the
    // end.
    void RecordEvent(uint32_t channel) {
        TestCamera& camera = *cameras[channel];
        const utime start = end_ + ++recorded_ * kBetweenEvents;
        camera.Record(start, 400);
        camera.writer->UpdateDescriptor();
        tagEXTTLItem span = EventAt(channel, start)[2];
        for (const utime end : {start, start + kSecond}) {
            span.start = start;
            span.end = end;
            camera.writer->WriteTimeline({&span, 1});
        }
    }

    utime end() const { return end_; }

 private:
    TestDrives drives_{{8000 * kMiB}};
    const utime end_;
    int recorded_ = 0;

 public:
    TestStore store{1};
    std::vector<std::unique_ptr<TestCamera>> cameras;
};

int64_t written_bytes() {
    std::ifstream io("/proc/self/io");
    std::string name;
    int64_t bytes = 0;
    while (io >> name >> bytes && name != "wchar:") continue;
    return bytes;
}

void an_event_after_so_many(benchmark::State& state) {
    Recorder recorder(state.range(0));
    recorder.Open();
    for (auto _ : state) recorder.RecordEvent(0);
    recorder.Close();
}
BENCHMARK(an_event_after_so_many)
    ->Arg(1)
    ->Arg(100'000)
    ->Arg(220'000)
    ->Iterations(500)
    ->Unit(benchmark::kMicrosecond);

// Each camera has as many events as the argument says, and the oldest of them are too old now.
void minutes_of_a_keep_period(benchmark::State& state) {
    Recorder recorder(state.range(0));
    recorder.Open();
    const utime period = recorder.end() - kStart;
    recorder.store.engine->SetRetention(1, period, 0, 0);
    const int64_t before = written_bytes();
    int minute = 0;
    for (auto _ : state) {
        const utime now = recorder.end() + ++minute * kMinute;
        recorder.store.engine->ApplyRetention(&now);
    }
    state.counters["MB"] = static_cast<double>(written_bytes() - before) / 1e6;
    recorder.Close();
}
BENCHMARK(minutes_of_a_keep_period)
    ->Arg(100)
    ->Arg(100'000)
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(minutes_of_a_keep_period)
    ->Arg(100)
    ->Arg(100'000)
    ->Iterations(24 * 60)
    ->Unit(benchmark::kMillisecond);

// Measures the time until the first picture is recorded.
void start_after_a_crash(benchmark::State& state) {
    Recorder recorder(state.range(0));
    std::unique_ptr<TestCamera> camera;
    for (auto _ : state) {
        recorder.Open(true);
        camera = std::make_unique<TestCamera>(recorder.store.engine, 0);
        camera->Record(recorder.end() + kDay, 400);
        state.PauseTiming();
        camera.reset();
        recorder.Close();
        state.ResumeTiming();
    }
}
BENCHMARK(start_after_a_crash)
    ->Arg(1)
    ->Arg(80'000)
    ->Arg(220'000)
    ->Iterations(3)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zntest
