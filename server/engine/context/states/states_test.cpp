#include <gmock/gmock.h>

#include <future>

#include "common/time/utime.h"
#include "config/records/devices.h"
#include "server/engine/context/states/alarm_time_sync.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/states/stream_control.h"

namespace zn {
namespace {

using testing::ElementsAre;

class CameraStatesTest : public testing::Test {
 protected:
    // The values of cameras that the consoles were told so far.
    std::vector<uint32_t> Told() {
        states_.SetArmInSts(0, 1);
        all_told_.get_future().wait();
        return told_;
    }

    std::vector<uint32_t> told_;
    std::promise<void> all_told_;
    CameraStates states_{{.status =
                              [this](int, StatusKind kind, uint32_t value) {
                                  if (kind != StatusKind::kAlarmIn) told_.push_back(value);
                              },
                          .alarm_raised = [this](int) { all_told_.set_value(); }}};
};

TEST_F(CameraStatesTest, SoundIsABitBesideTheRecordType) {
    states_.SetRecType(5, kRecAudio, false);
    states_.SetRecType(5, kRecAudio, true);
    states_.SetRecType(5, kRecAudio, true);
    states_.SetRecType(5, 1, true);
    states_.SetRecType(5, 4, true);
    states_.SetRecType(5, 0, true);
    states_.SetRecType(32, 1, true);
    EXPECT_THAT(Told(), ElementsAre(0, 0x201, 0x204, 0));
    EXPECT_TRUE(states_.IsRecordingAudio(5));
}

TEST_F(CameraStatesTest, TheMarkOutlivesTheTypeAndZeroEndsAVideoLoss) {
    states_.SetCamType(3, kCameraIp, true);
    states_.SetCamType(3, kCameraTypeMark, true);
    states_.SetCamType(3, kCameraPtz, true);
    states_.SetCamState(3, kCameraVideoLoss | kCameraCovert, true);
    states_.SetCamState(3, 0, true);
    EXPECT_THAT(Told(), ElementsAre(8, 0x10000008, 0x10000002, 0x10000001, 0x10000000));
}

TEST(AudioTable, LinksInputsAndCameras) {
    AudioTable table;
    table.Set({.items = {{.bEnable = 1, .cbLinkCam = 1 << 7},
                         {.bEnable = 1, .bRec = 1, .cbLinkCam = 1 << 3 | 1 << 7}}});
    EXPECT_EQ(table.GetAudioInfoByAudioId(1)->camera, 3);
    EXPECT_EQ(table.GetAudioInfoByCamId(7)->input, 0);
    EXPECT_TRUE(table.IsRecorded(7));
    EXPECT_FALSE(table.GetAudioInfoByAudioId(2));
    EXPECT_FALSE(table.GetAudioInfoByCamId(0));
}

TEST(StreamControl, AnUnknownQualityCodeGivesZero) {
    EXPECT_EQ(quality_of_code(0x2101), 96);
    for (uint16_t code : {0x0103, 0x2100, 0x2106, 0x210F, 0x2003, 0x2603, 0x2305}) {
        EXPECT_EQ(quality_of_code(code), 0) << code;
    }
}

TEST(AlarmTimeSync, TakesTheFullHourWithinTwentyMinutes) {
    utime ten;
    localstm_to_utime({2024, 1, 0, 15, 10, 0, 0, 0}, ten, 1);
    EXPECT_EQ(nearest_full_hour(ten + 45 * kMinute + 12 * kSecond), ten + kHour);
    EXPECT_EQ(nearest_full_hour(ten + 19 * kMinute + 59 * kSecond), ten);
    EXPECT_EQ(nearest_full_hour(ten + 25 * kMinute), std::nullopt);
    EXPECT_EQ(nearest_full_hour(ten + 500), std::nullopt);
}

}  // namespace
}  // namespace zn
