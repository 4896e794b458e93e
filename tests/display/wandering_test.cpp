// A user who wanders at random through recordings that are as untidy as real ones, changes his mind
// at any moment, and pulls at the window meanwhile. ZN_FUZZ sets the number of rounds.
#include <gmock/gmock.h>

#include <random>

#include "store/blockdb/formats.h"
#include "tests/display/viewer.h"

namespace zntest {
namespace {

constexpr int kCameras = 3, kSeconds = 24, kPictures = kSeconds * 10;

// In the middle, all cameras pause for two hours.
utime time_of(int camera, int number) {
    return noon() + number * 100 + camera * 7 + (number >= kPictures / 2 ? 2 * kHour : 0);
}
int number_at(utime time) { return (time - noon()) % kHour / 100; }
bool is_recorded(int camera, int number) { return (number / 10 + 2 * camera) % 7 < 5; }

// Gaps, events, and changes of size and of video standard.
bool untidy(int camera, int number, tagZNBFRAME& frame) {
    constexpr uint16_t kSizes[] = {0x1112, 0x1111, 0x1212, 0x1114};
    const int second = number / 10;
    frame.time = time_of(camera, number);
    frame.video.resolution = kSizes[(second / 4 + camera) % 4];
    if ((second + camera) % 5 < 2) frame.type = kRecMotion;
    return is_recorded(camera, number);
}

std::vector<utime> recorded(uint64_t cameras, utime from, utime to) {
    std::vector<utime> times;
    for (int number = 0; number < kPictures; ++number) {
        for (int camera = 0; camera < kCameras; ++camera) {
            const utime time = time_of(camera, number);
            if (cameras >> camera & 1 && is_recorded(camera, number) && time >= from && time <= to)
                times.push_back(time);
        }
    }
    return times;
}

class Wandering : public testing::TestWithParam<uint32_t> {
 protected:
    enum Move { kForwards, kBackwards, kStep, kStepBack, kGoTo, kMoves };

    void Open(const Recordings& recordings) {
        recordings.write();
        ASSERT_TRUE(recorder_.Start()) << recorder_.output();
        viewer_.emplace(recorder_);
        play_ = &viewer_->Play(GetParam());
        viewer_->Assign(kCameras);
    }

    bool ShowsRightPicture(utime time) {
        const uint8_t* picture = nullptr;
        viewer_->display.GetViewImg(play_->GetLastDispCamId(), picture);
        return is_picture(picture, number_at(time));
    }

    // Makes the request, and returns the times of the pictures that it should bring.
    std::vector<utime> Ask(Move move, uint64_t cameras, utime from, utime to) {
        std::vector<utime> times = recorded(cameras, from, to);
        const bool forward = move != kBackwards && move != kStepBack;
        if (!forward) std::swap(from, to);
        if (move == kForwards || move == kBackwards) {
            EXPECT_TRUE(StartMedia(play_, cameras, from, to, forward));
            return times;
        }
        // For a go-to, `to` is no limit.
        if (move == kGoTo) times = recorded(cameras, from, INT64_MAX);
        EXPECT_TRUE(move == kGoTo ? GotoMedia(play_, cameras, from, 0, 1, 0)
                                  : StepMedia(play_, cameras, from, to, forward, 1));
        return times.empty() ? times : std::vector{forward ? times.front() : times.back()};
    }

    void PullAtTheWindow() {
        constexpr int kDivisions[] = {4, 6, 9, 13, 16}, kSides[] = {0, 1, 2, 5, 17, 333, 600};
        const RECT whole = platform::window_rect(viewer_->window.m_hWnd);
        viewer_->display.SetCurPageDiv(kDivisions[Below(5)]);
        viewer_->display.SetDispRect(
            platform::CRect({whole.left, whole.top}, SIZE{kSides[Below(7)], kSides[Below(7)]}));
    }

    // Stops the request after a moment, when it is somewhere on its way.
    void ChangeMind() {
        std::this_thread::sleep_for(std::chrono::microseconds(Below(20'000)));
        play_->SetSpeed(Below(9) * 2 - 8);
        PullAtTheWindow();
        StopMedia(play_, kEveryCamera);
        ASSERT_TRUE(play_->WaitStopped(60'000));
        viewer_->ForgetNews();
    }

    int Below(int limit) { return random_() % limit; }

    std::mt19937 random_{1};
    RealRecorder recorder_{{.cameras = 1, .room_mb = 2000, .on_this_pc = true}};
    std::optional<Viewer> viewer_;
    MdProcPlb* play_ = nullptr;
};

TEST_P(Wandering, EveryRequestBringsJustItsPicturesAndEnds) {
    Open({.cameras = kCameras, .seconds = kSeconds, .vary = untidy});
    viewer_->on_shown = [&](utime time) { EXPECT_TRUE(ShowsRightPicture(time)) << time - noon(); };
    for (int round = 0; round < fuzz_rounds(100) && !HasFailure(); ++round) {
        const auto move = static_cast<Move>(Below(kMoves));
        const uint64_t cameras = 1 + Below(7);
        // After the last pictures, a go-to would find what the recorder films today.
        const int first = Below(kPictures + (move == kGoTo ? 0 : 10)) - 5,
                  last = first + 1 + Below(30);
        const bool patient = Below(2);
        play_->SetSpeed(patient ? Pacer::kFastest : Below(9) * 2 - 8);
        const std::vector<utime> expected =
            Ask(move, cameras, time_of(0, first) + Below(20), time_of(0, last) + 50);
        PullAtTheWindow();
        if (!patient) {
            ChangeMind();
            continue;
        }
        SCOPED_TRACE(testing::Message() << "round " << round << ", move " << move << ", cameras "
                                        << cameras << ", " << first << " to " << last);
        EXPECT_THAT(viewer_->WaitForEnd().times, testing::UnorderedElementsAreArray(expected));
    }
}

TEST_P(Wandering, DamageReachesNoFurtherThanTheNextKeyFrame) {
    const auto is_damaged = [](int number) { return number / 10 % 2 == 0; };
    Open({.cameras = 1, .seconds = 12, .damage = [&](int number, std::span<uint8_t> coded) {
              const int bytes = is_damaged(number) && number % 10 == number / 20 ? 8 : 0;
              for (int i = 0; i < bytes; ++i) coded[Below(coded.size())] = random_();
          }});
    int whole = 0;
    viewer_->on_shown = [&](utime time) {
        whole += !is_damaged(number_at(time)) && ShowsRightPicture(time);
    };
    play_->SetSpeed(Pacer::kFastest);
    for (const Move move : {kForwards, kBackwards}) {
        Ask(move, 1, noon(), noon() + 12 * kSecond);
        viewer_->WaitForEnd();
        EXPECT_EQ(std::exchange(whole, 0), 60) << move;
    }
}

INSTANTIATE_TEST_SUITE_P(, Wandering,
                         testing::Values(kMediaLocal, kMediaRemote, kMediaBackupDatabase),
                         road_name);

}  // namespace
}  // namespace zntest
