#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>

#include "common/time/time_format.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/disks/drives.h"
#include "platform/text/utf.h"
#include "tests/search/shop.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;

std::string clock_of(utime time) { return platform::to_utf8(TimeFormat().clock_of(time)); }

class Search : public testing::Test {
 protected:
    void SetUp() override {
        ASSERT_TRUE(shop.Open()) << shop.recorder.output();
        began = now() + kSecond;
    }
    void record_until(utime time) {
        ASSERT_TRUE(
            eventually([&] { return !shop.recorder.RecordedTimes(0, time, now()).empty(); }));
    }
    void open_console() {
        console.emplace("zncsplb", Driver::Words{}, Driver::Words{"ZORVANE_SCREENS=1280x720"});
        console->wait_until("the day has come", [&] { return console->enabled("IDC_PLB_PLAY"); });
        console->click("IDC_TOOL_QRY");
    }
    void expect_box(const std::string& text) {
        console->wait_for("IDP_MSGBOX");
        EXPECT_THAT(console->text("IDC_MSGBOX_TEXT"), HasSubstr(text));
        console->click("IDC_MSGBOX_1");
        console->wait_gone("IDP_MSGBOX");
    }
    void search(const std::string& ending = "has finished") {
        console->click("IDC_QRY_SCH");
        expect_box(ending);
    }
    void type_time(const std::string& picker, utime time) {
        for (const int field : {0, 1, 2}) {
            console->click(picker + "/#" + std::to_string(100 + 2 * field));
            console->type(clock_of(time).substr(3 * field, 2));
        }
    }
    int count_of(const std::string& results) {
        const std::string rows = console->describe(results);
        return std::ranges::count(rows, '\n') + (!rows.empty() && rows.back() != '\n');
    }
    void mark(int from_percent, int to_percent) {
        const platform::RECT area = console->rect("IDC_QRY_OBJ_SET");
        const int width = area.right - area.left, height = area.bottom - area.top;
        console->click("IDC_QRY_OBJ_DELALL");
        console->drag("IDC_QRY_OBJ_SET", {{width * from_percent / 100, 2}}, "IDC_QRY_OBJ_SET",
                      {{width * to_percent / 100, height - 2}});
    }
    // Waits until the black window shows the clip's grey.
    void wait_for_picture(const std::string& window, platform::POINT at) {
        console->wait_until("a picture in " + window,
                            [&] { return abs(int(console->pixel(window, at) & 0xFF) - 128) < 12; });
    }

    Shop shop;
    utime began = 0;
    std::optional<Driver> console;
};

constexpr platform::POINT kFirstRow{60, 36}, kFirstThumbnail{90, 80};

TEST_F(Search, EachFindsWhatWasPutThere) {
    record_until(began + kSecond);
    // The events come later: the timeline that the console loads now must not limit a search.
    open_console();
    shop.SetAlarm(true);
    record_until(now() + kSecond);
    shop.SetAlarm(false);
    record_until(now() + 2 * kSecond);
    for (int sale = 0; sale < 11; ++sale) shop.Sell(sale == 4 ? "BREAD" : "MILK");
    record_until(now() + 2 * kSecond);
    Driver& user = *console;

    user.click("IDC_TAB_EVT");
    user.wait_text("IDC_EVT_LIST", "Alarm");
    search();
    EXPECT_THAT(user.describe("IDC_QRY_EVT_LIST"), HasSubstr("1\tCamera 1\tAlarm"));
    user.click("IDC_QRY_EVT_LIST", kFirstRow);
    wait_for_picture("IDC_QRY_DISP", {400, 200});
    user.click("IDC_QRY_EVT_ALL");
    search("at least one kind");
    user.click("IDC_QRY_EVT_ARM");
    user.click("IDC_QRY_EVT_RST");
    user.key("Down");
    user.key("Enter");
    search();
    EXPECT_GT(count_of("IDC_QRY_THUMB"), 0);
    wait_for_picture("IDC_QRY_THUMB", kFirstThumbnail);

    user.click("IDC_QRY_MODE_THUMB");
    user.click("IDC_QRY_10MIN");
    // After one camera's search has stopped early, the next camera's search begins at the
    // beginning.
    for (const int camera : {1, 0}) {
        search("Stopped after 30 results, at 04:50:00");
        user.click("IDC_QRY_THUMB_SCALEUP");
        expect_box("has finished");
        EXPECT_EQ(user.text("IDC_QRY_TRANGE1/#100"), "04") << "the rest is still to be searched";
        user.click("IDC_TMLN", platform::POINT{40, 39 + 22 * camera});
    }
    user.click("IDC_QRY_1HOUR");
    type_time("IDC_QRY_TRANGE1", began);
    type_time("IDC_QRY_TRANGE2", began + 90 * kMinute);
    search();
    EXPECT_EQ(count_of("IDC_QRY_THUMB"), 2);
    wait_for_picture("IDC_QRY_THUMB", kFirstThumbnail);
    user.click("IDC_QRY_THUMB_SCALEUP");
    expect_box("has finished");
    EXPECT_EQ(count_of("IDC_QRY_THUMB"), 6);
    user.click("IDC_QRY_THUMB_SCALEDN");
    expect_box("has finished");
    EXPECT_THAT(user.describe("IDC_QRY_THUMB"), HasSubstr(clock_of(began + kHour)));
    user.click("IDC_PLB_LAST");
    user.click("IDC_PLB_PLAY");
    user.wait_until("it has played to the end", [&] { return user.enabled("IDC_PLB_PLAY"); });
    EXPECT_EQ(count_of("IDC_QRY_THUMB"), 2);

    user.click("IDC_QRY_MODE_OBJ");
    wait_for_picture("IDC_QRY_OBJ_SET", {400, 200});
    // Lifts the limit of results: on a busy machine pictures come in bursts, and each burst counts
    // as a movement of its own.
    user.click("IDC_QRY_CONTINUED");
    type_time("IDC_QRY_TRANGE2", now());
    search("mark where to look");
    mark(60, 99);
    search();
    EXPECT_EQ(count_of("IDC_QRY_THUMB"), 0);
    user.click("IDC_PLB_FIRST");
    mark(1, 45);
    search();
    EXPECT_GT(count_of("IDC_QRY_THUMB"), 0);
    user.click("IDC_QRY_THUMB", kFirstThumbnail);
    wait_for_picture("IDC_QRY_DISP", {400, 200});

    user.click("IDC_QRY_MODE_POS");
    search();
    EXPECT_EQ(count_of("IDC_QRY_POS_LIST"), 10);
    user.click("IDC_POS_LIST_NEXT");
    user.wait_text("IDC_POS_LIST_EDIT", "2/2");
    EXPECT_EQ(count_of("IDC_QRY_POS_LIST"), 1);
    user.click("IDC_QRY_POS_QRYTYPE");
    user.key("Down");
    user.key("Enter");
    user.click("IDC_QRY_POS_QRY");
    user.type("bread");
    search();
    EXPECT_EQ(count_of("IDC_QRY_POS_LIST"), 1);
    user.click("IDC_QRY_POS_LIST", kFirstRow);
    user.wait_text("IDC_QRY_POS_RCT", "BREAD\t1.20\t1");

    shop.recorder.WriteFile("c/POSDB/receipts.db", std::string(4096, 'x'));
    std::filesystem::remove(shop.recorder.root() + "/c/POSDB/receipts.db-wal");
    search("cannot read its receipts");

    // A sequence shows successive pictures side by side, also those of a single camera.
    user.click("IDC_QRY_MODE_SEQ");
    user.click("IDC_PLB_FIRST");
    user.click("IDC_PLB_PLAY");
    for (const platform::POINT view :
         {platform::POINT{300, 120}, {800, 120}, {300, 320}, {800, 320}})
        wait_for_picture("IDC_QRY_DISP", view);
    user.close();
    EXPECT_EQ(user.wait_for_end(), 0);
}

TEST_F(Search, WhatWasFoundIsPrintedAndExportedToADriveThatIsPluggedInLate) {
    record_until(began);
    open_console();
    Driver& user = *console;
    user.click("IDC_PLB_FIRST");
    wait_for_picture("IDC_QRY_DISP", {400, 200});
    user.click("IDC_SUBOP_PRINT");
    user.wait_for("text:Print");
    user.key("End");  // the PDF file comes after the printers
    user.click("text:Print/#103");
    user.key("Ctrl+A");
    user.type(shop.recorder.root() + "/found.pdf");
    user.key("Enter");
    std::string pdf;
    user.wait_until("the file is whole", [&] {
        return (pdf = shop.recorder.ReadFile("found.pdf")).find("%%EOF") != pdf.npos;
    });
    EXPECT_THAT(pdf, HasSubstr("/Count 1\n"));
    EXPECT_THAT(pdf, HasSubstr("/Subtype /Image"));

    user.click("IDC_TOOL_BAK");
    user.click("text:Export recordings\u2026");
    user.click("IDP_BAK/IDC_OK");
    expect_box("no drive to write to");
    const auto plug_in = [&](char16_t letter, const char* folder) {
        return platform::set_drive({letter, platform::DriveKind::kRemovable, true, false, u"Stick",
                                    shop.recorder.root() + folder, 0});
    };
    ASSERT_TRUE(plug_in(u'E', "/e"));
    user.wait_text("IDC_BAK_PATH", "E:\\");
    // The stick is changed. Meanwhile no other drive takes its place.
    ASSERT_TRUE(plug_in(u'F', "/f") && platform::detach_drive(u'E'));
    user.wait_until("no drive", [&] { return user.text("IDC_BAK_PATH").empty(); });
    ASSERT_TRUE(plug_in(u'E', "/e"));
    user.wait_text("IDC_BAK_PATH", "E:\\");
    user.click("IDC_BAK_DEVICE");
    user.key("End");
    user.key("Enter");
    user.click("IDC_BAK_MEDIA");  // the same medium again
    user.key("Enter");
    EXPECT_EQ(user.text("IDC_BAK_PATH"), "F:\\");
    user.click("IDP_BAK/IDC_OK");
    user.wait_until("the job is written",
                    [&] { return !shop.recorder.ReadFile("c/zorvane/baklist.xml").empty(); });
}

// The searches that wait for the recorder.
class StuckSearch : public Search, public testing::WithParamInterface<std::string> {
 protected:
    void start_while_the_recorder_hangs() {
        open_console();
        console->click("IDC_QRY_MODE_" + GetParam());
        if (GetParam() == "OBJ") {
            wait_for_picture("IDC_QRY_OBJ_SET", {400, 200});
            console->click("IDC_QRY_OBJ_SETALL");
        }
        // If the recorder hangs while the console waits for a timeline, the button stays disabled.
        // Then this tries again.
        ASSERT_TRUE(eventually([&] {
            kill(shop.recorder.pid(), SIGSTOP);
            const bool enabled = console->enabled("IDC_QRY_SCH");
            if (!enabled) kill(shop.recorder.pid(), SIGCONT);
            return enabled;
        }));
        console->click("IDC_QRY_SCH");
        EXPECT_EQ(console->text("IDC_QRY_SCH"), "Stop");
    }
    void close_console() {
        console->close();
        EXPECT_EQ(console->wait_for_end(), 0);
    }
};

TEST_P(StuckSearch, EndsWithTheConsoleTheButtonOrTheRecorder) {
    record_until(began + kSecond);
    start_while_the_recorder_hangs();
    close_console();
    ASSERT_EQ(kill(shop.recorder.pid(), SIGCONT), 0);

    start_while_the_recorder_hangs();
    search("was stopped");
    console->click("IDC_QRY_SCH");
    shop.recorder.Kill();
    expect_box("broken off");
    EXPECT_EQ(console->text("IDC_QRY_SCH"), "Search");
    close_console();
}
INSTANTIATE_TEST_SUITE_P(Each, StuckSearch, testing::Values("EVT", "THUMB", "OBJ", "POS"));

}  // namespace
}  // namespace zntest
