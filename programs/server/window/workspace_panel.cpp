#include "programs/server/window/workspace_panel.h"

#include "gui/controls/lists/list_ctrl.h"
#include "programs/server/window/window_operator.h"

namespace zn {
namespace {

constexpr int kLeastColumnWidth = 600, kScrollBarWidth = 16;

class LogList : public ListCtrl {
    uint32_t OnCustomDrawEx(CustomDrawExEvent* event) override {
        auto* const row = reinterpret_cast<NMLVCUSTOMDRAW*>(event->draw);
        if (row->nmcd.dwDrawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
        if (GetItemData(row->nmcd.dwItemSpec)) row->clrText = look::kWarn;
        return CDRF_DODEFAULT;
    }
};

}  // namespace

CWnd* new_log_list() { return new LogList; }

ListCtrl* SvrWorkspacePanel::list() const { return GetCtrl<ListCtrl>(u"IDC_SVR_LOG_LIST"); }

void SvrWorkspacePanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    EnableButtons(false, false);
    if (list()) list()->InsertColumn(0, u"log", LVCFMT_LEFT, kLeastColumnWidth);
}

void SvrWorkspacePanel::OnSize(SizeEvent* event) {
    Panel::OnSize(event);
    if (!list()) return;
    const int room = width_of(window_rect(list()->m_hWnd)) - kScrollBarWidth;
    list()->SetColumnWidth(0, std::max(room, kLeastColumnWidth));
}

void SvrWorkspacePanel::EnableButtons(bool start, bool stop) {
    enable_ctrl(*this, u"IDC_SVR_START", start);
    enable_ctrl(*this, u"IDC_SVR_STOP", stop);
}

void SvrWorkspacePanel::AddLine(const std::u16string& line, bool needs_a_look) {
    ListCtrl* const lines = list();
    if (!lines) return;
    // Adds 1 because GetCountPerPage counts only whole rows, and the top row is usually cut when
    // the list is scrolled to its end.
    const bool at_end =
        lines->GetTopIndex() + 1 + lines->GetCountPerPage() >= lines->GetItemCount();
    if (lines->GetItemCount() >= int{kMostLines}) lines->DeleteItem(0);
    const int row = lines->InsertItem(lines->GetItemCount(), line);
    lines->SetItemData(row, needs_a_look);
    if (at_end) lines->EnsureVisible(row);
}

void SvrWorkspacePanel::OnStart() { recorder_.Start(); }
void SvrWorkspacePanel::OnStop() { recorder_.Stop(); }

const MessageMap* SvrWorkspacePanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {
                                    on_command(u"IDC_SVR_START", &SvrWorkspacePanel::OnStart),
                                    on_command(u"IDC_SVR_STOP", &SvrWorkspacePanel::OnStop),
                                }};
    return &map;
}

}  // namespace zn
