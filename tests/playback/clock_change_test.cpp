#include "media/records/record_kinds.h"
#include "tests/playback/playback_console.h"

namespace zntest {
namespace {

// 29 March 2026, 2:00, when it became 3:00.
constexpr utime kChange = kUnixEpoch + 1'774'746'000 * kSecond;

// With an event 5 minutes before the change, and two after it.
Recordings short_night() {
    const auto events = [](int camera, int number, tagZNBFRAME& frame) {
        constexpr int kMinutes[] = {-5, 5, 35};
        frame.time = kChange + kMinutes[number / 3] * kMinute + number % 3 * kSecond;
        frame.type = number / 3 == 1 ? kRecAlarm : kRecMotion;
        frame.sources = 1;
        return camera == 1;
    };
    return {.cameras = 2, .seconds = 9, .tick = kSecond, .vary = events, .start = kChange - kHour};
}

TEST(Playback, SearchesTheNightInWhichTheClockPassesOverAnHour) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    PlaybackConsole console(short_night());
    console.GoToDay(kChange);
    console->click("IDC_TOOL_QRY");
    console.ClickRow(1);

    const auto expect = [&](const char* from, const char* to, const char* found) {
        console.Type("IDC_QRY_TRANGE1", from);
        console.Type("IDC_QRY_TRANGE2", to);
        console->click("IDC_QRY_SCH");
        console->wait_for("IDP_MSGBOX");
        console->click("IDC_MSGBOX_1");
        std::string times;
        std::istringstream rows(console->describe("IDC_QRY_EVT_LIST"));
        for (std::string row; std::getline(rows, row);) times += row.substr(row.rfind('\t'), 6);
        EXPECT_EQ(times, found) << from << " to " << to;
    };
    expect("01:00:00", "04:00:00", "\t01:55\t03:05\t03:35");
    expect("01:00:00", "02:30:00", "\t01:55");
    expect("02:30:00", "04:00:00", "\t03:05\t03:35");

    console->click("IDC_QRY_EVT_LIST", platform::POINT{60, 36});
    console.WaitForCursor(kChange + 5 * kMinute);
    console->click("IDC_PLB_STEP_BACK");
    console.WaitForCursor(kChange - 5 * kMinute + 2 * kSecond);

    console.ClickRow(1);  // the arrow keys also get over a pause and back
    console->key("Right");
    console.WaitForCursor(kChange + 5 * kMinute);
    console->key("Left");
    console.WaitForCursor(kChange - 5 * kMinute + 2 * kSecond);
    unsetenv("TZ");
}

}  // namespace
}  // namespace zntest
