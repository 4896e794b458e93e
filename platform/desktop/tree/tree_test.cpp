#include <gmock/gmock.h>

#include <thread>

#include "platform/desktop/tree/monitors.h"
#include "platform/desktop/tree/watched_window.h"
#include "platform/windows/clock.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255);

TEST(Tree, ABorderChosenDuringCreationHoldsAtEverySize) {
    WatchedWindow top({100, 50, 400, 250});
    int border = 0;
    WatchedWindow child({10, 20, 110, 70}, &top, 1,
                        [&](uint32_t message, Param wParam, Param lParam) {
                            if (message == WM_CREATE) border = 3;
                            if (message == WM_NCCALCSIZE && wParam)
                                InflateRect(&record_of<RECT>(lParam), -border, -border);
                            return std::nullopt;
                        });
    EXPECT_EQ(point_of(child.last(WM_SIZE).lParam), (POINT{94, 44}));
    EXPECT_EQ(client_to_screen(child.m_hWnd, POINT{}), (POINT{113, 73}));
    const auto kinds = {WM_NCCALCSIZE, WM_CREATE, WM_SIZE, WM_MOVE, WM_STYLECHANGED};
    EXPECT_THAT(child.take(kinds),
                ElementsAre(WM_NCCALCSIZE, WM_CREATE, WM_NCCALCSIZE, WM_SIZE, WM_MOVE));

    child.MoveWindow({20, 20, 120, 70});
    EXPECT_THAT(child.take(kinds), ElementsAre(WM_MOVE));
    child.MoveWindow({20, 20, 24, 80});
    EXPECT_THAT(child.take(kinds), ElementsAre(WM_NCCALCSIZE, WM_SIZE));
    EXPECT_EQ(client_rect(child.m_hWnd), (RECT{0, 0, 0, 54}));
}

TEST(Tree, WhatIsUncoveredIsPaintedAndChildrenStayOverTheirParent) {
    WatchedWindow top({100, 100, 200, 200}), low({10, 10, 50, 50}, &top),
        high({30, 30, 70, 70}, &top);
    WatchedWindow inner({30, 0, 90, 10}, &low);
    top.colour = kRed, low.colour = kGreen, high.colour = kBlue, inner.colour = 1;
    const auto shown = [&] {
        run_pending_messages();
        return std::vector{colour_at(top.m_hWnd, {20, 20}), colour_at(top.m_hWnd, {40, 40}),
                           colour_at(top.m_hWnd, {60, 60}), colour_at(top.m_hWnd, {55, 15})};
    };
    EXPECT_THAT(shown(), ElementsAre(kGreen, kBlue, kBlue, kRed));
    top.Invalidate();
    low.RedrawWindow();
    EXPECT_THAT(shown(), ElementsAre(kGreen, kBlue, kBlue, kRed));
    low.SetWindowPos(HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_THAT(shown(), ElementsAre(kGreen, kGreen, kBlue, kRed));
    low.ShowWindow(SW_HIDE);
    EXPECT_THAT(shown(), ElementsAre(kRed, kBlue, kBlue, kRed));
    top.ScrollWindow(-15, -15);
    EXPECT_THAT(shown(), ElementsAre(kBlue, kBlue, kRed, kRed));
    high.DestroyWindow();
    EXPECT_THAT(shown(), ElementsAre(kRed, kRed, kRed, kRed));
}

TEST(Tree, OnlyWhatIsInvalidIsPaintedAndNothingWhileRedrawIsOff) {
    WatchedWindow top({0, 0, 100, 100}), near({0, 0, 20, 20}, &top), far({50, 50, 70, 70}, &top);
    const auto kinds = {WM_NCPAINT, WM_ERASEBKGND, WM_PAINT};
    for (WatchedWindow* window : {&top, &near, &far}) window->take(kinds);

    top.InvalidateRect(CRect(0, 0, 10, 10), false);
    EXPECT_THAT(top.take(kinds), ElementsAre(WM_PAINT));
    EXPECT_THAT(near.take(kinds), ElementsAre(WM_ERASEBKGND, WM_PAINT));
    EXPECT_THAT(far.take(kinds), IsEmpty());

    top.SetRedraw(false);
    top.SetRedraw(true);
    EXPECT_THAT(top.take(kinds), IsEmpty());
    top.SetRedraw(false);
    far.RedrawWindow();
    EXPECT_THAT(far.take(kinds), IsEmpty());
    top.SetRedraw(true);
    EXPECT_THAT(far.take(kinds), ElementsAre(WM_ERASEBKGND, WM_PAINT));
}

TEST(Tree, AWindowThatNeverPaintsDoesNotStopTimers) {
    TestClock clock;
    WatchedWindow top({0, 0, 10, 10}, nullptr, 0, [](uint32_t message, Param, Param) {
        return message == WM_PAINT ? std::optional<Param>(0) : std::nullopt;
    });
    top.SetTimer(1, 0);
    clock.advance(10);
    EXPECT_THAT(top.take({WM_PAINT, WM_TIMER}), ElementsAre(WM_PAINT, WM_TIMER));
}

TEST(Tree, AnotherThreadDrawsWhileWindowsMoveAndLeavesNoTrace) {
    for (const bool scrolls : {false, true}) {
        WatchedWindow top({0, 0, 100, 100}), video({0, 0, 50, 50}, &top);
        top.colour = kRed;
        run_pending_messages();
        HDC dc = nullptr;
        std::thread([&] { dc = get_dc(video.m_hWnd); }).join();
        if (scrolls) {
            top.ScrollWindow(50, 50);
        } else {
            video.MoveWindow({50, 50, 100, 100});
            top.MoveWindow({0, 0, 300, 120});
        }
        run_pending_messages();
        std::thread([&] {
            fill_rect(dc, {0, 0, 500, 500}, kGreen);
            release_dc(dc);
        }).join();
        EXPECT_EQ(colour_at(top.m_hWnd, {49, 49}), kGreen);
        EXPECT_EQ(colour_at(top.m_hWnd, {50, 49}), kRed);
        run_pending_messages();
        EXPECT_EQ(colour_at(top.m_hWnd, {49, 49}), kRed);
    }
}

TEST(Tree, TheWindowsOfAThreadGoWithIt) {
    std::thread([] {
        register_window_class(u"left behind", 0);
        open_window(
            {u"left behind", u"", WS_POPUP | WS_VISIBLE, 0, {0, 0, 9, 9}, nullptr, 0, nullptr});
    }).join();
    EXPECT_EQ(window_from_point({1, 1}), nullptr);
    EXPECT_EQ(active_window(), nullptr);
}

TEST(Monitors, AWindowIsCentredOnTheNearest) {
    EXPECT_EQ(work_area(), (RECT{0, 0, 1920, 1080}));
    EXPECT_EQ(monitor_of(RECT{-30, 0, 40, 10}).dwFlags, MONITORINFOF_PRIMARY);
    WatchedWindow lost({-5000, 0, -4800, 100});
    lost.CenterWindow();
    EXPECT_EQ(window_rect(lost.m_hWnd), (RECT{-740, 310, -540, 410}));
    lost.ShowWindow(SW_HIDE);  // like a dialog that has yet to open
    lost.CenterWindow();
    EXPECT_EQ(window_rect(lost.m_hWnd), (RECT{860, 490, 1060, 590}));
}

}  // namespace
}  // namespace platform
