#include "platform/desktop/controls/edit/edit.h"

#include "platform/desktop/controls/test_parent.h"
#include "platform/desktop/exchange/clipboard.h"
#include "platform/desktop/host/host.h"

namespace platform {
namespace {

using EditTest = ControlTest;

TEST_F(EditTest, TakesWhatItsStyleAllows) {
    // A step that begins with "'" is typed; the clipboard holds "12\nx" at the start.
    const struct {
        uint32_t style;
        int limit;
        std::vector<std::string> steps;
        const char* text;
    } cases[] = {
        {0, 0, {"'one two", "Ctrl+Left", "Shift+Home", "'1 "}, "1 two"},
        {0, 0, {"'e\u0301\U0001F600x", "Left", "Backspace", "Home", "Delete"}, "x"},
        {0, 0, {"'one two", "Ctrl+Backspace", "'six", "Ctrl+Z", "Ctrl+Z"}, "one two"},
        {0, 0, {"Ctrl+V", "Enter"}, "12"},
        {0, 3, {"'ab\U0001F600cd", "Shift+Left", "Ctrl+V"}, "ab1"},
        {ES_NUMBER, 0, {"'-4a2"}, "42"},
        {ES_UPPERCASE, 0, {"'café"}, "CAFÉ"},
        {ES_READONLY, 0, {"'a", "Ctrl+V"}, ""},
        {ES_PASSWORD, 0, {"'a b", "Ctrl+A", "Ctrl+X", "End", "Ctrl+V"}, "a b12"},
        {ES_MULTILINE, 0, {"Ctrl+V", "Enter", "'345", "Up", "Up", "'-", "Delete"}, "12-x\r\n345"},
        {ES_MULTILINE, 0, {"'aaaaaaaa bbbbbbbb", "Ctrl+Home", "Down", "'-"}, "aaaaaaaa -bbbbbbbb"},
        {ES_MULTILINE, 0, {"'aaa bbbbbbbbbbbb ccccc", "Up", "Up", "'-"}, "aaa- bbbbbbbbbbbb ccccc"},
    };
    for (const auto& one : cases) {
        CEdit edit;
        edit.Create(WS_VISIBLE | one.style, {0, 0, 100, 100}, &parent, kId);
        edit.LimitText(one.limit);
        set_clipboard_text(u"12\nx");
        user.click(kIt);
        for (const std::string& step : one.steps)
            step[0] == '\'' ? user.type(step.substr(1)) : user.key(step);
        EXPECT_EQ(user.text(kIt), one.text) << &one - cases;
    }
}

TEST_F(EditTest, TheMouseSelectsAndTheCaretStaysInView) {
    CEdit edit;
    edit.Create(WS_VISIBLE, {0, 0, 80, 20}, &parent, kId);
    edit.SetWindowText(u"Main street shop at the harbour");
    user.double_click(kIt, POINT{50, 10});
    EXPECT_EQ(edit.Describe(), u"5 11");
    user.drag(kIt, POINT{1, 10}, kIt, POINT{2 + text_width(nullptr, u"Main"), 10});
    EXPECT_EQ(edit.Describe(), u"0 4");
    EXPECT_EQ(user.pixel(kIt, {4, 3}), look::kAccentDim);
    user.key("End");
    EXPECT_EQ(user.pixel(kIt, {77, 3}), look::kText);
}

TEST_F(EditTest, ShowsWhatAnInputMethodComposesBeforeItIsText) {
    CEdit edit;
    edit.Create(WS_VISIBLE, {0, 0, 80, 20}, &parent, kId);
    edit.SetWindowText(u"ab");
    user.click(kIt);
    keys({"Home"});
    const auto compose = [&](const char16_t* text) {
        post_input({top_level_of(edit.m_hWnd), desktop::kHostComposed, 0,
                    as_param(new std::u16string(text)), nullptr});
        run_pending_messages();
    };
    compose(u"MM");
    EXPECT_EQ(user.text(kIt), "ab");
    const int height = font_metrics(nullptr).tmHeight, underline = (20 - height) / 2 + height - 1;
    EXPECT_EQ(user.pixel(kIt, {5, underline}), look::kText);
    compose(u"");
    user.type("é");
    EXPECT_EQ(user.text(kIt), "éab");
    EXPECT_NE(user.pixel(kIt, {5, underline}), look::kText);
}

TEST_F(EditTest, TheParentHearsOfChangesAndMayCorrectThemOrDestroyTheField) {
    auto edit = std::make_unique<CEdit>();
    edit->Create(WS_VISIBLE, {0, 0, 80, 20}, &parent, kId);
    edit->SetWindowText(u"5");
    user.click(kIt);
    EXPECT_EQ(commands(), (std::vector{EN_UPDATE, EN_CHANGE, EN_SETFOCUS}));

    CBrush green(RGB(0, 255, 0));
    parent.handler = [&](uint32_t message, Param wParam, Param) -> std::optional<Param> {
        if (message == WM_CTLCOLOREDIT) return as_param(green.m_hObject);
        if (message != WM_COMMAND || high_word(wParam) != EN_UPDATE) return {};
        if (edit->GetWindowText().empty()) return edit.reset(), 0;
        return edit->SetWindowText(std::min(edit->GetWindowText(), std::u16string(u"55")));
    };
    user.type("9");
    EXPECT_EQ(user.text(kIt), "55");
    EXPECT_EQ(user.pixel(kIt, {70, 10}), RGB(0, 255, 0));
    keys({"Backspace", "Backspace"});
    EXPECT_FALSE(edit);
}

}  // namespace
}  // namespace platform
