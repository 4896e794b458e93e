#include "programs/playback/search/results/rst_panel.h"

#include "app/panels/timeline/tmln_panel.h"
#include "gui/controls/lists/list_ctrl.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/playing/player.h"

namespace zn {

void QryRstPanel::add_row(ControlId id, std::initializer_list<WndText> texts) {
    auto* const list = GetCtrl<ListCtrl>(id);
    if (!list) return;
    const int row = list->InsertItem(list->GetItemCount(), u"");
    int column = 0;
    for (const WndText& text : texts) list->SetItemText(row, column++, text.str());
}

void QryRstPanel::clear_list(ControlId id) {
    if (auto* const list = GetCtrl<ListCtrl>(id)) list->DeleteAllItems();
}

void QryRstPanel::widen_column(ControlId id, int column) {
    auto* const list = GetCtrl<ListCtrl>(id);
    if (!list) return;
    const int before = list->GetColumnWidth(column);
    list->SetColumnWidth(column, LVSCW_AUTOSIZE);
    if (list->GetColumnWidth(column) < before) list->SetColumnWidth(column, before);
}

int QryRstPanel::clicked_row(const NMHDR* click) {
    return GetAppSts()->is_idle() ? reinterpret_cast<const NMLISTVIEW*>(click)->iItem : -1;
}

void QryRstPanel::show_recording(utime time, utime end) {
    TmlnPanel* const timeline = GetTmlnPanel();
    if (!timeline) return;
    timeline->SetCurTime(time);
    GetAppSts()->SetPlaying(1);
    if (!GetPlbFrame()->player().GotoPlb(timeline->GetCamSel(), time, end))
        GetAppSts()->SetPlaying(0);
}

}  // namespace zn
