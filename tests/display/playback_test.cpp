#include <gmock/gmock.h>

#include <filesystem>

#include "common/time/clocks.h"
#include "media/base/video_formats.h"
#include "tests/display/viewer.h"

namespace zntest {
namespace {

using testing::ElementsAre;

constexpr utime kTick = 100;
utime at(int number) { return noon() + number * kTick; }

std::vector<utime> run(int first, int last, int cameras = 1) {
    std::vector<utime> times;
    for (int number = first;; number += last > first ? 1 : -1) {
        times.insert(times.end(), cameras, at(number));
        if (number == last) return times;
    }
}

class Playback : public testing::TestWithParam<uint32_t> {
 protected:
    void Open(const Recordings& recordings = {}) {
        recordings.write();
        ASSERT_TRUE(recorder_.Start()) << recorder_.output();
        viewer_.emplace(recorder_);
        play_ = &viewer_->Play(GetParam());
        viewer_->display.SetCurPageDiv(4);
        viewer_->Assign(recordings.cameras);
    }

    const uint8_t* Picture(int position) {
        const uint8_t* picture = nullptr;
        viewer_->display.GetViewImg(position, picture);
        return picture;
    }

    RealRecorder recorder_{{.cameras = 1, .room_mb = 2000, .on_this_pc = true}};
    std::optional<Viewer> viewer_;
    MdProcPlb* play_ = nullptr;
};

TEST_P(Playback, PlaysEveryPictureForwardsAndBackwards) {
    Open();
    play_->SetSpeed(Pacer::kFastest);
    ASSERT_TRUE(StartMedia(play_, 0b11, at(4), at(25), 1));
    News news = viewer_->WaitForEnd();
    std::ranges::sort(news.times);  // cameras may overtake each other
    EXPECT_EQ(news.times, run(4, 25, 2));
    EXPECT_EQ(news.reason, kMdEndOfStream);
    EXPECT_EQ(play_->GetPlbSts(), MdProcPlb::kStopped);
    for (const int camera : {0, 1}) {
        EXPECT_EQ(viewer_->CameraAt(camera), camera);
        EXPECT_TRUE(is_picture(Picture(camera), 25));
    }
    viewer_->Photograph("playback.png");

    viewer_->on_shown = [&](utime time) {
        EXPECT_TRUE(is_picture(Picture(1), (time - noon()) / kTick));
    };
    ASSERT_TRUE(StartMedia(play_, 0b10, at(25), at(4), 0));
    EXPECT_EQ(viewer_->WaitForEnd().times, run(25, 4));
    viewer_->on_shown = nullptr;

    ASSERT_TRUE(StartMedia(play_, 0b11, at(25), at(4), 0));
    news = viewer_->WaitForEnd();
    std::ranges::sort(news.times);
    EXPECT_EQ(news.times, run(4, 25, 2));
}

// Each request follows the end of the previous one at once, as when a key is held down.
TEST_P(Playback, StepsAndGoesToOnePictureAtATime) {
    Open();
    const auto expect_only = [&](int number) {
        EXPECT_THAT(viewer_->WaitForEnd().times, ElementsAre(at(number)));
        EXPECT_TRUE(is_picture(Picture(1), number)) << number;
    };
    for (int number = 7; number < 13; ++number) {
        ASSERT_TRUE(StepMedia(play_, 0b10, at(number - 1) + 1, at(29), 1, 1));
        expect_only(number);
        ASSERT_TRUE(StepMedia(play_, 0b10, at(number + 11) - 1, at(0), 0, 1));
        expect_only(number + 10);
        ASSERT_TRUE(GotoMedia(play_, 0b10, at(number * 2) - 30, at(29), 1, 0));
        expect_only(number * 2);
    }
}

// Much of the old request is still on its way when the new one is made.
TEST_P(Playback, AJumpDuringPlayShowsNothingOfThePlaceBefore) {
    Open({.seconds = 20});
    for (int round = 0; round < fuzz_rounds(10); ++round) {
        play_->SetSpeed(round % 2 ? Pacer::kFastest : 8);
        ASSERT_TRUE(StartMedia(play_, 0b11, at(100), at(190), 1));
        ASSERT_TRUE(eventually([&] { return viewer_->news().times.size() > round % 20u; }));
        if (round % 4 < 2) StopMedia(play_, kEveryCamera);
        play_->SetSpeed(Pacer::kFastest);
        ASSERT_TRUE(StartMedia(play_, 0b11, at(3), at(12), 1));
        ASSERT_TRUE(
            eventually([&] { return std::ranges::count(viewer_->news().times, at(12)) == 2; }));
        ASSERT_TRUE(eventually([&] {
            const News news = viewer_->news();
            return news.end_id == kMdEndedWithNext && news.end->next_time == at(13);
        }));
        News news = viewer_->WaitForEnd();
        news.times.erase(news.times.begin(), std::ranges::find(news.times, at(3)));
        std::ranges::sort(news.times);
        ASSERT_EQ(news.times, run(3, 12, 2)) << round;
    }
}

TEST_P(Playback, NoSpeedIsFasterThanItSays) {
    Open();
    for (const auto& [speed, pictures, ms] : {std::tuple{0, 5, 500},
                                              {2, 10, 500},
                                              {4, 20, 500},
                                              {6, 24, 400},
                                              {8, 24, 300},
                                              {-2, 2, 400},
                                              {-4, 1, 400},
                                              {-6, 1, 600},
                                              {-8, 1, 800}}) {
        play_->SetSpeed(speed);
        const int64_t start = hqtime_now_ms();
        ASSERT_TRUE(StartMedia(play_, 0b10, at(0), at(pictures), 1));
        EXPECT_EQ(viewer_->WaitForEnd().times.back(), at(pictures));
        EXPECT_GE(hqtime_now_ms() - start, ms - 1) << speed;
    }
}

// Showing a picture takes eight times as long as the speed allows.
TEST_P(Playback, ASlowScreenLosesPicturesButNotTheLast) {
    Open({.seconds = 6});
    viewer_->on_shown = [&](utime time) {
        EXPECT_TRUE(is_picture(Picture(play_->GetLastDispCamId()), (time - noon()) / kTick));
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    };
    play_->SetSpeed(8);
    for (const auto& [from, to] : {std::pair{0, 58}, {58, 1}}) {
        ASSERT_TRUE(StartMedia(play_, 0b11, at(from), at(to), from < to));
        const std::vector<utime> times = viewer_->WaitForEnd().times;
        RecordProperty(from < to ? "forwards" : "backwards", times.size());
        EXPECT_LT(times.size(), run(from, to, 2).size());
        EXPECT_EQ(std::ranges::count(times, at(to)), 2);
    }
}

TEST_P(Playback, AdjustsOnlyTheFullViewAndPutsItBack) {
    Open();
    GotoMedia(play_, 0b10, at(5), 0, 1, 0);
    viewer_->WaitForEnd();
    play_->SetImgAdjVal(kAdjBrightness, 3);
    EXPECT_TRUE(is_picture(Picture(1), 5));

    viewer_->display.FullView(1);
    play_->UpdateAdjImg(0);
    const uint8_t brighter = Picture(1)[0];
    EXPECT_GT(brighter, 120);
    play_->SetImgAdjVal(kAdjBrightness, 6);
    play_->SetImgAdjVal(kAdjBrightness, 3);
    EXPECT_EQ(Picture(1)[0], brighter);

    GotoMedia(play_, 0b10, at(6), 0, 1, 0);
    viewer_->WaitForEnd();
    EXPECT_GT(Picture(1)[0], brighter);
    play_->UpdateAdjImg(1);
    EXPECT_TRUE(is_picture(Picture(1), 6));
}

TEST_P(Playback, AQueryHandsOverEveryPictureOrThoseWhereSomethingMoves) {
    constexpr int kMovesFrom = 40;
    Open({.cameras = 1, .seconds = 6, .film = [](int number) {
              return std::vector<uint8_t>(vdf_calc_size(Recordings().format),
                                          number >= kMovesFrom && number % 2 ? 200 : 60);
          }});
    MdProcQry& query = viewer_->Query(GetParam());
    query.SetCam(1);
    query.SetQryType(MdProcQry::kQryEveryPicture);
    ASSERT_TRUE(StartMedia(&query, 1, at(3), at(22), 1));
    EXPECT_EQ(viewer_->WaitForEnd().times, run(3, 22));

    uint8_t row[] = {1, 1};
    uint8_t* const rows[] = {row, row};
    const MdProcQry::ZoneValue on{0, 1};
    const MdProcQry::ZoneBlocks blocks{0, rows, 2, 2};
    query.SetQryType(MdProcQry::kQryObjects);
    EXPECT_FALSE(query.SetQryParam(MdProcQry::kQryZone, 1, &on));
    EXPECT_TRUE(query.SetQryParam(MdProcQry::kQryZone, 0, &on));
    EXPECT_TRUE(query.SetQryParam(MdProcQry::kQryBlocks, 0, &blocks));
    ASSERT_TRUE(StartMedia(&query, 1, at(0), at(59), 1));
    const std::vector<utime> hits = viewer_->WaitForEnd().times;
    ASSERT_THAT(hits, testing::SizeIs(testing::AnyOf(1, 2)));
    EXPECT_GT(hits.back(), at(kMovesFrom));
}

TEST_P(Playback, NothingHangsWhenTheRecorderIsKilled) {
    Open({.seconds = 30});
    viewer_->sound.AssignCam({static_cast<int32_t>(play_->GetProcId()), 0});
    ASSERT_TRUE(StartAudioMedia(play_, 0b01));
    const auto plays_from = [&](int number) {
        const News news = viewer_->news();
        return viewer_->sound.IsPlaying() && play_->IsStart() && !news.times.empty() &&
               news.times.back() > at(number + 1);
    };
    for (const int number : {0, 100}) {  // the sound stays chosen
        ASSERT_TRUE(StartMedia(play_, 0b11, at(number), 0, 1));
        ASSERT_TRUE(eventually([&] { return plays_from(number); }))
            << number << ": " << viewer_->news().times.size() << " pictures, "
            << viewer_->news().sounds.size() << " sounds, end " << viewer_->news().end_id << ", "
            << viewer_->news().reason << "\n"
            << recorder_.output();
    }
    recorder_.Kill();
    play_->SetSpeed(-8);
    StopMedia(play_, kEveryCamera);
    EXPECT_TRUE(eventually([&] { return play_->IsStopped(); }));
    EXPECT_FALSE(viewer_->sound.IsPlaying());
    GotoMedia(play_, 0b11, at(3), 0, 1, 0);
}

class PlaybackWithSound : public Playback {};

// The output's file grows as the sound is heard, so its length tells when a picture was shown.
// ZN_SOUND_SECONDS sets the length for a long run.
TEST_P(PlaybackWithSound, SoundAndPictureKeepTogether) {
    const char* setting = getenv("ZN_SOUND_SECONDS");
    const int seconds = setting ? atoi(setting) : 7;
    const std::string heard = recorder_.root() + "/heard";
    Open({.seconds = seconds});
    setenv("ZORVANE_SOUND", heard.c_str(), 1);
    // For each camera, how many samples had been heard when the picture of a time was shown.
    std::map<utime, int64_t> seen[2];
    viewer_->on_shown = [&](utime time) {
        std::error_code none;
        const int64_t bytes = std::filesystem::file_size(heard, none);
        seen[play_->GetLastDispCamId()][time - noon()] = none ? 0 : bytes / 4;
    };
    viewer_->sound.AssignCam({static_cast<int32_t>(play_->GetProcId()), 0});
    // Sound begins with the first whole second after the first picture: the first tone is not
    // heard.
    const int count = (seconds - 1) / 3;
    // How much later than each tone its picture came, the last tone first. Takes the worse of the
    // two cameras.
    std::vector<int64_t> late_ms;
    const auto is_together = [&] {
        return !late_ms.empty() && std::min(std::abs(late_ms[0]), std::abs(late_ms[1])) < 400;
    };
    // A PC that stands still for a moment may lose a tone, or delay pictures. Then this plays once
    // more.
    for (int left = 3; left > 0 && !is_together(); --left) {
        std::filesystem::remove(heard);
        for (auto& pictures : seen) pictures.clear();
        late_ms.clear();
        ASSERT_TRUE(StartAudioMedia(play_, 1));
        ASSERT_TRUE(StartMedia(play_, 0b11, at(0), noon() + seconds * kSecond, 1));
        for (int minutes = 0; minutes < seconds / 60; ++minutes)
            eventually([&] { return viewer_->news().end; });
        const News news = viewer_->WaitForEnd();
        ASSERT_EQ(news.times.back(), at(seconds * 10 - 1));
        RecordProperty("pictures", news.times.size());
        ASSERT_EQ(news.sounds.size(), 2u);
        EXPECT_TRUE(news.sounds[0].playing && !news.sounds[1].playing &&
                    news.sounds[1].camera == 0);
        const std::vector<int64_t> tones = onsets(heard, 500);
        if (std::ssize(tones) < count) continue;
        for (int i = 0; i < count; ++i) {
            const utime time = (count - i) * 3 * kSecond;
            int64_t& worst = late_ms.emplace_back();
            for (const auto& pictures : seen) {
                const auto picture = pictures.lower_bound(time);
                ASSERT_NE(picture, pictures.end());
                const int64_t late = (picture->second - tones.end()[-i - 1]) * 1000 / kSampleRate -
                                     (picture->first - time);
                if (std::abs(late) > std::abs(worst)) worst = late;
            }
        }
    }
    setenv("ZORVANE_SOUND", "none", 1);
    ASSERT_TRUE(is_together()) << testing::PrintToString(late_ms);
    RecordProperty("tones", late_ms.size());
    RecordProperty("beyond_100_ms",
                   std::ranges::count_if(late_ms, [](int64_t ms) { return std::abs(ms) > 100; }));
    RecordProperty("last_ms", late_ms.at(0));
    RecordProperty("earliest_ms", std::ranges::min(late_ms));
    RecordProperty("latest_ms", std::ranges::max(late_ms));
}

INSTANTIATE_TEST_SUITE_P(, Playback, testing::Values(kMediaLocal, kMediaRemote), road_name);
INSTANTIATE_TEST_SUITE_P(, PlaybackWithSound,
                         testing::Values(kMediaLocal, kMediaRemote, kMediaBackupDatabase),
                         road_name);

}  // namespace
}  // namespace zntest
