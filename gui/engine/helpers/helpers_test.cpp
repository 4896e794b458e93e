#include <gtest/gtest.h>

#include "gui/engine/application/win_app.h"
#include "gui/engine/application/wndless.h"
#include "gui/engine/helpers/monitors.h"
#include "gui/engine/helpers/utilities.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/input/ctrl_group.h"

namespace zn {
namespace {

TEST(SysTime, IsOrderedWithoutItsWeekday) {
    const SysTime eve({2007, 12, 1, 31, 10, 0, 0, 500});
    EXPECT_TRUE(eve == SysTime({2007, 12, 6, 31, 10, 0, 0, 500}));
    EXPECT_TRUE(eve < SysTime({2008, 1, 0, 1, 0, 0, 0, 0}));
    EXPECT_TRUE(eve < SysTime({2007, 12, 0, 31, 10, 0, 1, 0}));
}

TEST(CtrlGroup, FindsTheFirstGroupOfAControlAndRenumbersGroupsWhenOneGoes) {
    CtrlGroup groups;
    for (const uint32_t control : {9, 4}) groups.AddGroupCtrl(groups.AddGroup(), control);
    groups.AddGroupCtrl(1, 9);
    groups.SetGroupOldCtrl(1, 9);
    EXPECT_EQ(groups.GetGroup(9), 0);
    groups.RemGroup(0);
    EXPECT_EQ(groups.GetGroupCtrl(0, 0), 4u);
    EXPECT_EQ(groups.GetGroupOldCtrl(0), 9u);
    EXPECT_EQ(groups.GetGroupOldCtrl(groups.GetGroup(5)), 0u);
}

TEST(Monitors, AWindowsMonitorIsFoundAgainByItsName) {
    MultiMon all;
    ASSERT_TRUE(all.Init());
    MONITORINFOEXW last, found;
    ASSERT_TRUE(all.GetInfo(all.GetCount() - 1, &last));
    CWnd window;
    window.CreateEx(0, nullptr, nullptr, WS_POPUP, inflated(last.rcMonitor, -9, -9), nullptr, 0);
    std::u16string name;
    ASSERT_TRUE(GetMonDevName(window.m_hWnd, name) && GetMonInfoFromDevName(name.c_str(), &found));
    EXPECT_EQ(found.rcMonitor, last.rcMonitor);
    int index = -1;
    all.GetFromWnd(window.m_hWnd, &index);
    EXPECT_EQ(index, all.GetCount() - 1);
    EXPECT_FALSE(GetMonInfoFromDevName(u"none", &found));
}

TEST(Wndless, NeedsAnApplicationAndKeepsItsOwnClass) {
    Wndless host(u"Own");
    EXPECT_FALSE(host.Create());
    WinApp application;
    ASSERT_TRUE(host.Create(u"Other"));
    EXPECT_TRUE(IsClassName(host.m_hWnd, u"OWN"));
    EXPECT_FALSE(host.IsShowWnd());
}

}  // namespace
}  // namespace zn
