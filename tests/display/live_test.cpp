#include "client/media/processes/scripted_source.h"
#include "codecs/testing/loaded_codec.h"
#include "media/base/video_formats.h"
#include "tests/display/viewer.h"

namespace zntest {
namespace {

class LiveView : public testing::TestWithParam<uint32_t> {};

bool shows_cameras(Viewer& viewer, int first, int count) {
    return eventually([&] {
        for (int position = 0; position < count; ++position) {
            if (viewer.CameraAt(position) != first + position) return false;
        }
        return true;
    });
}

TEST_P(LiveView, EachViewHoldsItsOwnCameraAndNothingHangsWhenTheRecorderIsKilled) {
    RealRecorder recorder({.cameras = 16, .room_mb = 2000, .on_this_pc = true});
    film_colours(recorder);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Viewer viewer(recorder);
    MdProcWch& watch = viewer.Watch(GetParam());
    viewer.Assign(16);
    EXPECT_TRUE(shows_cameras(viewer, 0, 16));
    viewer.Photograph("live.png");

    viewer.display.SetCurPageDiv(4);
    viewer.display.SetCurSubPage(2);
    EXPECT_EQ(watch.GetSrc()->GetStartCbit(), 0x0F00u);
    const auto time_of_first = [&] {
        const uint8_t* picture;
        utime time = 0;
        viewer.display.GetViewImg(0, picture, nullptr, &time);
        return time;
    };
    const utime before = time_of_first();
    EXPECT_TRUE(eventually([&] { return time_of_first() > before + 500; }));
    EXPECT_TRUE(shows_cameras(viewer, 8, 4));

    recorder.WriteFile("cameras", "9: off\n");
    EXPECT_TRUE(eventually([&] {
        uint32_t state = 0;
        viewer.display.GetCamState({static_cast<int32_t>(watch.GetProcId()), 8}, state);
        return state == kCameraVideoLoss;
    }));

    recorder.Kill();
    viewer.display.RemAllCam();
    EXPECT_TRUE(eventually([&] { return watch.IsStopped(); }));
}

// With shared memory the recorder plays the sound, with a socket the console does. ALSA's "file"
// device stands in for a card. With ZN_SOUND_SECONDS the test listens longer, and reports how often
// the tone broke off.
TEST_P(LiveView, WhatACameraHearsComesOutOfTheSoundCard) {
    RealRecorder recorder({.cameras = 1, .room_mb = 2000, .on_this_pc = true});
    film_a_tone(recorder);
    const std::string heard = recorder.root() + "/heard";
    remove(heard.c_str());
    setenv("ZORVANE_SOUND", ("file:'" + heard + "',raw").c_str(), 1);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Viewer viewer(recorder);
    MdProcWch& watch = viewer.Watch(GetParam());
    watch.SetLocalLive(GetParam() == kMediaLocal);
    viewer.Assign(1);
    ASSERT_TRUE(StartAudioMedia(&watch, 1));
    EXPECT_TRUE(eventually([&] { return !onsets(heard, 20).empty(); }));
    if (const char* seconds = getenv("ZN_SOUND_SECONDS")) {
        std::this_thread::sleep_for(std::chrono::seconds(atoi(seconds)));
        RecordProperty("beginnings", testing::PrintToString(onsets(heard, 20)));
    }
    setenv("ZORVANE_SOUND", "none", 1);
}

// While the screen is busy with one picture, many more arrive, and so does the camera's sound.
TEST(SlowScreen, GetsTheNewestLivePictureNextAndNeverWaitsForSound) {
    for (const char16_t* file : {u"live.enc", u"record.enc"}) {
        const auto encoder = load_codec<Encoder>(file);
        encoder->Create(ScriptedSource::kFormat.resolution);
        ScriptedSource source;
        const auto film = [&](int first, int last) {
            for (int number = first; number <= last; ++number) {
                const auto picture = numbered(frame_size(source.kFormat.resolution), 0, number);
                std::vector<uint8_t> coded(2 * picture.size());
                coded.resize(encoder->Encode(picture.data(), coded.data(), number % 30 == 1));
                if (number % 30 == 1) source.Sound(0, number);
                source.Picture(0, number, coded, encoder->GetTypeId(),
                               encoder->GetFrameType() == 1);
            }
        };
        const std::map<utime, int> comes_meanwhile = {{1, 8}, {8, 597}, {597, 598}, {598, 601}};
        std::vector<utime> shown;
        std::atomic<bool> done = false;
        std::function on_picture = [&](const MdLivePicture& picture) {
            shown.push_back(picture.time);
            EXPECT_TRUE(is_picture(picture.data, picture.time)) << picture.time;
            done = !comes_meanwhile.contains(picture.time);
            if (!done) film(picture.time + 1, comes_meanwhile.at(picture.time));
        };

        MdDisp display;
        MdAud sound;
        sound.Create();
        MdProcWch watch;
        watch.SetSrc(&source, 0);
        watch.SetMdDisp(&display), watch.SetMdAud(&sound), watch.SetDispImgNtf(1);
        watch.SetUserData(reinterpret_cast<Param>(&on_picture));
        watch.SetCbFunc([](MdProc* from, uint32_t id, Param a, Param) {
            if (id == kMdSound) return delete reinterpret_cast<MdSound*>(a);
            (*reinterpret_cast<decltype(on_picture)*>(from->GetUserData()))(
                *reinterpret_cast<const MdLivePicture*>(a));
        });
        film(1, 1);
        ASSERT_TRUE(StartAudioMedia(&watch, 1) && StartMedia(&watch, 1, 0, 0, 1));
        ASSERT_TRUE(eventually([&] { return done.load(); }));
        watch.Destroy();
        EXPECT_EQ(shown, (std::vector<utime>{1, 8, 597, 598, 601}));
    }
}

TEST(LiveSound, ReachesTwoConsolesAndEachStopsItsOwn) {
    RealRecorder recorder({.cameras = 1, .room_mb = 2000, .on_this_pc = true});
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Viewer viewers[] = {Viewer(recorder), Viewer(recorder)};
    std::vector<MdProcWch*> watches;
    for (Viewer& viewer : viewers) {
        watches.push_back(&viewer.Watch(kMediaRemote));
        viewer.Assign(1);
        ASSERT_TRUE(StartAudioMedia(watches.back(), 1));
    }
    for (Viewer& viewer : viewers) {
        EXPECT_TRUE(
            eventually([&] { return viewer.sound.IsPlaying() && !viewer.news().sounds.empty(); }));
    }
    StopAudioMedia(watches[0], 1);
    EXPECT_FALSE(viewers[0].sound.IsPlaying());
    EXPECT_TRUE(viewers[1].sound.IsPlaying());
}

INSTANTIATE_TEST_SUITE_P(, LiveView, testing::Values(kMediaLocal, kMediaRemote), road_name);

}  // namespace
}  // namespace zntest
