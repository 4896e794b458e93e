#include "app/panels/playback/bmk_panel.h"

#include "app/context/lists/bookmarks.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/tmln_panel.h"
#include "gui/controls/lists/columns.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/engine/frames/frame.h"

namespace zn {
namespace {

constexpr char16_t kName[] = u"IDP_BMK", kList[] = u"IDC_BMK_LIST", kField[] = u"IDC_BMK_NAME";
constexpr int kTimeWidth = 186, kNameWidth = 196;

TimeFormat times;

}  // namespace

BmkPanel* GetBmkPanel() { return find_panel<BmkPanel>(kName); }

void show_bmk_panel() {
    if (!GetBmkPanel() && GetFrame()) {
        auto panel = std::make_unique<BmkPanel>();
        if (panel->Create(GetFrame(), kName) && GetFrame()->AddWnd(panel.get())) panel.release();
    }
    if (BmkPanel* const panel = GetBmkPanel()) panel->DoModeless();
}

void BmkPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    SetResizing(0);
    add_columns(*this, kList, {{u"IDS_EVT_LIST_TIME", kTimeWidth}, {u"IDS_BMK_NAME", kNameWidth}});
    UpdateList();
}

void BmkPanel::SetTimeFormat(TimeFormat format) {
    times = std::move(format);
    if (BmkPanel* const panel = GetBmkPanel()) panel->UpdateList();
}

void BmkPanel::UpdateList() {
    RemAllList();
    auto* const list = GetCtrl<ListCtrl>(kList);
    if (!list || !GetBmk()) return;
    for (const Bookmark& bookmark : GetBmk()->GetBmks()) {
        list->SetItemText(list->InsertItem(list->GetItemCount(), times.moment_of(bookmark.time)), 1,
                          bookmark.name);
    }
}

void BmkPanel::RemAllList() {
    if (auto* const list = GetCtrl<ListCtrl>(kList)) list->DeleteAllItems();
}

int BmkPanel::selected_row() const {
    const auto* const list = GetCtrl<ListCtrl>(kList);
    return list && GetBmk() ? list->GetNextItem(-1, LVNI_SELECTED) : -1;
}

void BmkPanel::onIdleUpdUI() {
    enable_ctrl(*this, u"IDC_BMK_ADD", current_ctx() != nullptr);
    enable_ctrl(*this, u"IDC_BMK_DEL", selected_row() >= 0);
}

const MessageMap* BmkPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {
                                    on_command(u"IDC_BMK_ADD", &BmkPanel::OnOK),
                                    on_command(u"IDC_BMK_DEL", &BmkPanel::OnDelete),
                                    on_notify(NM_DBLCLK, kList, &BmkPanel::OnListDblClk),
                                }};
    return &map;
}

void BmkPanel::OnOK() {
    if (!GetBmk() || !GetTmlnPanel() || !current_ctx()) return;
    std::u16string name;
    GetChildWndText(kField, name);
    GetBmk()->AddBmk(name.c_str(), GetTmlnPanel()->GetCurTime());
    SetChildWndText(kField, u"");
    keep_change();
}

void BmkPanel::OnDelete() {
    if (selected_row() >= 0 && GetBmk()->RemBmk(selected_row())) keep_change();
}

// Saves at once, because a console that stands open for weeks seldom ends in good order.
void BmkPanel::keep_change() {
    UpdateList();
    if (TmlnPanel* const timeline = GetTmlnPanel()) timeline->UpdateBmk();
    if (!GetBmk()->SaveToFile(kBookmarkFile)) warn(u"IDS_WRITE_FAILED", MB_OK);
}

void BmkPanel::OnListDblClk(NMHDR*, Param*) {
    const int row = selected_row();
    if (row < 0 || row >= std::ssize(GetBmk()->GetBmks()) || !GetTmlnPanel()) return;
    if (!may_move()) SendCmd(kCmdStop);
    GetTmlnPanel()->Jump(GetBmk()->GetBmks()[row].time);
}

}  // namespace zn
