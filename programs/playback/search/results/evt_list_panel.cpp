#include "programs/playback/search/results/evt_list_panel.h"

#include "app/panels/shared/camera_name.h"
#include "app/panels/timeline/span_kinds.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "programs/playback/frame/frame.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"IDC_QRY_EVT_LIST";
constexpr int kTimeColumn = 3;

}  // namespace

const MessageMap* QryEvtListPanel::GetMessageMap() const {
    static const MessageMap map{QryRstPanel::GetMessageMap(),
                                {on_notify(NM_CLICK, kList, &QryEvtListPanel::OnClick)}};
    return &map;
}

void QryEvtListPanel::OnInit(InitEvent* event) {
    QryRstPanel::OnInit(event);
    add_columns(*this, kList,
                {{u"IDS_INDEX", 40},
                 {u"IDS_EVT_LIST_CAM", 88},
                 {u"IDS_EVT_LIST_EVENT", 74},
                 {u"IDS_EVT_LIST_TIME", 188}});
}

void QryEvtListPanel::Clear() {
    clear_list(kList);
    events_.clear();
}

void QryEvtListPanel::AddResult(const QryRstItem& event) {
    events_.push_back(event);
    add_row(kList, {events_.size(), camera_name(event.camera), event_text(event.kinds),
                    GetPlbFrame()->time_format().span_of(event.time, event.end)});
    if (auto* const list = GetCtrl<ListCtrl>(kList)) list->EnsureVisible(list->GetItemCount() - 1);
    widen_column(kList, kTimeColumn);
}

void QryEvtListPanel::OnClick(NMHDR* click, Param*) {
    if (const QryRstItem* const event = clicked(click, events_))
        show_recording(event->time, event->end);
}

}  // namespace zn
