#include "server/engine/scheduling/camera_events.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

constexpr uint32_t kAllEvents = kRecMotion | kRecAlarm | kRecPos | kRecObjectWatch;

// Four cameras with a picture. Every source is linked to camera 0, for 5 seconds.
class CameraEventsTest : public testing::Test {
 protected:
    CameraEventsTest() {
        for (int i = 0; i < 4; i++) {
            events.Enable(i, true, 0);
            events.SetVideoLoss(i, false, 0);
            events.Allow(i, kRecContinuous | kAllEvents, 0);
            for (EventKind kind :
                 {kEventMotion, kEventAlarmIn, kEventObjectWatch, kEventVideoLoss}) {
                events.sources(kind).setups[i] = {.post_seconds = 5, .cameras = 1};
            }
        }
    }
    uint32_t type(int camera, int64_t now = 0) { return events.Decide(camera, now, source); }

    CameraEvents events;
    int source = -1;
};

TEST_F(CameraEventsTest, TheHigherEventRecords) {
    EXPECT_TRUE(events.Raise(kEventMotion, 1, 0));
    EXPECT_FALSE(events.Raise(kEventObjectWatch, 1, 0));  // an equal one does not take over
    EXPECT_EQ(type(0), kRecMotion);
    events.SetPos(7, true, 0);
    EXPECT_EQ(type(0), kRecPos);
    EXPECT_TRUE(events.Raise(kEventAlarmIn, 2, 0));
    EXPECT_FALSE(events.Raise(kEventMotion, 1, 0));
    EXPECT_EQ(type(0), kRecAlarm);
    EXPECT_EQ(source, 2);

    EXPECT_TRUE(events.SetVideoLoss(3, true, 0));
    EXPECT_FALSE(events.Raise(kEventAlarmIn, 2, 0));
    EXPECT_EQ(type(0), kRecVideoLoss);

    events.sources(kEventAlarmIn).emergency = 1 << 2;
    EXPECT_TRUE(events.Raise(kEventAlarmIn, 2, 0));
    EXPECT_EQ(type(0), kRecAlarm);
    EXPECT_EQ(events.emergency_cameras(), 1u);

    events.SetInstant(0, true, 0);
    EXPECT_FALSE(events.Raise(kEventAlarmIn, 2, 0));
    EXPECT_EQ(type(0), kRecInstant);
    EXPECT_EQ(events.emergency_cameras(), 0u);
}

TEST_F(CameraEventsTest, AnEventLastsFromItsLastSign) {
    events.Allow(0, kRecPrealarm | kRecObjectWatch, 0);
    events.sources(kEventObjectWatch).emergency = 1;
    EXPECT_FALSE(events.Raise(kEventMotion, 0, 0));  // not on the schedule
    EXPECT_TRUE(events.Raise(kEventObjectWatch, 0, 0));
    EXPECT_FALSE(events.Raise(kEventObjectWatch, 0, 3000));
    EXPECT_EQ(type(0, 7999), kRecObjectWatch);
    EXPECT_EQ(type(0, 8000), kRecPrealarm);
    EXPECT_EQ(events.emergency_cameras(), 0u);
    EXPECT_FALSE(events.has_events());

    events.Raise(kEventObjectWatch, 0, 9000);
    events.Allow(0, 0, 9000);
    EXPECT_EQ(type(0, 9000), kRecNone);
}

TEST_F(CameraEventsTest, NeighboursRecordWhileACameraIsGone) {
    events.sources(kEventVideoLoss).setups[4] = {.cameras = 1, .beep = true};
    events.Enable(4, true, 0);
    EXPECT_EQ(type(4), kRecNone);  // nobody has seen its picture yet
    EXPECT_EQ(type(0), kRecContinuous);
    EXPECT_FALSE(events.SetVideoLoss(4, true, 0));
    EXPECT_EQ(type(0, 99'000), kRecVideoLoss);
    EXPECT_FALSE(events.beeps_for_video_loss()) << "it may still be connecting";
    events.TakeOverdue(99'000);
    EXPECT_TRUE(events.beeps_for_video_loss());

    events.SetVideoLoss(3, true, 0);
    events.SetVideoLoss(4, false, 0);
    EXPECT_EQ(type(3), kRecNone);
    EXPECT_EQ(type(0), kRecVideoLoss);
    EXPECT_EQ(source, 3);
    events.Enable(3, false, 0);
    EXPECT_EQ(type(0), kRecContinuous);
    EXPECT_FALSE(events.beeps_for_video_loss());
}

TEST_F(CameraEventsTest, ACameraThatStartsSlowlyIsNoLossAndADeadOneIsToldOnce) {
    constexpr int kSlow = 4, kDead = 5, kOff = 6;
    for (const int camera : {kSlow, kDead, kOff}) events.Enable(camera, camera != kOff, 0);
    for (const int camera : {kSlow, kDead, kOff})
        EXPECT_FALSE(events.SetVideoLoss(camera, true, 2000));
    EXPECT_EQ(events.TakeOverdue(30'000), 0u);
    events.SetVideoLoss(kSlow, false, 40'000);
    EXPECT_EQ(events.TakeOverdue(62'000), 1u << kDead);
    EXPECT_TRUE(events.SetVideoLoss(kSlow, true, 70'000));
    EXPECT_EQ(events.TakeOverdue(999'000), 0u);

    events.SetVideoLoss(kSlow, false, 1'000'000);
    EXPECT_FALSE(events.SetVideoLoss(kSlow, true, 1'001'000, true)) << "it has another address";
    EXPECT_EQ(events.TakeOverdue(1'062'000), 1u << kSlow);
}

TEST_F(CameraEventsTest, ACameraThatIsSwitchedOffEndsItsMotionButNoAlarm) {
    events.Raise(kEventMotion, 2, 0);
    events.Enable(2, false, 0);
    EXPECT_EQ(type(0), kRecContinuous);
    events.Raise(kEventAlarmIn, 3, 0);
    events.Enable(3, false, 0);
    EXPECT_EQ(type(0), kRecAlarm);
}

TEST_F(CameraEventsTest, ACameraJoinsWhatGoesOn) {
    events.sources(kEventAlarmIn).setups[1].cameras = 0b111;
    events.SetInstant(1, true, 0);
    events.Enable(2, false, 0);
    events.Raise(kEventAlarmIn, 1, 0);
    events.SetInstant(1, false, 1000);
    events.Enable(2, true, 1000);
    events.SetInstant(3, false, 1000);
    EXPECT_EQ(type(3), kRecContinuous);
    EXPECT_EQ(type(1, 4999), kRecAlarm);
    EXPECT_EQ(type(2, 4999), kRecAlarm);
    EXPECT_EQ(type(2, 5000), kRecContinuous);
}

TEST_F(CameraEventsTest, AnEventThatStillRunsCountsAgainWhenThePictureIsBack) {
    events.LinkPos(7, 0, 0);
    events.SetPos(7, true, 0);
    events.Raise(kEventAlarmIn, 1, 0);
    events.SetVideoLoss(0, true, 1000);  // it has no picture for a second
    EXPECT_EQ(type(0, 1000), kRecNone);
    events.SetVideoLoss(0, false, 2000);
    EXPECT_EQ(type(0, 4999), kRecAlarm);
    EXPECT_EQ(source, 1);
    EXPECT_EQ(type(0, 5000), kRecPos);
    events.SetPos(7, false, 5000);
    EXPECT_EQ(type(0, 5000), kRecContinuous);

    events.SetVideoLoss(0, true, 6000);  // it has no picture when the alarm comes
    events.Raise(kEventAlarmIn, 1, 7000);
    events.SetVideoLoss(0, false, 8000);
    EXPECT_EQ(type(0, 11'999), kRecAlarm);
    EXPECT_EQ(type(0, 12'000), kRecContinuous);

    events.Raise(kEventAlarmIn, 1, 13'000);
    events.SetVideoLoss(3, true, 14'000);  // another camera has none for a second
    EXPECT_EQ(type(0, 14'000), kRecVideoLoss);
    events.SetVideoLoss(3, false, 15'000);
    EXPECT_EQ(type(0, 15'000), kRecAlarm);
}

TEST_F(CameraEventsTest, ARunningEventIsRecordedFromTheHourThatAllowsIt) {
    events.Allow(0, kRecContinuous, 0);
    EXPECT_FALSE(events.Raise(kEventAlarmIn, 1, 0));
    events.Allow(0, kRecAlarm, 1000);
    EXPECT_EQ(type(0, 4999), kRecAlarm);
    EXPECT_EQ(type(0, 5000), kRecNone);
}

TEST_F(CameraEventsTest, ARecordingByHandEndsOnlyByHandOrWithItsCamera) {
    events.Allow(0, 0, 0);
    events.SetInstant(0, true, 0);
    events.SetVideoLoss(0, true, 1000);
    EXPECT_EQ(type(0, 1000), kRecNone);
    EXPECT_TRUE(events.is_instant(0));
    events.SetVideoLoss(0, false, 2000);
    EXPECT_EQ(type(0, 2000), kRecInstant);
    events.SetInstant(0, false, 3000);
    EXPECT_EQ(type(0, 3000), kRecNone);

    events.SetInstant(0, true, 4000);
    events.Enable(0, false, 4000);
    events.SetInstant(0, true, 4000);
    events.Enable(0, true, 4000);
    EXPECT_EQ(type(0, 4000), kRecNone);
}

TEST_F(CameraEventsTest, ATillThatEndsLeavesTheOthersRecording) {
    events.LinkPos(5, 0, 0);
    events.LinkPos(6, 0, 0);
    events.Raise(kEventMotion, 0, 0);
    events.SetPos(5, true, 0);
    events.SetPos(6, true, 0);
    events.SetPos(5, false, 1000);
    EXPECT_EQ(type(0, 1000), kRecPos);
    events.SetPos(6, false, 1000);
    EXPECT_EQ(type(0, 1000), kRecMotion);
}

TEST_F(CameraEventsTest, ATillRecordsUntilItEndsOrMoves) {
    events.LinkPos(5, 2, 0);
    events.SetPos(5, true, 0);
    events.SetPos(6, false, 0);
    EXPECT_EQ(type(2, 99'000), kRecPos);
    events.LinkPos(5, 60'000, 0);
    events.SetPos(5, true, 0);
    EXPECT_FALSE(events.has_events());
}

TEST_F(CameraEventsTest, TheBufferServesTheLongestScheduledEvent) {
    events.sources(kEventMotion).setups[1].pre_seconds = 9;
    events.sources(kEventAlarmIn).setups[2].pre_seconds = 4;
    EXPECT_EQ(events.longest_pre_seconds(0), 0u);
    events.Allow(0, kRecPrealarm | kRecAlarm, 0);
    EXPECT_EQ(events.longest_pre_seconds(0), 4u);
    EXPECT_FALSE(events.is_watched(kEventMotion, 1));
    events.Allow(0, kRecPrealarm | kAllEvents, 0);
    EXPECT_EQ(events.longest_pre_seconds(0), 9u);
    EXPECT_TRUE(events.is_watched(kEventMotion, 1));
}

}  // namespace
}  // namespace zn
