#include "services/capture/frame_rate_control.h"

#include <gmock/gmock.h>

#include <random>

#include "platform/text/format.h"

namespace zn {
namespace {

using testing::ElementsAre;
using testing::Pair;

constexpr uint16_t kNtsc = 0x110, kPal = 0x210;

struct Wish {
    int size, rate;
};

// Adds all cameras before it sets their rates, as the recorder does.
void plan(FrmRateControl& planner, const std::vector<Wish>& wishes, uint16_t standard = kNtsc) {
    for (size_t i = 0; i < wishes.size(); ++i) {
        ASSERT_TRUE(planner.AddCam(i, wishes[i].rate, standard | wishes[i].size));
    }
    for (size_t i = 0; i < wishes.size(); ++i) planner.SetCamFrm(i, wishes[i].rate, 0);
}

std::string times(int count, const std::string& group) {
    return count ? group + ' ' + times(count - 1, group) : "";
}

TEST(FrmRateControl, Patterns) {
    std::vector<Wish> mixed(16, {2, 1});
    std::fill_n(mixed.begin(), 6, Wish{3, 1});
    std::fill_n(mixed.begin(), 2, Wish{4, 1});
    const struct {
        std::vector<Wish> wishes;
        std::string pattern;
        uint16_t standard = kNtsc;
    } cases[] = {
        {{4, {2, 30}}, times(30, "01 23")},
        {{4, {2, 15}}, times(15, "01 23 45 67")},
        {{{2, 30}, {2, 15}, {2, 10}, {2, 5}}, times(5, "01 23 05 67 01 67 05 27 01 67 05 67")},
        {{4, {4, 7}}, times(4, "00 00 11 11 22 22 33 33 77") + times(3, "00 00 11 11 22 22 33 33")},
        {{4, {3, 15}}, times(15, "00 11 22 33")},
        {{{4, 20}, {2, 20}, {2, 20}}, times(20, "00 00 12")},
        {{4, {2, 25}}, times(25, "01 23"), kPal},
        {{{2, 15}, {4, 15}, {2, 15}, {3, 15}}, times(15, "11 11 33 02")},
        {{{3, 15}, {3, 15}, {2, 15}, {2, 15}}, times(15, "00 11 23 77")},
        {{{4, 8}, {4, 8}, {3, 8}, {3, 8}},
         times(2, "00 00 11 11 22 33 77") + times(6, "00 00 11 11 22 33"),
         kPal},
        {{{2, 20}, {2, 20}, {2, 20}, {3, 20}}, times(19, "33 01 24") + "33 01 27 "},
        {{{4, 7}}, times(4, "00 00 11 11 11 11 11 11 11") + times(3, "00 00 11 11 11 11 11 11")},
        {{{2, 30}, {2, 30}}, times(30, "33 01")},
        {{16, {2, 1}}, "01 23 45 67 89 ab cd ef "},
        {mixed, "00 00 11 11 22 33 44 55 67 89 ab cd ef "},
        {{}, ""},
    };
    for (const auto& [wishes, pattern, standard] : cases) {
        FrmRateControl planner;
        planner.CreatePath(1, wishes.size() == 16 ? 16 : 4);
        plan(planner, wishes, standard);
        int length = -1;
        const uint8_t* bytes = planner.GetPathReg(0, length);
        std::string text;
        for (int i = 0; i < length; ++i) text += platform::format("%02x ", bytes[i]);
        EXPECT_EQ(text, pattern);
    }
}

TEST(FrmRateControl, LargePicturesShareTheFirstPaths) {
    FrmRateControl planner;
    planner.SetMaxCamCnt(6);
    ASSERT_TRUE(planner.CreatePath(4, 4));
    EXPECT_FALSE(planner.CreatePath(4, 4));
    plan(planner, {{2, 30}, {4, 30}, {2, 30}, {3, 30}, {4, 30}, {2, 12}});
    EXPECT_FALSE(planner.AddCam(6, 1, kNtsc | 2));

    std::string paths;
    for (int path = 0; path < 4; ++path) {
        for (const PathCamera& c : planner.path_cameras(path)) {
            paths += platform::format("%d:%d/%d ", c.camera, c.rate, c.max_rate);
        }
        paths += "| ";
    }
    EXPECT_EQ(paths, "1:15/15 4:15/15 | 3:30/30 0:30/30 | 2:30/30 | 5:12/30 | ");

    planner.SetCamRes(5, 352, 288);
    EXPECT_EQ(planner.GetCamVrf(5), 0x1212);
    EXPECT_EQ(planner.GetCamMaxFrm(5), 25);
    EXPECT_EQ(FrmRateControl::GetMaxFrm(704, 576), 6);
    EXPECT_EQ(FrmRateControl::GetMaxFrm(180, 120), 30);
    EXPECT_EQ(FrmRateControl::GetMaxFrm(100, 100), -1);
}

TEST(FrmRateControl, OthersMakeRoomForAFixedCameraAndTheOwnerIsTold) {
    constexpr uint32_t kMessage = 11324;
    std::vector<std::pair<int, int>> told;
    const platform::WindowProc note = {
        [](void* list, platform::HWND, uint32_t message, platform::Param camera,
           platform::Param rate) -> platform::Param {
            if (message == kMessage) static_cast<decltype(told)*>(list)->emplace_back(camera, rate);
            return 0;
        },
        &told};
    platform::register_class(u"owner", 0, platform::kDefaultProc);
    platform::CREATESTRUCT how = {};
    how.class_name = u"owner";

    FrmRateControl planner;
    planner.CreatePath(1, 4);
    plan(planner, {{4, 15}, {2, 15}, {2, 15}, {2, 15}});
    planner.SetOwnerWnd(platform::create_window(how, &note));
    planner.SetEvt(FrmRateControl::kMaxRateChanged, kMessage);
    planner.SetCamFrm(3, 15, 0);
    EXPECT_THAT(told, ElementsAre(Pair(0, 30), Pair(0, 20), Pair(1, 20), Pair(2, 20), Pair(0, 15),
                                  Pair(1, 15), Pair(2, 15)));
    told.clear();
    planner.SetCamFrm(0, 30, 1);
    EXPECT_THAT(told, ElementsAre(Pair(0, 26), Pair(1, 5), Pair(2, 5), Pair(3, 5)));
    EXPECT_EQ(planner.GetCamFrm(0), 26);
    EXPECT_EQ(planner.GetCamFrm(3), 5);
    platform::destroy_window(planner.GetOwnerWnd());
}

// Sizes and rates come from settings, which anybody may have edited.
TEST(FrmRateControl, AnyWishesGiveASecondOfPattern) {
    std::mt19937 random(1);
    for (int run = 0; run < 1000; ++run) {
        FrmRateControl planner;
        planner.CreatePath(1, 15);
        std::vector<Wish> wishes(1 + random() % 6);
        for (Wish& wish : wishes) wish = {int(random() % 6), int(random() % 40) - 2};
        plan(planner, wishes);
        planner.SetCamFrm(0, run % 2 ? INT32_MAX : 1, 1);
        int length = 0;
        planner.GetPathReg(0, length);
        ASSERT_EQ(length, 60);
        ASSERT_LE(planner.GetCamFrm(wishes.size() - 1), 30);
    }
}

}  // namespace
}  // namespace zn
