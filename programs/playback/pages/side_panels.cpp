#include "programs/playback/pages/side_panels.h"

#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"

namespace zn {
namespace {

constexpr struct {
    uint32_t tab;
    const char16_t *page, *button;
} kTabs[] = {
    {3, u"IDP_INFO", u"IDC_TAB_INFO"},
    {1, u"IDP_EVT", u"IDC_TAB_EVT"},
    {2, u"IDP_ADJ", u"IDC_TAB_ADJ"},
};

}  // namespace

void PlbOpTabPanel::OnInit(InitEvent* event) {
    TabPanel::OnInit(event);
    for (const auto& row : kTabs) AddTab(row.tab, row.page, row.button, 1);
    SwitchTab(kTabs[0].tab, 0);
}

int PlbOpTabPanel::OnCommand(CmdEvent* event) {
    for (const auto& row : kTabs) {
        if (event->code != BN_CLICKED || event->id != Id(row.button)) continue;
        SwitchTab(row.tab, 0);
        if (Id(row.page) == Id(u"IDP_EVT")) SendCmd(kCmdFillEvents);
        return 1;
    }
    return 0;
}

PlbInfoPanel* GetInfoPanel() { return find_panel<PlbInfoPanel>(u"IDP_INFO"); }

int recorded_day_count(const PKB_REC_PERIOD_RSP& period) {
    if (period.first <= 0 || period.last <= 0) return 0;
    utime first = 0, last = 0;
    utime_to_localutime(period.first, first);
    utime_to_localutime(period.last, last);
    return get_days(first, last);
}

void PlbInfoPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    show_recorder(nullptr);
    SetRecPeriod({}, {});
}

void PlbInfoPanel::show_recorder(const AppCtx* context) {
    const char16_t* name = LoadStringW(u"IDS_INFO_NO_RECORDER");
    if (context) name = context->IsBackupFolder() ? context->GetSvrName() : context->GetSysName();
    SetChildWndText(u"IDC_INFO_RECORDER", name);
    show_ctrl(*this, u"IDC_INFO_HINT", !context);
}

void PlbInfoPanel::SetRecPeriod(const PKB_REC_PERIOD_RSP& period, const TimeFormat& times) {
    const int days = recorded_day_count(period);
    SetChildWndText(
        u"IDC_INFO_REC_PERIOD",
        days ? times.date_of(period.first) + u" ~ " + times.date_of(period.last) : u"–");
    SetChildWndText(u"IDC_INFO_REC_DAYS",
                    format(u"%d %s", days, LoadStringW(days == 1 ? u"IDS_ONE_DAY" : u"IDS_DAYS")));
}

}  // namespace zn
