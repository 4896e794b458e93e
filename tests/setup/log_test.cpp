// The event log's window. The test gives the recorder's answers.
#include <filesystem>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "config/records/system.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "programs/setup/log/log_panel.h"
#include "programs/setup/log/log_prt_panel.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

// The log window with a recorder whose log has `found` records. The text of a record tells its
// number, and every second record is critical.
class AskedPanel : public LogPanel {
 public:
    explicit AskedPanel(int found) : found_(found) {}

    void answer() {
        PKB_LOG_RSP answer;
        for (int i = 0; i < found_; ++i) {
            const int16_t level = i % 2 ? kLogNormal : kLogCritical;
            if (asked.level && asked.level != level) continue;
            const int number = answer.found++ - asked.first;
            if (number < 0 || number >= asked.count) continue;
            answer.records.push_back({.time = asked.to,
                                      .level = level,
                                      .type = kLogVideo,
                                      .text = format(u"record %d", i)});
        }
        AddLogRsp(answer);
    }

    PKB_LOG_REQ asked;
    int questions = 0;

 private:
    bool ask(const PKB_LOG_REQ& wanted) override { return asked = wanted, ++questions; }

    const int found_;
};

class LogWindow : public testing::Test {
 protected:
    LogWindow() {
        host.on_load_sync = [this](int, void* record) {
            return *static_cast<cfgSET_LOG*>(record) = stored, 1;
        };
    }
    void work(LogPanel& panel, std::function<void()> act) {
        const zntest::Meanwhile meanwhile(std::move(act));
        panel.DoModal();
    }
    // Presses OK, and then the first button of each box that this opens.
    void press_ok(LogPanel& panel) {
        zntest::Meanwhile* boxes = nullptr;
        zntest::Meanwhile meanwhile([&] {
            if (!host.user.visible("IDP_MSGBOX")) return;
            host.user.click("IDC_MSGBOX_1");
            boxes->again();
        });
        boxes = &meanwhile;
        panel.OnOK();
    }
    int rows() {
        const std::string list = host.user.describe("IDC_LOG_VIEW_LIST");
        return static_cast<int>(std::ranges::count(list, '\n'));
    }

    PageHost host{u"IDP_ADD_KEYPAD"};
    cfgSET_LOG stored{.szPath = u"C:\\Log", .uDuration = 90, .cbLogItem = 0xFFF};
};

TEST_F(LogWindow, FetchesEachPageOnceAndFindsALevelAndSavesWhatItShows) {
    fs_mak_dir(u"C:\\stick");
    ASSERT_TRUE(platform::set_drive({u'S', platform::DriveKind::kRemovable, true, false, u"Stick",
                                     platform::native_path(u"C:\\stick"), 0}));
    AskedPanel panel(250);
    work(panel, [&] {
        host.user.click("IDC_LOG_SEARCH_BTN");
        EXPECT_EQ(panel.asked.to - panel.asked.from, kDay);
        EXPECT_FALSE(host.user.enabled("IDC_LOG_NEXT_BTN"));
        panel.answer();
        EXPECT_EQ(host.user.text("IDC_LOG_PAGE_EDIT"), "1/3");
        if (const char* keep = getenv("ZN_PICTURES"))
            host.user.picture(keep + std::string("/event-log.png"));
        host.user.click("IDC_LOG_LAST_BTN");
        panel.answer();
        EXPECT_EQ(host.user.text("IDC_LOG_PAGE_EDIT"), "3/3");
        EXPECT_EQ(rows(), 50);
        host.user.click("IDC_LOG_FIRST_BTN");
        EXPECT_EQ(panel.questions, 2);
        EXPECT_EQ(rows(), 100);

        host.user.click("IDC_LOG_LEVEL_COMBO");
        host.user.key("Down");
        host.user.key("Down");
        host.user.key("Enter");
        panel.answer();
        EXPECT_EQ(rows(), 100);
        EXPECT_EQ(host.user.text("IDC_LOG_PAGE_EDIT"), "1/2");

        const zntest::Meanwhile choosing([&] {
            host.user.click("IDC_FILE_NAME");
            host.user.type("critical");
            host.user.click("IDC_FILE_OPEN");
        });
        panel.SendMsg(WM_COMMAND, Id(u"IDC_LOG_SAVEAS_BTN"), 0);

        host.user.click("IDC_LOG_START_DATE", platform::POINT{12, 10});
        host.user.type("20200301");
        host.user.click("IDC_LOG_SEARCH_BTN");
        EXPECT_GT(panel.asked.to - panel.asked.from, 365 * kDay) << "what was typed counts";
        host.user.click("IDC_CANCEL");
    });
    FileIO file;
    ASSERT_TRUE(file.Open(u"S:\\critical.txt", kFileRead));
    std::string text(file.GetFileSize32(), ' ');
    file.Read(text.data(), static_cast<uint32_t>(text.size()));
    EXPECT_TRUE(text.starts_with("\uFEFFDate and time"));
    EXPECT_TRUE(text.ends_with("\tCritical  \tVideo          \trecord 198\r\n"));
    EXPECT_EQ(std::ranges::count(text, '\n'), 102);
    EXPECT_TRUE(host.saves.empty());
    file.Close();
    platform::detach_drive(u'S');
}

TEST_F(LogWindow, KeepsWhatIsChosenInAFolderThatCanBeMade) {
    LogPanel panel;
    work(panel, [&] {
        host.user.click("IDC_EDIT_EVTLOG_DUR");
        for (const char* const key : {"Ctrl+A", "Delete", "Tab"}) host.user.key(key);
        EXPECT_EQ(host.user.text("IDC_EDIT_EVTLOG_DUR"), "90") << "nobody wants to lose the log";
        host.user.click("IDC_EDIT_EVTLOG_DUR");
        host.user.key("Ctrl+A");
        host.user.type("1");
        host.user.click("IDC_LOG_NETWORK_CHECK");
        EXPECT_EQ(host.user.text("IDC_EDIT_EVTLOG_DUR"), "2");
        host.user.click("IDC_EDIT_EVTLOG_FILE");
        host.user.key("Ctrl+A");
        host.user.type("Q:\\Log");
        host.user.key("Enter");
        press_ok(panel);
        ASSERT_TRUE(host.user.visible("IDP_LOG")) << "it was told why, and can choose another one";
        EXPECT_TRUE(host.saves.empty());
        host.user.click("IDC_EDIT_EVTLOG_FILE");
        host.user.key("Ctrl+A");
        host.user.type("C:\\Records\\Log");
        press_ok(panel);
    });
    const auto saved = host.saved<cfgSET_LOG>();
    EXPECT_EQ(saved.uDuration, 2u);
    EXPECT_EQ(saved.cbLogItem, 0xFFBu);
    EXPECT_TRUE(fs_is_dir(saved.szPath));
}

TEST_F(LogWindow, PrintsAsManyPagesAsTheRecordsNeed) {
    struct Counted : LogPrtPanel {
        int OnPagePrint(CDC* dc, tagPrintInfo* info) override {
            return ++pages, LogPrtPanel::OnPagePrint(dc, info);
        }
        int pages = 0;
    } panel;
    std::u16string long_text;
    for (int i = 0; i < 12; ++i) long_text += u"a long story ";
    panel.SetSvrName(u"Corner shop");
    panel.SetTime(u"Monday", u"Friday");
    panel.SetData(
        std::vector<LogRow>(60, {u"2026/12/26 19:43:50", u"Normal", u"Mails", long_text}));
    fs_mak_dir(u"C:\\prints");
    const zntest::Meanwhile meanwhile([&] {
        host.user.click("active/class:Edit");
        host.user.key("Ctrl+A");
        host.user.type("C:\\prints\\log.pdf");
        host.user.key("Enter");
    });
    ASSERT_EQ(panel.DoModal(), IDOK);
    EXPECT_TRUE(panel.Print());
    EXPECT_GT(panel.pages, 2);
    EXPECT_LT(panel.pages, 8);
    if (const char* keep = getenv("ZN_PICTURES")) {
        std::filesystem::copy_file(platform::native_path(u"C:\\prints\\log.pdf"),
                                   keep + std::string("/log.pdf"),
                                   std::filesystem::copy_options::overwrite_existing);
    }
}

}  // namespace
}  // namespace zn
