#include "app/panels/timeline/evt_panel.h"

#include <algorithm>

#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/span_kinds.h"
#include "app/panels/timeline/tmln_panel.h"
#include "common/time/utime.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"

namespace zn {
namespace {

constexpr char16_t kCameras[] = u"IDC_EVT_CAM", kList[] = u"IDC_EVT_LIST";
constexpr int kRowsOfPage = 100;

}  // namespace

EvtPanel* GetEvtPanel() { return find_panel<EvtPanel>(u"IDP_EVT"); }

void EvtPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    add_columns(*this, kList, {{u"IDS_EVT_LIST_TIME", 100}, {u"IDS_EVT_LIST_EVENT", 124}});
    show_page(0);
}

int EvtPanel::GetCam() const {
    const auto* const box = GetCtrl<ComboBox>(kCameras);
    return box && box->GetCurSel() >= 0 ? box->GetItemData(box->GetCurSel()) : -1;
}

void EvtPanel::SetCam(int camera) {
    auto* const box = GetCtrl<ComboBox>(kCameras);
    for (int index = 0; box && index < box->GetItemCount(); ++index) {
        if (box->GetItemData(index) == camera) box->SetCurSel(index);
    }
}

void EvtPanel::SetCams(const AppCtx* context) {
    auto* const box = GetCtrl<ComboBox>(kCameras);
    if (!box) return;
    const int before = GetCam();
    box->DeleteAllItems();
    for (int camera = 0; context && camera < context->GetCamCount(); ++camera) {
        // Cameras that an opened backup lacks have no name.
        const char16_t* const name = context->GetCamName(camera);
        if (!context->IsCovertCam(camera) && (*name || !context->IsBackupFolder()))
            box->AddItem(name, camera);
    }
    box->SetCurSel(0);
    SetCam(before);
}

void EvtPanel::SetEvent(const PKB_TIMELINE_RSP& timeline) {
    // An event that began the day before is listed at midnight, where this day's part begins.
    const utime midnight = shown_day();
    events_.clear();
    for (const auto& row : timeline.cameras) {
        if (static_cast<int>(row.camera) != GetCam()) continue;
        for (const auto& span : row.spans) {
            for (const auto& cause : span.causes) {
                if (is_event(cause.kind))
                    events_.push_back({std::max(span.start, midnight), cause.kind});
            }
        }
    }
    std::ranges::stable_sort(events_, {}, &Event::time);
    show_page(0);
}

void EvtPanel::RemAllEvent() {
    events_.clear();
    show_page(0);
}

void EvtPanel::SetTimeFormat(const char16_t* pattern) {
    times_.time = pattern;
    show_page(page_);
}

void EvtPanel::show_page(int page) {
    const int count = std::ssize(events_), pages = std::max((count - 1) / kRowsOfPage + 1, 1);
    page_ = std::clamp(page, 0, pages - 1);
    SetChildWndText(u"IDC_EVT_PAGE",
                    count ? format(u"%d / %d", page_ + 1, pages) : LoadStringW(u"IDS_EVT_NONE"));
    enable_ctrl(*this, u"IDC_EVT_PREV", page_ > 0);
    enable_ctrl(*this, u"IDC_EVT_NEXT", page_ + 1 < pages);

    auto* const list = GetCtrl<ListCtrl>(kList);
    if (!list) return;
    list->DeleteAllItems();
    for (int n = page_ * kRowsOfPage; n < std::min(count, (page_ + 1) * kRowsOfPage); ++n) {
        list->SetItemText(list->InsertItem(n, times_.clock_of(events_[n].time)), 1,
                          event_text(events_[n].kinds));
    }
}

const MessageMap* EvtPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {
                                    on_control(CBN_SELENDOK, kCameras, &EvtPanel::OnCameraChosen),
                                    on_command(u"IDC_EVT_PREV", &EvtPanel::OnPrevPage),
                                    on_command(u"IDC_EVT_NEXT", &EvtPanel::OnNextPage),
                                    on_notify(NM_DBLCLK, kList, &EvtPanel::OnListDblClk),
                                }};
    return &map;
}

void EvtPanel::OnCameraChosen() { SendCmd(kCmdFillEvents, as_param(this)); }

void EvtPanel::OnListDblClk(NMHDR*, Param*) {
    const int row = GetCtrl<ListCtrl>(kList)->GetNextItem(-1, LVNI_SELECTED);
    if (row < 0 || !GetTmlnPanel()) return;
    const utime time = events_[page_ * kRowsOfPage + row].time;
    if (!may_move()) SendCmd(kCmdStop);
    SendCmd(kCmdShowCamera, GetCam());
    GetTmlnPanel()->Jump(time);
}

}  // namespace zn
