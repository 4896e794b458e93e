#include "programs/watch/pages/log_panel.h"

#include "app/panels/shared/panel_help.h"
#include "common/time/utime.h"
#include "gui/controls/lists/log_ctrl.h"

namespace zn {
namespace {

constexpr uint32_t kTimer = 0x4000, kPeriodMs = 1000;
constexpr int kMostLines = 100;

}  // namespace

WchLogPanel* GetLogPanel() { return find_panel<WchLogPanel>(u"IDP_LOG"); }

void write_log(std::u16string source, std::u16string description) {
    SYSTEMTIME now{};
    GetCurDateTime(now);
    if (WchLogPanel* const panel = GetLogPanel())
        panel->AddLine(now, std::move(source), std::move(description));
}

LogCtrl* WchLogPanel::list() const { return GetCtrl<LogCtrl>(u"IDC_LOG"); }

void WchLogPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    StartTimer(kTimer, kPeriodMs);
}

// Scrolls to the newest event. A list that has become smaller would hide it, and show_pending()
// would think that the user reads older events.
void WchLogPanel::OnSize(SizeEvent* event) {
    Panel::OnSize(event);
    if (list()) list()->SetCurSel(list()->GetItemCount() - 1);
}

int WchLogPanel::AddLine(const SYSTEMTIME& time, std::u16string source,
                         std::u16string description) {
    if (!GetAppSts()->IsLogined()) return 0;
    if (pending_.size() == kMostLines) pending_.pop_front();
    pending_.push_back({time, std::move(source), std::move(description)});
    return 1;
}

void WchLogPanel::set_formats(const char16_t* date, const char16_t* time) {
    if (!list()) return;
    list()->SetDateFmt(date);
    list()->SetTimeFmt(time);
}

int WchLogPanel::OnTimer(TimerEvent* event) {
    if (event->id != kTimer) return Panel::OnTimer(event);
    onIdleUpdUI();  // nobody else calls it while the PTZ page covers this panel
    if (list() && !pending_.empty()) show_pending(*list());
    return 1;
}

void WchLogPanel::show_pending(LogCtrl& list) {
    const int last = list.GetItemCount() - 1;
    const bool reads_older =
        last >= 0 && list.GetItemRect(last).top >= client_rect(list.m_hWnd).bottom;
    for (const Line& line : pending_)
        list.AddLog(&line.time, line.source.c_str(), line.description.c_str());
    pending_.clear();
    while (list.GetItemCount() > kMostLines) list.DeleteItem(0);
    if (!reads_older) list.SetCurSel(list.GetItemCount() - 1);
}

void WchLogPanel::onIdleUpdUI() {
    if (GetAppSts()->IsLogined()) return;
    pending_.clear();
    if (list() && list()->GetItemCount() > 0) list()->DeleteAllItems();
}

}  // namespace zn
