// What events and operators set off in the real recorder.
#include <gmock/gmock.h>

#include "common/registry/registry.h"
#include "config/records/cameras.h"
#include "config/records/devices.h"
#include "config/records/events.h"
#include "config/records/schedules.h"
#include "store/blockdb/formats.h"
#include "tests/recorder/playback.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;

class Events : public testing::Test {
 protected:
    void Start() {
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        console.emplace(recorder.LogIn());
        console->Ask(103, Bytes().u64(0x1).u32(0));  // states of cameras
        // The log has a connection of its own, because its lines and the states come in no fixed
        // order.
        log.emplace(recorder.LogIn());
        log->Ask(103, Bytes().u64(0x1000).u32(0));
    }
    bool RecordsAs(uint32_t camera, uint32_t type) {
        while (const auto notice = console->WaitFor(kNotice + 1103)) {
            if (notice->body.get<uint32_t>(0) == camera &&
                (notice->body.get<uint32_t>(4) & 0xFF) == type)
                return true;
        }
        return false;
    }
    bool Logs(const std::u16string& text) {
        while (const auto notice = log->WaitFor(kNotice + 1109)) {
            if (notice->body.holds(text)) return true;
        }
        return false;
    }
    bool OutputsShow(const std::string& line) {
        return eventually(
            [&] { return recorder.ReadFile("outputs").find(line + "\n") != line.npos; });
    }

    ServedRecorder recorder{2};
    std::optional<Peer> console, log;
};

TEST_F(Events, AnEmergencyRaisesTheRateAndSwitchesAnOutputForItsTime) {
    recorder.Change<cfgSET_CAMABILITY>([](cfgSET_CAMABILITY& presets) {
        presets.items[0].frames[1] = {
            .vrfResFmt = 0x1114, .uFrameRate = 1, .uFrameRateX = 15, .vqtRecQlt = 0x1103};
    });
    Start();
    // The settings are saved while the recorder runs.
    auto events = record_of<cfgSET_EVT_ARMIN>(*console);
    events.items[4] = {.uPostRecTime = 4, .cbLinkCam = 0b10, .cbLinkRly = 0b100};
    auto outputs = record_of<cfgSET_ARMOUT>(*console);
    outputs.items[2].nRunTime = 2;
    auto schedule = record_of<cfgSET_RECSCHD>(*console);
    for (auto& day : schedule.items)
        std::ranges::fill(day.tables[1].uIdx, kRecordAlways | kRecordAlarm);
    ASSERT_EQ(save_record(*console, events) + save_record(*console, outputs) +
                  save_record(*console, schedule) +
                  save_record(*console, cfgSET_EMGC{.bAlmIn = 1 << 4}),
              0u);

    recorder.WriteFile("alarm-inputs", "5\n");
    EXPECT_TRUE(Logs(u"Emergency, Alarm input 5: Alarm input on"));
    EXPECT_TRUE(Logs(u"Alarm output 3: Alarm output on"));
    EXPECT_TRUE(RecordsAs(1, kRecAlarm));
    EXPECT_TRUE(RecordsAs(1, kRecContinuous));
    EXPECT_TRUE(OutputsShow("alarm:"));
    ASSERT_EQ(recorder.Stop(), 0) << recorder.output();

    const Played played = play_all(recorder.storage(), 1);
    EXPECT_EQ(played.undecodable, 0);
    EXPECT_GT(std::ranges::count(played.pictures, kRecAlarm, &Played::Picture::type), 6);
}

TEST_F(Events, ANeighbourRecordsWhileACameraIsGoneUnlessAnOperatorDoes) {
    recorder.Change<cfgSET_VLOSS>(
        [](cfgSET_VLOSS& losses) { losses.items[0] = {.bBeep = 1, .bLinkRec = 0b10}; });
    Start();
    // Waits until the camera has recorded something, so that it has a picture to lose.
    ASSERT_TRUE(eventually([&] {
        console->Ask(304);
        return !play_all(recorder.storage(), 0).pictures.empty();
    }));
    recorder.WriteFile("cameras", "1: gone.y4m\n2: drawn\n");
    EXPECT_TRUE(Logs(u"Camera 1: No picture"));
    EXPECT_TRUE(RecordsAs(1, kRecVideoLoss));
    console->Ask(257, Bytes().u32(0).u32(1));
    EXPECT_TRUE(RecordsAs(1, kRecInstant));
    console->Ask(257, Bytes().u32(0).u32(1));
    EXPECT_TRUE(RecordsAs(1, kRecVideoLoss));
    recorder.WriteFile("cameras", "# all drawn\n");
    EXPECT_TRUE(RecordsAs(1, kRecContinuous));
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

TEST_F(Events, AKillEndsNeitherWhatAnOperatorRecordsNorAnAlarm) {
    recorder.Change<cfgSET_RECSCHD>([](cfgSET_RECSCHD& schedule) {
        for (auto& day : schedule.items) std::ranges::fill(day.tables[1].uIdx, kRecordAlarm);
    });
    recorder.Change<cfgSET_EVT_ARMIN>([](cfgSET_EVT_ARMIN& events) {
        events.items[3] = {.uPostRecTime = 600, .cbLinkCam = 0b10};
    });
    const auto goes_on_after_a_kill = [&] {
        recorder.Kill();
        Start();
        const utime started = now();
        EXPECT_TRUE(eventually([&] {
            console->Ask(304, range(kEveryCamera));
            return play_all(recorder.storage(), 0).count(started + kSecond, now()) > 0;
        }));
        return play_all(recorder.storage(), 1).count(started, now()) > 0;
    };
    Start();
    console->Ask(257, Bytes().u32(0).u32(1));
    EXPECT_TRUE(goes_on_after_a_kill());
    EXPECT_TRUE(goes_on_after_a_kill());
    console->Ask(257, Bytes().u32(0).u32(1));
    EXPECT_FALSE(goes_on_after_a_kill());

    recorder.WriteFile("alarm-inputs", "4\n");
    // Waits until the recorder has stored when this alarm ends, which is in ten minutes.
    EXPECT_TRUE(eventually([] {
        utime ends[16] = {};
        uint32_t size = sizeof ends;
        get_reg_binary(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Zorvane", u"Alarms until", ends, &size);
        return ends[3] > now() + kMinute;
    }));
    EXPECT_TRUE(goes_on_after_a_kill());
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

TEST_F(Events, AConsolePutsACameraOnASpotOutput) {
    recorder.Change<cfgSET_EXTOUT>([](cfgSET_EXTOUT& outputs) { outputs.spots[1].cbCam = 0b110; });
    Start();
    const auto hold = [&](int output, bool on) {
        return console->Ask(115, Bytes().u32(output).u32(6).u16(8).u32(0).u32(on)).result;
    };
    EXPECT_TRUE(OutputsShow("spot 2: 2"));
    EXPECT_EQ(hold(-1, true), 1u);
    EXPECT_EQ(hold(1, true), 0u);
    EXPECT_TRUE(OutputsShow("spot 2: 7"));
    EXPECT_EQ(hold(1, false), 0u);
    EXPECT_TRUE(OutputsShow("spot 2: 2"));
    recorder.WriteFile("cameras", "2: off\n");
    EXPECT_TRUE(OutputsShow("spot 2: 0"));
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

}  // namespace
}  // namespace zntest
