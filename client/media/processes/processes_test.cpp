// Tests the sound output, and the media processes with a source that sends what no healthy recorder
// would. The rest is in tests/display.
#include <gtest/gtest.h>

#include "client/media/display/display.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/scripted_source.h"
#include "client/media/processes/watch_process.h"
#include "client/media/sound/audio_output.h"
#include "client/session/test_peer.h"
#include "media/base/video_formats.h"

namespace zn {
namespace {

using Bytes = std::vector<uint8_t>;
using zntest::eventually;
using zntest::ScriptedSource;

constexpr VIDDATFMT kFormat = ScriptedSource::kFormat;
constexpr ZNGUID kCodec{1, 2, 3, {4}};

template <class Process>
struct Rig : Process {
    explicit Rig(MdDisp& display) {
        this->SetSrc(source, 1);
        this->SetMdDisp(&display);
        if (display.GetPageCount() == 0) display.SetCurPage(display.AddPage(u"", 0));
        const MdDisp::AssignInfo record{
            .page = 0, .camera = {static_cast<int32_t>(this->GetProcId()), 2}, .index = 0};
        display.AssignCam(&record, 1);
        this->SetCbFunc([](MdProc* self, uint32_t id, Param a, Param b) {
            static_cast<Rig*>(self)->Note(id, a, b);
        });
    }
    ~Rig() override { this->Destroy(); }

    void Note(uint32_t id, Param a, Param b) {
        if (id == kMdSound) {
            const std::unique_ptr<MdSound> sound(reinterpret_cast<MdSound*>(a));
            heard = sound->playing ? sound->camera : -sound->camera;
        } else if (id == kMdEnded) {
            delete reinterpret_cast<MdEnd*>(a);
            reason = b;
        }
    }

    ScriptedSource* const source = new ScriptedSource;
    std::atomic<int> heard = 0, reason = 1;
};

utime shown_time(MdDisp& display) {
    const uint8_t* picture;
    utime time = 0;
    display.GetViewImg(0, picture, nullptr, &time);
    return time;
}

template <class Process>
void expect_short_pictures_dropped() {
    MdDisp display;
    Rig<Process> watch(display);
    watch.source->Picture(2, 10, Bytes(vdf_calc_size(kFormat)), {});
    watch.source->Picture(2, 20, Bytes(vdf_calc_size(kFormat) - 1), {});
    StartMedia(&watch, 0b100, 0, 0, 1);
    ASSERT_TRUE(eventually([&] { return shown_time(display) != 0; }));
    watch.Destroy();
    EXPECT_EQ(shown_time(display), 10);
}

TEST(Watch, ARawPictureThatIsTooShortIsDropped) {
    expect_short_pictures_dropped<MdProcWch>();
    expect_short_pictures_dropped<MdProcIPWch>();
}

TEST(Watch, TheSoundOutputStaysWithWhoeverTookItLast) {
    MdAud output;
    output.Create();
    MdDisp display;
    Rig<MdProcWch> first(display), second(display);
    first.SetLocalLive(1);
    EXPECT_FALSE(first.SetAudPlay(0b100));
    first.SetLocalLive(0);
    for (Rig<MdProcWch>* watch : {&first, &second}) {
        watch->SetMdAud(&output);
        StartMedia(watch, 0b100, 0, 0, 1);
        StartAudioMedia(watch, 0b1100);
        EXPECT_EQ(watch->GetAudPlay(), 0b100u);
    }
    second.source->Sound(2, 1000);
    second.source->Picture(2, 1000, Bytes(10), kCodec);
    ASSERT_TRUE(eventually([&] { return second.heard == 2; }));
    StopAudioMedia(&first, kEveryCamera);
    EXPECT_TRUE(output.IsPlaying());
    StopAudioMedia(&second, kEveryCamera);
    EXPECT_FALSE(output.IsPlaying());
    EXPECT_EQ(second.heard, -2);
}

TEST(Playback, GivesUpWhenAKeyFrameNeverComes) {
    MdDisp display;
    Rig<MdProcPlb> play(display);
    play.SetForceStopFrame(5);
    StartMedia(&play, 0b100, 9000, 0, 0);
    for (int i = 0; i < 6; ++i) play.source->Picture(2, 9000 - i, Bytes(10), kCodec, false);
    EXPECT_TRUE(eventually([&] { return play.reason == kMdEndTooManyFrames; }));
}

TEST(SoundOutput, SilenceFitsTheWidthOfTheSamples) {
    static std::atomic<int> silence[2] = {-1, -1};
    MdAud outputs[2];
    for (const int wide : {0, 1}) {
        outputs[wide].Create();
        outputs[wide].SetFormat({8000, 1, static_cast<uint8_t>(8 << wide)});
        outputs[wide].SetCbFunc(
            [](std::span<uint8_t> second, int, Param which) {
                silence[which] = second.back();
                return true;
            },
            wide);
        EXPECT_TRUE(outputs[wide].Play() && !outputs[wide].Play());
    }
    EXPECT_TRUE(eventually([] { return silence[0] == 0x80 && silence[1] == 0; }));
}

}  // namespace
}  // namespace zn
