#include "media/core/model/md_proc.h"

#include <gtest/gtest.h>

#include "common/sync/threads.h"
#include "media/core/model/md_factory.h"

namespace zn {
namespace {

class CountingProc : public MdProc {
 public:
    CountingProc() : MdProc(kProcWatch) {}
    ~CountingProc() override { Destroy(); }
    int GetProcType() override { return 2; }
    void ForceStop() override {}
    int onSrcChanged(int count) override { return frames += count, 1; }
    std::atomic<int> frames = 0;
};

// A source that always has another frame while a camera is started.
class EndlessFrames : public EndlessSource {
 public:
    EndlessFrames() { ++alive; }
    ~EndlessFrames() override {
        EXPECT_FALSE(asked) << "the stream thread still uses it";
        --alive;
    }
    uint32_t State() override { return kConnected; }
    int Connect(ZNGUID, int64_t) override { return 1; }
    void Close() override {}
    int QueryInfo(MEDINFO*) override { return 0; }
    int QueryStreamFmt(int32_t, STREAMFMT*) override { return 0; }
    int Query(uint64_t, int64_t, int64_t, strmdir, int32_t) override { return 0; }
    int Start(uint64_t cameras, int64_t, int64_t, strmdir, int32_t) override {
        started_ |= cameras;
        return 1;
    }
    int StartAudio(uint64_t) override { return 0; }
    int Stop(uint64_t cameras) override {
        started_ &= ~cameras;
        return 1;
    }
    int StopAudio(uint64_t) override { return 0; }
    int Pause(uint64_t) override { return 1; }
    int Step(uint64_t, int64_t, int64_t, strmdir, int, int32_t) override { return 0; }
    int GoTo(uint64_t, int64_t, int64_t, int, int) override { return 0; }
    int WaitStream(int& count) override {
        asked = true;
        thr_sleep_ms(1);
        asked = false;
        return count = started_ ? 1 : 0;
    }
    int GetStream(int, int32_t&, STREAMHDR*&) override { return 0; }
    void ReleaseStream(int) override {}
    void EmptyStream() override {}
    std::atomic<bool> asked = false;
    static inline int alive = 0;
};

TEST(MdProc, StreamsWhileACameraIsStartedAndEndsBeforeItsSource) {
    auto process = std::make_unique<CountingProc>();
    const uint32_t id = process->GetProcId();
    EXPECT_GE(id, 1000u);
    EXPECT_EQ(CountingProc().GetProcId(), id + 1);
    EXPECT_EQ(process->Start(1), 0) << "no source yet";
    auto* const source = new EndlessFrames;
    EXPECT_EQ(process->SetSrc(source, 1), 1);
    EXPECT_EQ(process->Start(0), 0);

    source->Start(3, 0, 0, kStrmForward, -1);
    EXPECT_EQ(process->Start(3), 1);
    EXPECT_EQ(process->SetSrc(nullptr, 1), 0) << "it runs";
    while (process->frames == 0) thr_sleep_ms(1);
    process->Stop(1);
    EXPECT_TRUE(process->IsStart());
    process->Stop(2);
    EXPECT_EQ(process->GetState(), kProcStopped);
    while (!process->IsStopped()) thr_sleep_ms(1);

    source->Start(1, 0, 0, kStrmForward, -1);
    process->Start(1);
    process.reset();  // while it streams
    EXPECT_EQ(EndlessFrames::alive, 0);
}

TEST(MdProc, ASourceIsReplacedWhenTheStreamThreadHasLeftIt) {
    CountingProc process;
    for (int i = 0; i < 20; ++i) {
        auto* const source = new EndlessFrames;
        ASSERT_EQ(process.SetSrc(source, 1), 1);
        source->Start(1, 0, 0, kStrmForward, -1);
        process.Start(1);
        while (!source->asked) thr_sleep_ms(0);
        process.Stop();
    }
}

// Starts frames without an end, and waits for the first one.
void stream_to(CountingProc& process) {
    auto* const source = new EndlessFrames;
    process.SetSrc(source, 1);
    source->Start(1, 0, 0, kStrmForward, -1);
    process.Start(1);
    while (process.frames == 0) thr_sleep_ms(1);
}

// Playback stops itself this way at the end of its stream.
TEST(MdProc, EndsWhileItsOwnThreadStopsIt) {
    struct Stopping : CountingProc {
        ~Stopping() override { Destroy(); }
        int onSrcChanged(int) override {
            ++frames;
            while (IsStart()) thr_sleep_ms(1);
            thr_sleep_ms(50);  // until Destroy waits for us
            Stop();
            return 0;
        }
    } process;
    stream_to(process);
}

// The stream thread works in passes, usually from a Start to a Stop. Stop first calls onStopStream,
// and only then lets the pass end.
TEST(MdProc, APassEndsOnlyAfterOnStopStream) {
    struct Hearing : CountingProc {
        ~Hearing() override { Destroy(); }
        void onStopStream(uint64_t) override {
            if (!has_ended) has_ended = WaitStopped(50);
        }
        std::optional<bool> has_ended;
    } process;
    stream_to(process);
    process.Stop(1);
    EXPECT_EQ(process.has_ended, false);
}

TEST(MdFactory, KnowsTheDefaultLocationsAndAsksOthersForTheRest) {
    MdFactory factory;
    EXPECT_EQ(factory.ScanMedia(kMediaLive), 1);
    ASSERT_EQ(factory.LocCount(), 2);
    EXPECT_EQ(factory.Loc(0)->addr.key, 29000);
    EXPECT_EQ(std::u16string(factory.Loc(1)->addr.text), u"127.0.0.1:12000");
    factory.ScanMedia(kMediaLocal);
    EXPECT_EQ(factory.LocCount(), 1);

    Media* media = nullptr;
    ASSERT_EQ(factory.CreateMedia(0, media), 1);
    EXPECT_EQ(media->GetAttr(), 0x10110000u);
    delete media;
    EXPECT_EQ(factory.CreateMedia(1, media), 0);
    EXPECT_EQ(media, nullptr);

    const MdFactory::CreateCallback make = [](const MdLoc* location, Media*& made) -> int {
        if (!(location->flags & kMediaPackage)) return 0;
        made = new EndlessFrames;
        return 1;
    };
    EXPECT_EQ(MdFactory::AddMdcCbFunc(make) * 10 + MdFactory::AddMdcCbFunc(make), 10);
    MdLoc package;
    package.flags = kMediaPackage;
    EXPECT_EQ(factory.CreateMedia(&package, media), 1);
    delete media;
    EXPECT_EQ(MdFactory::RemMdcCbFunc(make) * 10 + MdFactory::RemMdcCbFunc(make), 10);
}

}  // namespace
}  // namespace zn
