#include <gmock/gmock.h>

#include "platform/desktop/classes/dialog.h"
#include "platform/desktop/driver/testing/driver.h"
#include "platform/desktop/tree/watched_window.h"

namespace platform {
namespace {

using testing::ElementsAre;

constexpr int kChanged = -98;
constexpr uint32_t kNamedId = 1000;

std::vector<std::string> calls;

struct Base : CWnd {
    void OnAny(uint32_t id) { calls.push_back("base " + std::to_string(id)); }
    void OnChanged(NMHDR*, Param* result) { calls.push_back("changed"), *result = 7; }
    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{nullptr,
                                    {on_command_range(kNamedId, kNamedId + 1, &Base::OnAny),
                                     on_notify(kChanged, u"IDC_A", &Base::OnChanged)}};
        return &map;
    }
};

struct Derived : Base {
    void OnNamed() { calls.push_back("named"); }
    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{Base::GetMessageMap(),
                                    {on_command(u"IDC_A", &Derived::OnNamed)}};
        return &map;
    }
};

TEST(MessageMap, TheFirstEntryThatFitsHandles) {
    set_control_names({[](const char16_t*) { return kNamedId; }, control_names().name_of});
    Derived parent;
    CWnd control;
    parent.CreateEx(0, nullptr, nullptr, WS_POPUP, {}, nullptr, 0);
    control.Create(nullptr, nullptr, 0, {}, &parent, kNamedId);
    for (const Param command : {kNamedId, kNamedId + 1, kNamedId + 2, kNamedId | 3 << 16}) {
        parent.SendMessage(WM_COMMAND, command, as_param(control.m_hWnd));
    }
    for (const auto& [code, answer] : {std::pair{kChanged, 7}, {-1, 0}}) {
        const NMHDR header{control.m_hWnd, kNamedId, code};
        EXPECT_EQ(parent.SendMessage(WM_NOTIFY, kNamedId, as_param(&header)), answer);
    }
    EXPECT_THAT(calls, ElementsAre("named", "base 1001", "changed"));
    EXPECT_TRUE(control.GetParent()->IsKindOf(runtime_class<Base>()));
    EXPECT_FALSE(control.IsKindOf(runtime_class<Base>()));
}

TEST(Wnd, AnObjectMayBeDeletedInItsOwnMessage) {
    struct Brief : CWnd {
        Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
            if (message == WM_USER) return DestroyWindow(), delete this, 1;
            if (message == WM_USER + 1) return delete this, 1;
            if (message == WM_USER + 2) return DestroyWindow(), m_hWnd == nullptr;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        void PostNcDestroy() override { delete this; }
    };
    for (const uint32_t way : {WM_USER, WM_USER + 1, WM_USER + 2}) {
        auto* brief = new Brief;
        brief->CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, {0, 0, 9, 9}, nullptr, 0);
        const HWND window = brief->m_hWnd;
        EXPECT_EQ(send_message(window, way, 0, 0), 1);
        EXPECT_FALSE(is_window(window));
    }
}

TEST(Wnd, ASubclassSeesMessagesFirstAndPassesThemOn) {
    WatchedWindow native({0, 0, 9, 9});
    struct : CWnd {
        Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
            return message == WM_USER ? 1 : CWnd::WindowProc(message, wParam, lParam);
        }
    } skin;
    ASSERT_TRUE(skin.SubclassWindow(native.m_hWnd));
    EXPECT_EQ(CWnd::FromHandle(native.m_hWnd), &skin);
    native.SendMessage(WM_USER);
    skin.DestroyWindow();
    EXPECT_THAT(native.take({WM_USER, WM_NCDESTROY}), ElementsAre(WM_NCDESTROY));
    EXPECT_EQ(native.m_hWnd, nullptr);
    EXPECT_EQ(skin.m_hWnd, nullptr);
}

TEST(Wnd, AKeyThatAnAncestorKeepsTypesNothing) {
    struct : CWnd {
        bool PreTranslateMessage(MSG* m) override {
            return m->message == WM_KEYDOWN && m->wParam == 'A';
        }
    } frame;
    frame.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, {0, 0, 9, 9}, nullptr, 0);
    std::u16string typed;
    WatchedWindow field({0, 0, 9, 9}, &frame, 1, [&](uint32_t message, Param unit, Param) {
        if (message == WM_CHAR) typed += unit;
        return std::nullopt;
    });
    field.SetFocus();
    zntest::Driver().type("bažé");
    EXPECT_EQ(typed, u"bžé");
}

TEST(Dialog, TheOwnerWorksAgainHoweverTheDialogEnds) {
    struct Box : CDialog {
        std::function<void(Box&)> when_open;
        bool OnInitDialog() override { return PostMessage(WM_USER); }
        Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
            if (message == WM_USER) return when_open(*this), 0;
            return CDialog::WindowProc(message, wParam, lParam);
        }
    };
    const struct {
        void (*end)(Box&);
        int result;
    } cases[] = {{[](Box& box) { box.EndDialog(42); }, 42},
                 {[](Box&) { make_key_input(VK_RETURN, true); }, IDOK},
                 {[](Box&) { make_key_input(VK_ESCAPE, true); }, IDCANCEL},
                 {[](Box& box) { box.SendMessage(WM_CLOSE); }, IDCANCEL},
                 {[](Box& box) { box.DestroyWindow(); }, IDCANCEL},
                 {[](Box&) { post_quit_message(3); }, IDCANCEL}};
    CWinApp app;
    WatchedWindow frame({0, 0, 99, 99}), field({0, 0, 9, 9}, &frame);
    app.m_pMainWnd = &frame;
    field.SetFocus();
    for (const auto& row : cases) {
        Box box;
        box.when_open = [&](Box&) {
            EXPECT_EQ(box.GetParent(), &frame);
            EXPECT_FALSE(frame.IsWindowEnabled());
            row.end(box);
        };
        EXPECT_EQ(box.DoModal(), row.result);
        EXPECT_EQ(box.m_hWnd, nullptr);
        EXPECT_TRUE(frame.IsWindowEnabled());
        EXPECT_EQ(focus_window(), field.m_hWnd) << &row - cases;
    }
    MSG quit;
    EXPECT_FALSE(get_message(quit));
    EXPECT_EQ(quit.wParam, 3);
}

}  // namespace
}  // namespace platform
