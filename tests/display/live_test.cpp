#include "tests/display/viewer.h"

namespace zntest {
namespace {

class LiveView : public testing::TestWithParam<uint32_t> {};

bool shows_cameras(Viewer& viewer, int first, int count) {
    return soon([&] {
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
    EXPECT_TRUE(soon([&] { return time_of_first() > before + 500; }));
    EXPECT_TRUE(shows_cameras(viewer, 8, 4));

    recorder.WriteFile("cameras", "9: off\n");
    EXPECT_TRUE(soon([&] {
        uint32_t state = 0;
        viewer.display.GetCamState({static_cast<int32_t>(watch.GetProcId()), 8}, state);
        return state == kViewNoSignal;
    }));

    recorder.Kill();
    viewer.display.RemAllCam();
    EXPECT_TRUE(soon([&] { return watch.IsStopped(); }));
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
            soon([&] { return viewer.sound.IsPlaying() && !viewer.news().sounds.empty(); }));
    }
    StopAudioMedia(watches[0], 1);
    EXPECT_FALSE(viewers[0].sound.IsPlaying());
    EXPECT_TRUE(viewers[1].sound.IsPlaying());
}

INSTANTIATE_TEST_SUITE_P(, LiveView, testing::Values(kMediaLocal, kMediaRemote), road_name);

}  // namespace
}  // namespace zntest
