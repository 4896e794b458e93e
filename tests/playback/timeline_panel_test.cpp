// The timeline's panel in the console's skin, without a recorder and without its sibling panels.
#include <gtest/gtest.h>

#include "app/panels/status/app_sts.h"
#include "app/panels/timeline/span_kinds.h"
#include "app/panels/timeline/tmln_panel.h"
#include "common/time/utime.h"
#include "gui/controls/calendar/days.h"
#include "gui/controls/hours/tmln_ctrl.h"
#include "gui/engine/engine.h"
#include "gui/engine/frames/frame.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

class TimelineFrame : public Frame {
 public:
    TimelineFrame() : Frame(u"res\\znresprofile_std_plb.xml", u"IDFRM_PLAYBACK") {}
    Panel* OnNewPanel(const char16_t* name) override {
        if (Id(name) == Id(u"IDP_TMLN")) return new TmlnPanel;
        return new EmptyPanel;
    }
};

class TimelinePanel : public testing::Test {
 protected:
    static void Be(ZnApp application) {
        SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, application);
    }
    void SetUp() override {
        Be(kAppPlayback);
        ASSERT_TRUE((new TimelineFrame)->Create());
    }
    void TearDown() override {
        if (GetFrame()) GetFrame()->DestroyWindow();
        Be(kAppPlayback);
    }
};

utime at(int hours) { return CalnDay{5, 1, 2024}.midnight() + hours * kHour; }

PKB_TIMELINE_RSP two_cameras(int shift = 0) {
    return {{{0, {{at(shift - 1), at(shift + 3), {{kRecContinuous}}}}},
             {1, {{at(shift + 8), at(shift + 9), {{kRecMotion}}}}}}};
}

TEST_F(TimelinePanel, AnswersFromItsSpansAndItsCursor) {
    TmlnPanel& panel = *GetTmlnPanel();
    panel.GetTmlnCtrl()->SetCamCount(3);
    panel.SetCurDate(at(0));
    panel.SetCamSel(0b010);
    ASSERT_TRUE(panel.SetTimeline(two_cameras(), 1));
    EXPECT_EQ(panel.GetCurTime(), at(8));
    EXPECT_FALSE(panel.SetTimeline(two_cameras(48), 1));  // a late answer about another day

    const struct {
        uint64_t cameras;
        int forward;
        utime start, end;
    } cases[] = {{0b011, 1, at(8), at(9)},
                 {0b001, 0, at(3), at(0)},
                 {0b100, 1, at(8), at(24) - 1},
                 {0b100, 0, at(8), at(0)}};
    for (const auto& c : cases) {
        utime start = 0, end = 0;
        panel.GetStartTime(c.cameras, start, c.forward);
        panel.GetEndTime(c.cameras, end, c.forward);
        EXPECT_EQ(std::pair(start, end), std::pair(c.start, c.end)) << c.cameras;
    }

    panel.StartNtfUpdate(200);
    TmlnPanel::SetDispTime(at(1));
    panel.SetCurDate(at(24));
    panel.StopNtfUpdate();
    EXPECT_EQ(panel.GetCurTime(), at(32));
}

TEST_F(TimelinePanel, HasOnlyTheCurrentCamerasRowInAWatchConsole) {
    Be(kAppWatch);
    TmlnPanel& panel = *GetTmlnPanel();
    GetAppSts()->SetCurCamId(1);
    panel.SetCamBtn(nullptr);
    panel.SetCurDate(at(0));
    panel.SetTimeline(two_cameras(), 1);
    EXPECT_EQ(panel.GetCamCount(), 1);
    EXPECT_EQ(panel.GetCamSel(), 0b10u);
    EXPECT_EQ(panel.GetCurTime(), at(8));
    utime time = 0;
    EXPECT_TRUE(panel.GetLastTime(0b11, time) && time == at(9));
    EXPECT_FALSE(panel.GetLastTime(0b01, time));
}

}  // namespace
}  // namespace zn
