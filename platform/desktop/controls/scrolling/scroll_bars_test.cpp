#include "platform/desktop/controls/scrolling/scroll_bars.h"

#include "platform/desktop/controls/test_parent.h"
#include "platform/windows/clock.h"

namespace platform {
namespace {

struct ScrollBarsTest : ControlTest {
    ScrollBarsTest() {
        page.handler = [this](uint32_t message, Param wParam, Param) -> std::optional<Param> {
            if (message != WM_VSCROLL) return {};
            codes.push_back(low_word(wParam));
            return set_scroll_pos(page.m_hWnd, SB_VERT,
                                  scrolled_position(page.m_hWnd, SB_VERT, wParam, 10));
        };
    }
    int set(int most, int position, uint32_t more = 0) {
        return set_scroll_info(page.m_hWnd, SB_VERT,
                               {sizeof(SCROLLINFO), SIF_ALL | more, 0, most, 200, position, 0});
    }
    int position() const { return scroll_pos(page.m_hWnd, SB_VERT); }

    std::vector<int> codes;
    WatchedWindow page{{0, 0, 100, 200}, &parent, kId};
};

TEST_F(ScrollBarsTest, ABarIsThereWhileItIsNeeded) {
    EXPECT_EQ(set(200, 50), 1);
    EXPECT_EQ(client_rect(page.m_hWnd).right, 84);
    EXPECT_EQ(set(199, 50), 0);
    EXPECT_EQ(client_rect(page.m_hWnd).right, 100);
    set(199, 0, SIF_DISABLENOSCROLL);
    user.press(kIt, POINT{92, 195});
    user.release();
    EXPECT_TRUE(page.GetStyle() & WS_VSCROLL);
    EXPECT_EQ(codes, std::vector<int>{});
}

TEST_F(ScrollBarsTest, ArrowsRepeatAndTheThumbReachesEveryPosition) {
    TestClock clock;
    set(999'999, 0);
    user.press(kIt, POINT{92, 195});
    clock.advance(1000);
    run_pending_messages();
    user.release();
    EXPECT_EQ(position(), 20);
    user.press(kIt, POINT{92, 20});
    user.move(kIt, POINT{300, 94});
    user.release();
    EXPECT_EQ(position(), 499'900);
    EXPECT_EQ(codes, (std::vector{SB_LINEDOWN, SB_LINEDOWN, SB_ENDSCROLL, SB_THUMBTRACK,
                                  SB_THUMBPOSITION, SB_ENDSCROLL}));
    EXPECT_EQ(page.take({WM_TIMER, WM_LBUTTONUP}), std::vector<uint32_t>{});
}

TEST_F(ScrollBarsTest, TheParentMayDrawTheParts) {
    on_notice<NMSCROLLBARDRAW>(NM_SCROLLBARDRAW, [](NMSCROLLBARDRAW& part) {
        if (part.part != SB_PAGEDOWN) return CDRF_DODEFAULT;
        fill_rect(part.hdc, part.rect, look::kWarn);
        return CDRF_SKIPDEFAULT;
    });
    set(999, 0);
    EXPECT_EQ(user.pixel(kIt, {92, 30}), look::kFaint);
    EXPECT_EQ(user.pixel(kIt, {92, 150}), look::kWarn);
}

}  // namespace
}  // namespace platform
