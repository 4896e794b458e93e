// What every control must bear, whatever it shows. The sanitizers are the judges.
#include <random>

#include "gui/controls/calendar/clk_ctrl.h"
#include "platform/desktop/classes/application.h"
#include "tests/controls/gallery_fixture.h"

namespace zn {
namespace {

constexpr const char16_t* kControls[] = {
    u"IDC_OK",        u"IDC_MORE",       u"IDC_PAD",      u"IDC_LAMP",     u"IDC_CUT",
    u"IDC_EDIT",      u"IDC_NAME",       u"IDC_COMBO",    u"IDC_SPIN",     u"IDC_MIXED",
    u"IDC_TICKS",     u"IDC_CHOICES",    u"IDC_TABS",     u"IDC_LIST",     u"IDC_GRID",
    u"IDC_LOG",       u"IDC_LIST_BOX",   u"IDC_JOBS",     u"IDC_CALENDAR", u"IDC_PIE",
    u"IDC_WEEKDAY",   u"IDC_TIME",       u"IDC_ADDRESS",  u"IDC_TIMELINE", u"IDC_CAMERAS",
    u"IDC_WEEK_PLAN", u"IDC_THUMBNAILS", u"IDC_SCHEDULE", u"IDC_DRIVES",   u"IDC_ZONES",
    u"IDC_YEAR",      u"IDC_STATES",     u"IDC_MAP",      u"IDC_PROGRESS", u"IDC_CLOCK"};

class RoughUse : public GalleryTest {
 protected:
    int below(int end) { return static_cast<int>(dice_() % std::max(end, 1)); }

    // A click, double click or drag somewhere on it, and a key.
    void act_on(HWND control) {
        constexpr uint32_t kKeys[] = {VK_SPACE, VK_LEFT, VK_RIGHT, VK_UP,     VK_DOWN, VK_HOME,
                                      VK_END,   VK_NEXT, VK_TAB,   VK_RETURN, '7'};
        const RECT all = window_rect(control);
        const auto somewhere = [&] {
            return POINT{all.left + below(width_of(all)), all.top + below(height_of(all))};
        };
        const uint32_t button = below(4) ? MK_LBUTTON : MK_RBUTTON,
                       key = kKeys[below(std::size(kKeys))];
        set_cursor_position(somewhere());
        for (int clicks = 1 + below(2); clicks > 0; --clicks) {
            make_button_input(button, true);
            if (!below(3)) set_cursor_position(somewhere() + POINT{below(60) - 30, below(60) - 30});
            make_button_input(button, false);
        }
        for (const bool down : {true, false}) make_key_input(key, down);
        run_pending_messages();
    }

 private:
    std::mt19937 dice_;  // the same throws in every run
};

TEST_F(RoughUse, OwnerMayRemoveAControlWhileItTellsSomething) {
    for (const char16_t* name : kControls) {
        const HWND control = gallery().GetWndItem(name)->m_hWnd;
        int patience = below(6);
        gallery().on_heard = [&] {
            if (patience-- == 0) gallery().RemWnd(name, 1);
        };
        for (int turn = 0; turn < 12 && is_window(control); ++turn) act_on(control);
        gallery().on_heard = nullptr;
        gallery().RemWnd(name, 1);
        EXPECT_FALSE(capture_window()) << testing::PrintToString(std::u16string(name));
    }
}

TEST_F(RoughUse, OwnerMayRemoveAControlAsItTakesTheFocusFromAnother) {
    for (const char16_t* name : kControls) {
        const std::string control = name_of(gallery().GetWndItem(name));
        gallery().GetWndItem(u"IDC_DAYS")->SetFocus();
        gallery().on_heard = [&] {
            if (focus_window() != gallery().GetWndItem(u"IDC_DAYS")->m_hWnd)
                gallery().RemWnd(name, 1);
        };
        user.click(control);
        gallery().on_heard = nullptr;
        gallery().RemWnd(name, 1);
        EXPECT_FALSE(capture_window()) << control;
    }
}

TEST_F(RoughUse, AnySizeWillDo) {
    for (const char16_t* name : kControls) {
        CWnd& control = *gallery().GetWndItem(name);
        control.SetWindowPos(nullptr, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
        for (const SIZE size : {SIZE{0, 0}, {1, 1}, {18, 300}, {110, 26}, {700, 9}, {900, 500}}) {
            control.MoveWindow(CRect({20, 20}, size));
            for (int turn = 0; turn < 2 && size.cx; ++turn) act_on(control.m_hWnd);
        }
        gallery().RemWnd(name, 1);
    }
}

TEST_F(RoughUse, ADisabledControlLetsGoOfTheMouseAndSaysNothing) {
    the<ClkCtrl>(u"IDC_CLOCK").Stop();  // it would go on telling the time
    for (const char16_t* name : kControls) {
        SCOPED_TRACE(testing::PrintToString(std::u16string(name)));
        CWnd& control = *gallery().GetWndItem(name);
        user.press(name_of(&control));
        control.EnableWindow(false);
        EXPECT_FALSE(capture_window());
        heard();
        const std::u16string before = control.Describe();
        user.release();
        for (const char* key : {"Space", "Down", "Right", "7"}) user.key(key);
        EXPECT_EQ(heard(), "");
        EXPECT_EQ(control.Describe(), before);
    }
}

}  // namespace
}  // namespace zn
