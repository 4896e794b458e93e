#include <gmock/gmock.h>

#include <future>

#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/spot/spot_monitor.h"
#include "server/engine/devices/spot/spot_outputs.h"
#include "server/engine/devices/spot/spot_ptz.h"

namespace zn {
namespace {

using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

void select(SpotMonitor& monitor, uint8_t camera) {
    monitor.SetExtSpotCmd(SpotMonitor::kSelect, Bytes{0, 0, 0, 0, camera});
}

TEST(SpotMonitor, TheSameDivisionAgainShowsTheNextCameras) {
    SpotMonitor monitor;
    for (int first : {0, 4, 8, 12, 0}) {
        monitor.SetExtSpotDiv(4);
        EXPECT_EQ(monitor.screen().cameras[0], first);
    }
    monitor.SetExtSpotDiv(9);
    monitor.SetExtSpotDiv(9);
    const SpotMonitor::Place places[] = {{2, 15}, {3, 16}};
    EXPECT_EQ(monitor.SetExtSpotDisp(places), 0);
    EXPECT_EQ(monitor.SetExtSpotDisp({places, 1}), 1);
    EXPECT_THAT(monitor.screen().cameras, ElementsAre(9, 10, 11, 12, 13, 14, 2));
}

TEST(SpotMonitor, ACameraComesForwardToBeTurned) {
    SpotMonitor monitor;
    monitor.SetExtSpotCmd(SpotMonitor::kToggleSequence, {});
    EXPECT_EQ(monitor.GetExtSpotSts(), SpotMonitor::kSpotStill);  // all are shown already
    monitor.SetExtSpotDiv(4);
    monitor.SetExtSpotCmd(SpotMonitor::kToggleSequence, {});
    EXPECT_EQ(monitor.GetExtSpotSts(), SpotMonitor::kSpotSequence);
    select(monitor, 6);
    EXPECT_EQ(monitor.screen().division, 4);
    monitor.SetExtSpotCmd(SpotMonitor::kEnterPtz, {});
    select(monitor, 7);
    select(monitor, 16);
    EXPECT_THAT(monitor.screen().cameras, ElementsAre(7));
    monitor.SetExtSpotCmd(SpotMonitor::kLeavePtz, {});
    EXPECT_EQ(monitor.GetExtSpotSts(), SpotMonitor::kSpotStill);
}

std::atomic<int64_t> now;

TEST(SpotOutputs, AnEventInterruptsTheSequence) {
    std::vector<int> shown;
    SpotOutputs outputs([&](int output, int camera) { shown.push_back(output * 100 + camera); },
                        [] { return now.load(); });
    outputs.Stop();
    const auto pass = [&](int ms) {
        now += ms;
        outputs.Step();
    };
    outputs.SetThrExtOut({.spots = {{.uDwellTime = 5, .cbCam = 0b10111}, {}}}, 0b11101);
    pass(4999);
    pass(1);
    EXPECT_EQ(outputs.SetThrSpotFullEvent(0, 8, 2, 10, true), 1);
    pass(9999);
    pass(1);
    pass(5000);
    outputs.SetThrSpotFullEvent(0, 8, SpotOutputs::kHold, 0, true);
    pass(99'000);
    outputs.SetThrSpotFullEvent(0, 0, 0, 0, false);
    pass(0);
    EXPECT_THAT(shown, ElementsAre(101, 200, 103, 109, 105, 101, 109, 103));
    for (int output : {-1, 2}) EXPECT_EQ(outputs.SetThrSpotFullEvent(output, 0, 2, 1, true), 0);
}

class SpotPtzTest : public testing::Test {
 protected:
    static constexpr uint8_t kAddress = 7;

    SpotPtzTest() {
        settings.LoadAll();
        settings.Update<cfgSET_PTZ_CAM>(
            [](auto& record) { record.items[2] = {.bPTZUsed = 1, .nPTZAddress = kAddress}; });
        select(monitor, 2);
    }

    ServerSettings settings;
    SpotMonitor monitor;
    SpotOutputs outputs{[](int, int) {}};
    std::vector<std::pair<int, int>> sent;
    std::promise<void> five_sent;
    SpotPtz ptz{settings, monitor, outputs, [this](int command, int camera, int value) {
                    EXPECT_EQ(camera, 2);
                    sent.emplace_back(command, value);
                    if (sent.size() == 5) five_sent.set_value();
                }};
};

TEST_F(SpotPtzTest, KeysBecomeCommands) {
    EXPECT_EQ(ptz.ExecExtSpotPtz(0xA023, Bytes{kAddress + 1}), 0);
    EXPECT_EQ(ptz.ExecExtSpotPtz(0xA016, Bytes{kAddress}), 0);
    EXPECT_EQ(ptz.ExecExtSpotPtz(0xA011, Bytes{kAddress, 0, 0x50, 0, 99, 0, 0, 0, 3}), 1);
    ptz.ExecExtSpotPtz(0xA023, Bytes{kAddress});
    for (int i = 0; i < 2; i++) ptz.ExecExtSpotPtz(0xA036, Bytes{kAddress, 0, 0, 0, 4});
    EXPECT_EQ(sent, (decltype(sent){{801, 10},
                                    {203, 0},
                                    {801, 3},
                                    {201, 0},
                                    {206, 0},
                                    {301, 0},
                                    {205, 0},
                                    {411, 4},
                                    {412, 4}}));
}

TEST_F(SpotPtzTest, ATourGoesThereAndBackUntilItsKeyComesAgain) {
    constexpr uint32_t kPreset = 1 << 24, kWait = 2 << 24;
    const cfgSET_PRESET_TOUR edited = {
        .items = {
            {2, {{.uTourSeq = {kPreset | 4, kWait | 1, kPreset | 5, kWait | 1, kPreset | 6}}}}}};
    SetupManager().Save(&edited, kSetupPresetTour);  // while the recorder runs
    ptz.ExecExtSpotPtz(0xA033, Bytes{kAddress, 0, 0, 0, 1});
    five_sent.get_future().wait();
    ptz.ExecExtSpotPtz(0xA033, Bytes{kAddress, 0, 0, 0, 1});
    sent.resize(5);
    EXPECT_EQ(sent, (decltype(sent){{401, 4}, {401, 5}, {401, 6}, {401, 6}, {401, 5}}));
}

}  // namespace
}  // namespace zn
