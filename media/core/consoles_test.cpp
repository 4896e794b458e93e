// A recorder and its consoles, each a program of its own, while consoles are stopped and killed.
#include <gtest/gtest.h>
#include <stdlib.h>
#include <unistd.h>

#include <algorithm>
#include <map>
#include <memory>
#include <random>
#include <thread>
#include <utility>

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "media/core/local/local_source.h"
#include "media/core/model/md_factory.h"
#include "media/core/model/md_proc.h"
#include "media/core/testing/recorder.h"
#include "platform/testing/test_aid.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kKey = 29000;
constexpr ZNGUID kPassport{1, 2, 3, {4}};
constexpr uint64_t kAllCameras = (uint64_t{1} << test::kCameras) - 1;

const zntest::Part recorder_part("recorder", [](zntest::Channel& parent) {
    test::Recorder recorder(kKey);
    recorder.network.PassportReg(&kPassport);
    if (!recorder.Listen()) return parent.say("cannot listen"), 1;
    parent.say(std::to_string(recorder.port()));
    // Frames are numbered by the clock, so that the numbers go on after a restart of the recorder,
    // as times do.
    const std::jthread player([&](std::stop_token stop) {
        while (!stop.stop_requested()) recorder.play(20'000), thr_sleep_ms(1);
    });
    for (int64_t number = hqtime_now_ms();; number = std::max(number + 1, hqtime_now_ms())) {
        recorder.publish(number, 20'000);
        thr_sleep_ms(5);
    }
    return 0;
});

// Checks that every frame is whole, and later than the one before.
class Watcher : public MdProc {
 public:
    Watcher() : MdProc(kProcWatch) {}
    ~Watcher() override { Destroy(); }
    int GetProcType() override { return 2; }
    void ForceStop() override {}
    int onSrcChanged(int count) override {
        for (int i = 0; i < count; ++i) {
            int32_t stream;
            STREAMHDR* header;
            if (!GetSrc()->GetStream(i, stream, header)) continue;
            int64_t& last = last_[{header->kind, stream}];
            const bool is_whole = test::is_whole(stream, header);
            wrong += !is_whole || header->time <= last;
            whole += is_whole;
            last = header->time;
            GetSrc()->ReleaseStream(i);
            ++frames;
        }
        return 1;
    }
    std::atomic<int> frames = 0, wrong = 0, whole = 0;

 private:
    std::map<std::pair<int, int>, int64_t> last_;
};

// A source for the recorder on this PC, or for one on the network when there is a port.
MdSrc* make_source(int port) {
    MdLoc location;
    location.flags = kMediaSource | kMediaLive | (port ? kMediaRemote : kMediaLocal);
    if (port) {
        platform::format(u"127.0.0.1:%d", port).copy(location.addr.text, 255);
    } else {
        location.addr.key = kKey;
    }
    Media* media = nullptr;
    MdFactory().CreateMedia(&location, media);
    return static_cast<MdSrc*>(media);
}

const zntest::Part console_part("console", [](zntest::Channel& parent) {
    while (true) {
        MdSrc* const source = make_source(std::stoi(zntest::part_arguments()[0]));
        Watcher watcher;
        watcher.SetSrc(source, 1);
        if (!source->Connect(kPassport, 10'000)) {
            thr_sleep_ms(10);
            continue;
        }
        while (source->State() == kConnecting) thr_sleep_ms(1);
        source->Start(kAllCameras, 0, 0, kStrmForward, -1);
        source->StartAudio(3);
        watcher.Start(kAllCameras);
        // Reports every 200 frames. When these take two seconds, the outer loop connects anew.
        int seen = 0;
        for (int64_t last = hqtime_now_ms(); hqtime_now_ms() - last < 2000; thr_sleep_ms(1)) {
            if (watcher.frames - seen < 200) continue;
            seen = watcher.frames;
            last = hqtime_now_ms();
            if (!parent.say(watcher.wrong ? "wrong frames" : "fine") || parent.hear().empty())
                return 0;
        }
    }
});

class Show {
 public:
    Show() {
        start_recorder();
        for (int i = 0; i < 6; ++i) start_console(i);
    }

    void start_recorder() {
        recorder_ = std::make_unique<zntest::Process>("recorder");
        port_ = recorder_->hear();
        ASSERT_NE(port_, "cannot listen");
    }

    void start_console(int i) {
        consoles_[i] =
            std::make_unique<zntest::Process>("console", std::vector{i < 3 ? "0" : port_});
    }

    // Expects further frames at every console but `silent`.
    void expect_others_go_on(int silent) {
        for (int round = 0; round < 2; ++round) {
            for (int i = 0; i < 6; ++i) {
                if (i == silent) continue;
                EXPECT_EQ(consoles_[i]->hear(), "fine") << (i < 3 ? "local" : "remote");
                consoles_[i]->say("go on");
            }
        }
    }

    zntest::Process& console(int i) { return *consoles_[i]; }
    void kill_recorder() { recorder_->kill(); }

 private:
    std::unique_ptr<zntest::Process> recorder_;
    std::string port_;
    std::unique_ptr<zntest::Process> consoles_[6];
};

// ZN_CONSOLES=<rounds> makes the tests run longer.
TEST(Consoles, ComeAndGoAndDieWithoutDisturbingEachOther) {
    const char* const rounds = getenv("ZN_CONSOLES");
    std::mt19937 random(4711);
    {
        Show show;
        show.expect_others_go_on(-1);
        for (int round = rounds ? atoi(rounds) : 4; round > 0; --round) {
            const int victim = random() % 6;
            show.console(victim).stop();
            show.expect_others_go_on(victim);
            if (random() % 2) {
                show.console(victim).resume();
            } else {
                show.start_console(victim);  // kills the stopped one
            }
            show.expect_others_go_on(-1);
        }
        show.kill_recorder();
        show.start_recorder();  // while consoles still have the killed recorder's memory open
        for (int i = 3; i < 6; ++i) show.start_console(i);
        show.expect_others_go_on(-1);
    }
    EXPECT_EQ(ShsNewKey(kKey), kKey) << "nothing is left behind";
}

// Takes frames until each camera has shown `wanted`. False when a frame was not whole, or when it
// takes longer than a minute.
bool watch(MdSrc& source, int wanted) {
    int shown[test::kCameras] = {};
    for (int64_t last = hqtime_now_ms(); *std::ranges::min_element(shown) < wanted;) {
        if (hqtime_now_ms() - last > 60'000) return false;
        int count;
        if (!source.WaitStream(count)) thr_sleep_ms(1);
        for (int i = 0; i < count; ++i) {
            int32_t stream;
            STREAMHDR* header;
            if (!source.GetStream(i, stream, header)) continue;
            const bool whole = test::is_whole(stream, header);
            if (header->kind == kStrmVideo) ++shown[stream];
            source.ReleaseStream(i);
            if (!whole) return false;
        }
    }
    return true;
}

constexpr uint32_t kSessionKinds[] = {kMediaLive, kMediaQuery, kMediaBackup, kMediaAdvancedQuery};

// A console that connects and leaves all the time, in all kinds of sessions.
const zntest::Part visitor_part("visitor", [](zntest::Channel& parent) {
    std::mt19937 random(getpid());
    for (bool told = false;;) {
        MdSrcProxyLocal source;
        source.SetAttr(kSessionKinds[random() % 4]);
        if (!source.Connect(kPassport, 0)) continue;
        if (!std::exchange(told, true)) parent.say("is in");
        source.Start(kAllCameras, 0, 0, kStrmForward, -1);
        source.StartAudio(3);
        if (!watch(source, random() % 3)) return parent.say("wrong frames"), 1;
    }
});

const zntest::Part witness_part("witness", [](zntest::Channel& parent) {
    MdSrcProxyLocal source;
    source.SetAttr(std::stoi(zntest::part_arguments()[0]));
    if (!source.Connect(kPassport, 0)) return parent.say("refused"), 1;
    source.Start(kAllCameras, 0, 0, kStrmForward, -1);
    parent.say(watch(source, 5) ? "saw all cameras" : "missed a camera");
    return 0;
});

TEST(Consoles, MayBeStoppedAtAnyMomentAndLeaveAllLocksToTheOthers) {
    const char* const rounds = getenv("ZN_CONSOLES");
    std::mt19937 random(4711);
    zntest::Process recorder("recorder");
    ASSERT_NE(recorder.hear(), "cannot listen");
    for (int round = rounds ? atoi(rounds) : 4; round > 0; --round) {
        std::vector<std::unique_ptr<zntest::Process>> visitors(4), witnesses;
        for (auto& visitor : visitors) visitor = std::make_unique<zntest::Process>("visitor");
        for (auto& visitor : visitors) EXPECT_EQ(visitor->hear(), "is in");
        thr_sleep_ms(random() % 200);
        for (auto& visitor : visitors) visitor->stop();
        for (const uint32_t kind : kSessionKinds) {
            witnesses.push_back(
                std::make_unique<zntest::Process>("witness", std::vector{std::to_string(kind)}));
        }
        for (auto& witness : witnesses) EXPECT_EQ(witness->hear(), "saw all cameras");
    }
}

// A console whose own thread closes and connects while its stream thread takes frames.
const zntest::Part restless_part("restless console", [](zntest::Channel& parent) {
    MdSrc* const source = make_source(std::stoi(zntest::part_arguments()[0]));
    Watcher watcher;
    watcher.SetSrc(source, 1);
    for (int round = 0; round < 20; ++round) {
        if (!source->Connect(kPassport, 10'000)) return parent.say("refused"), 1;
        while (source->State() == kConnecting) thr_sleep_ms(1);
        const int before = watcher.frames;
        watcher.Start(kAllCameras);
        source->Start(kAllCameras, 0, 0, kStrmForward, -1);
        while (watcher.frames < before + 20) thr_sleep_ms(0);
        source->Close();
    }
    parent.say(watcher.whole == watcher.frames ? "fine" : "wrong frames");
    return 0;
});

TEST(Consoles, MayCloseAndConnectWhileFramesAreTaken) {
    zntest::Process recorder("recorder");
    for (const std::string& port : {std::string("0"), recorder.hear()}) {
        EXPECT_EQ(zntest::Process("restless console", {port}).hear(), "fine");
    }
}

}  // namespace
}  // namespace zn
