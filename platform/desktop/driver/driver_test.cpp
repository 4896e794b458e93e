// A small program, worked from outside: a frame with a caption, and tiles that open a box and a
// menu, offer a drag and take a drop. Its title tells what happened last.
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/classes/dialog.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/driver/requests.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/exchange/drag_drop.h"
#include "platform/desktop/menus/menu.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/drawing/module/module.h"
#include "platform/drawing/picture.h"
#include "platform/programs/assertion.h"
#include "platform/testing/test_aid.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

using zntest::Driver;

enum Id : uint32_t { kAsk = 10, kMenu, kSource, kTarget, kFail, kSmall, kLarge, kByName, kGrey };
constexpr const char16_t* kNames[] = {u"IDC_ASK", u"IDC_MENU", u"IDC_SOURCE", u"IDC_TARGET",
                                      u"IDC_FAIL"};
constexpr int kCaption = 28;
constexpr POINT kLeast{300, 150};

void tell(const std::u16string& news) {
    main_window()->SetWindowText(news);
    main_window()->Invalidate();
}

void paint_label(CWnd* window, COLORREF colour) {
    const CPaintDC dc(window);
    const RECT all = client_rect(window->m_hWnd);
    fill_rect(dc, all, colour);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look::kText);
    DrawText(dc, window->GetWindowText(), all, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

struct Tile : CWnd {
    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        if (message == WM_PAINT) paint_label(this, look::kRaised);
        if (message == WM_LBUTTONDOWN)
            GetParent()->SendMessage(WM_COMMAND, GetDlgCtrlID(), as_param(m_hWnd));
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

struct Box : CDialog {
    bool OnInitDialog() override {
        MoveWindow({0, 0, 200, 80});
        CenterWindow();
        return true;
    }
    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        if (message == WM_PAINT) paint_label(this, look::kAccentDim);
        if (message == WM_CHAR) SetWindowText(GetWindowText() + char16_t(wParam)), Invalidate();
        return CDialog::WindowProc(message, wParam, lParam);
    }
};

uint16_t camera_format() { return register_clipboard_format(u"ZN camera"); }

struct Target : COleDropTarget {
    uint32_t OnDragEnter(CWnd* w, COleDataObject* data, uint32_t keys, POINT at) override {
        return OnDragOver(w, data, keys, at);
    }
    uint32_t OnDragOver(CWnd*, COleDataObject* data, uint32_t keys, POINT) override {
        if (!data->IsDataAvailable(camera_format())) return DROPEFFECT_NONE;
        return keys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
    }
    void OnDragLeave(CWnd* window) override { window->SetWindowText(u"left"); }
    void OnDrop(CWnd* window, COleDataObject* data, uint32_t, POINT at) override {
        const std::span<char> bytes = data->GetGlobalData(camera_format());
        window->SetWindowText(to_utf16({bytes.data(), bytes.size()}) +
                              format(u" at %d %d", at.x, at.y));
        window->Invalidate();
    }
};

struct Frame : CWnd {
    void open() {
        CreateEx(0, nullptr, u"Sample", WS_POPUP | WS_THICKFRAME, {100, 100, 700, 400}, nullptr, 0);
        for (int i = 0; i < std::ssize(tiles); ++i) {
            tiles[i].Create(nullptr, kNames[i], WS_VISIBLE, moved({8, 8, 112, 40}, {i * 112, 0}),
                            this, kAsk + i);
        }
        target.Register(GetDlgItem(kTarget));
        ShowWindow(SW_SHOW);
    }

    void OnAsk() {
        Box box;
        box.InitModalIndirect({WS_POPUP | WS_BORDER});
        tell(format(u"answer %d", box.DoModal()));
    }

    void OnMenu() {
        CMenu menu, sort;
        menu.CreatePopupMenu();
        sort.CreatePopupMenu();
        sort.AppendMenu(MF_STRING, kByName, u"Name");
        menu.AppendMenu(MF_STRING, kSmall, u"Small icons");
        menu.AppendMenu(MF_STRING, kLarge, u"Large icons");
        menu.AppendMenu(MF_STRING, kGrey, u"Details");
        menu.AppendMenu(MF_SEPARATOR);
        menu.AppendMenu(MF_POPUP, as_param(sort.Detach()), u"Sort by");
        menu.TrackPopupMenu(cursor_position(), this);
    }

    Param OnInitMenu(Param handle, Param) {
        CMenu menu(reinterpret_cast<HMENU>(handle));
        CCmdUI item{0, 0, &menu};
        for (; item.m_nIndex < menu.GetMenuItemCount(); ++item.m_nIndex) {
            item.m_nID = menu.GetMenuItemID(item.m_nIndex);
            if (item.m_nID && item.m_nID != kSubMenuId) item.DoUpdate(this, true);
        }
        menu.Detach();
        return 0;
    }

    void OnUpdateLarge(CCmdUI* item) { item->SetCheck(); }
    void OnChosen(uint32_t id) { tell(format(u"chose %u", id)); }

    void OnDrag() {
        COleDataSource source;
        source.CacheGlobalData(camera_format(), "Yard", 4);
        tell(format(u"effect %u", source.DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE)));
    }

    void OnFail() {
        tell(format(u"assertion %d", static_cast<int>(ask_about_assertion(u"file.cpp(7)"))));
    }

    void OnKey(Param key) {
        if (key == 'C') set_clipboard_text(GetWindowText());
        if (key == 'V') tell(u"pasted " + clipboard_text());
        if (key == 'M') ShowWindow(SW_MINIMIZE);
        if (key == 'W') SetWindowPos(HWND_NOTOPMOST, 200, 150, 600, 300, 0);
        if (key == 'F') {
            const RECT all = monitor_of(m_hWnd).rcMonitor;
            SetWindowPos(HWND_TOPMOST, all.left, all.top, width_of(all), height_of(all), 0);
        }
        if (key == 'X') {
            ShowWindow(SW_HIDE);
            MoveWindow(monitor_of(m_hWnd).rcWork);
            ShowWindow(SW_SHOW);
        }
        if (key == 'O') set_foreground_window(find_far_windows(window_class(m_hWnd)).at(0));
        // Puts the other program in front and then this one again, before this one can hear of the
        // change.
        if (key == 'B') {
            const HWND other = find_far_windows(window_class(m_hWnd)).at(0);
            send_message(other, register_message(kToFrontMessage), 0, 0);
            set_foreground_window(m_hWnd);
        }
        if (key == 'Y') yields = true;
    }

    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{
            nullptr,
            {on_command(u"IDC_ASK", &Frame::OnAsk), on_command(u"IDC_MENU", &Frame::OnMenu),
             on_command(u"IDC_SOURCE", &Frame::OnDrag), on_command(u"IDC_FAIL", &Frame::OnFail),
             on_command_range(kSmall, kByName, &Frame::OnChosen),
             on_update(kLarge, &Frame::OnUpdateLarge),
             on_message(WM_INITMENUPOPUP, &Frame::OnInitMenu)}};
        return &map;
    }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        if (message == WM_PAINT) paint_label(this, look::kPanel);
        if (message == WM_KEYDOWN) OnKey(wParam);
        if (message == WM_NCCALCSIZE) record_of<RECT>(lParam).top += kCaption;
        if (message == WM_GETMINMAXINFO) record_of<MINMAXINFO>(lParam).ptMinTrackSize = kLeast;
        if (message == WM_ACTIVATEAPP) activation = format(u"%d %d", int(wParam), int(lParam));
        if (yields && wParam && message == WM_ACTIVATEAPP) {
            const HWND other = find_far_windows(window_class(m_hWnd)).at(0);
            send_message(other, register_message(kToFrontMessage), 0, 0);
        }
        if (yields && wParam && message == WM_ACTIVATE) tell(u"in front");
        const Param answer = CWnd::WindowProc(message, wParam, lParam);
        return message == WM_NCHITTEST && answer == HTBORDER ? HTCAPTION : answer;
    }

    std::u16string Describe() const override { return format(u"%d: ", gettid()) + activation; }

    Tile tiles[std::size(kNames)];
    Target target;
    std::u16string activation;
    // Brings the other program to the front while this one is still being told that it is in front.
    bool yields = false;
};

struct Sample : CWinApp {
    bool InitInstance() override {
        set_control_names(
            {[](const char16_t* name) -> uint32_t {
                 return kAsk +
                        (std::find(kNames, std::end(kNames), std::u16string_view(name)) - kNames);
             },
             [](uint32_t id) { return id >= kAsk && id <= kFail ? kNames[id - kAsk] : nullptr; }});
        m_pMainWnd = &frame;
        frame.open();
        return true;
    }
    Frame frame;
};

const zntest::Part sample("sample", [](zntest::Channel&) {
    return run_beside_pictures([] { return Sample().Main(0, nullptr); });
});

class SampleProgram : public testing::Test {
 protected:
    Driver program{"/proc/self/exe", {"--part=sample"}};
};

TEST_F(SampleProgram, IsMovedSizedPhotographedAndClosed) {
    program.drag("main", POINT{50, -10}, "main", POINT{80, 10});
    EXPECT_EQ(program.rect("main"), (RECT{130, 120, 730, 420}));
    program.drag("main", POINT{-2, -30}, "main", POINT{900, -10});
    EXPECT_EQ(program.rect("main"), (RECT{730 - kLeast.x, 140, 730, 420}));
    program.press("main", POINT{50, -10});
    program.move("main", POINT{150, 100});
    program.key("Escape");
    program.release();
    EXPECT_EQ(program.rect("main").top, 140);

    const zntest::TempFolder folder;
    program.picture(folder.path() + "/tile.png", "IDC_ASK");
    std::ifstream file(folder.path() + "/tile.png");
    const std::string png(std::istreambuf_iterator<char>(file), {});
    const auto picture = decode_image(png.data(), png.size()).picture;
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->bounds(), (RECT{0, 0, 104, 32}));
    EXPECT_EQ(colour_of(*picture->row(0)), look::kRaised);

    program.close();
    EXPECT_EQ(program.wait_for_end(), 0);
}

TEST_F(SampleProgram, AModalBoxKeepsTheUserFromTheFrame) {
    program.click("IDC_ASK");
    program.type("Žofie");
    EXPECT_EQ(program.text("active"), "Žofie");
    EXPECT_FALSE(program.enabled("IDC_MENU"));
    program.key("Enter");
    EXPECT_EQ(program.text("main"), "answer 1");

    program.click("IDC_FAIL");
    EXPECT_EQ(program.describe("text:Assertion Failed!"), "file.cpp(7)");
    program.key("Left");
    program.key("Enter");
    EXPECT_EQ(program.text("main"), "assertion 1");
    EXPECT_TRUE(program.focused("main"));
}

TEST_F(SampleProgram, AMenuFollowsMouseAndKeys) {
    const std::string menu = "class:#32768";
    program.click("IDC_MENU");
    EXPECT_EQ(program.describe(menu),
              "Small icons\nLarge icons (checked)\nDetails (disabled)\n-\nSort by\n");
    program.click(menu, POINT{40, 70});
    program.click(menu, POINT{40, 40});
    EXPECT_EQ(program.text("main"), "chose 16");

    program.click("IDC_MENU");
    program.choose("Sort by");
    program.choose("Name");
    EXPECT_EQ(program.text("main"), "chose 17");

    program.click("IDC_MENU");
    program.click("IDC_ASK");
    EXPECT_FALSE(program.visible(menu));
    EXPECT_TRUE(program.enabled("main"));
}

TEST_F(SampleProgram, ADragEndsInADropOrNot) {
    program.drag("IDC_SOURCE", {}, "IDC_TARGET", POINT{3, 4});
    EXPECT_EQ(program.text("IDC_TARGET") + ", " + program.text("main"), "Yard at 3 4, effect 2");
    program.press("IDC_SOURCE");
    program.move("IDC_TARGET");
    program.key("Escape");
    program.release();
    EXPECT_EQ(program.text("IDC_TARGET") + ", " + program.text("main"), "left, effect 0");
}

TEST_F(SampleProgram, TwoProgramsDragToEachOtherAndKnowWhichIsInFront) {
    program.place("main", {800, 100, 1400, 400});
    Driver other("/proc/self/exe", {"--part=sample"});
    const auto thread_of = [](Driver& one) {
        return std::to_string(std::stoi(one.describe("main")));
    };
    program.wait_text("main", ": 0 " + thread_of(other));
    other.wait_text("main", ": 1 " + thread_of(program));

    other.hold("Ctrl", true);
    other.drag("IDC_SOURCE", {}, "IDC_TARGET", POINT{705, 6});
    other.hold("Ctrl", false);
    EXPECT_EQ(program.text("IDC_TARGET") + ", " + other.text("main"), "Yard at 5 6, effect 1");

    other.key("O");
    other.wait_text("main", ": 0 " + thread_of(program));
    EXPECT_TRUE(program.focused("main"));
    program.key("B");
    other.wait_text("main", ": 0 " + thread_of(program));
    program.wait_text("main", ": 1 " + thread_of(other));
    EXPECT_TRUE(program.focused("main"));

    other.key("Y");
    program.wait_text("main", ": 0 " + thread_of(other));
    program.key("O");
    other.wait_text("main", ": 0 " + thread_of(program));
    EXPECT_NE(other.text("main"), "in front");
}

// A program that has made its driver's socket itself, instead of getting it from its parent.
const zntest::Part unseen("unseen", [](zntest::Channel& parent) {
    int ends[2];
    socketpair(AF_UNIX, SOCK_STREAM, 0, ends);
    setenv(desktop::kDriverSetting, std::to_string(ends[0]).c_str(), 1);
    return run_beside_pictures([&] {
        CWnd hidden;
        hidden.CreateEx(0, nullptr, u"Recorder", 0, {}, nullptr, 0);
        hidden.SetWindowText(u"Recording");
        run_pending_messages();
        hidden.DestroyWindow();
        std::ifstream maps("/proc/self/maps");
        const std::string loaded(std::istreambuf_iterator<char>(maps), {});
        parent.say(loaded.find("libQt") == loaded.npos ? "no Qt" : "Qt");
        parent.say(desktop::is_driven() ? "driven" : "not driven");
        return 0;
    });
});

TEST(UnseenProgram, LoadsNoQtAndObeysNoStranger) {
    zntest::Process program("unseen");
    EXPECT_EQ(program.hear(), "no Qt");
    EXPECT_EQ(program.hear(), "not driven");
}

}  // namespace
}  // namespace platform
