#include "gui/controls/lists/list_ctrl_ex.h"

#include <algorithm>

#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/engine/drawings/fonts.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kButtonWidth = 25;
constexpr uint32_t kCurrent = LVIS_SELECTED | LVIS_FOCUSED;

// Makes a hidden control. Null for a type that cannot edit a cell.
std::unique_ptr<CWnd> make_control(uint32_t type, const char16_t* caption, CWnd* list,
                                   uint32_t id) {
    if (type == kCtrlEdit) {
        auto edit = std::make_unique<Edit>();
        edit->Create(WS_CHILD | ES_CENTER, {}, list, id);
        return edit;
    }
    if (type == kCtrlButton) {
        auto button = std::make_unique<Button>();
        button->Create(caption, WS_CHILD | button_style::kCenter, {}, list, id);
        return button;
    }
    if (type != kCtrlComboBox) return nullptr;
    auto box = std::make_unique<ComboBox>();
    box->Create(WS_CHILD | CBS_DROPDOWNLIST, {}, list, id);
    return box;
}

}  // namespace

const MessageMap* ListCtrlEx::GetMessageMap() const {
    static const MessageMap map{ListCtrl::GetMessageMap(),
                                {on_message(kMsgBuddyNotify, &ListCtrlEx::OnBuddyNotify)}};
    return &map;
}

void ListCtrlEx::OnPreInit(PreInitEvent* event) {
    ListCtrl::OnPreInit(event);
    event->create->style |= LVS_SHOWSELALWAYS | LVS_REPORT | LVS_AUTOARRANGE;
}

void ListCtrlEx::OnInit(InitEvent* event) {
    ListCtrl::OnInit(event);
    SetExtendedStyle(GetExtendedStyle() | LVS_EX_FULLROWSELECT);
    header().SetBuddyWnd(m_hWnd);
}

void ListCtrlEx::OnRelease(ReleaseEvent* event) {
    DeleteAllItems();
    controls_.clear();
    ListCtrl::OnRelease(event);
}

// ---- Rows and their progress bars

ListCtrlEx::RowData* ListCtrlEx::row_data(int row) {
    const auto found = rows_.find(ListCtrl::GetItemData(row));
    return found == rows_.end() ? nullptr : &found->second;
}

int ListCtrlEx::InsertItem(const LVITEMW* item) {
    if (!item || item->iItem < 0 || item->iSubItem < 0) return -1;
    LVITEMW native = *item;
    native.mask |= LVIF_PARAM;
    native.lParam = ++last_key_;
    rows_[native.lParam].data = item->lParam;
    const int row = ListCtrl::InsertItem(&native);
    if (row < 0) rows_.erase(native.lParam);
    return row;
}

bool ListCtrlEx::GetItem(LVITEMW* item) {
    if (!ListCtrl::GetItem(item)) return false;
    item->lParam = GetItemData(item->iItem);
    return true;
}

bool ListCtrlEx::SetItem(const LVITEMW* item) {
    if (item->mask & LVIF_PARAM) SetItemData(item->iItem, item->lParam);
    LVITEMW native = *item;
    native.mask &= ~LVIF_PARAM;
    return ListCtrl::SetItem(&native);
}

Param ListCtrlEx::GetItemData(int row) { return row_data(row) ? row_data(row)->data : 0; }

bool ListCtrlEx::SetItemData(int row, Param data) {
    RowData* const record = row_data(row);
    if (record) record->data = data;
    return record;
}

int ListCtrlEx::SetCtrlItem(int row, int column, uint32_t id, uint32_t type, uint32_t least,
                            uint32_t most, uint32_t position) {
    RowData* const record = row_data(row);
    if (!record) return 0;
    record->bars.erase(column);
    if (type == kCtrlProgress) record->bars[column] = {least, most, position};
    Invalidate(false);
    tell(kCellCtrlMade, nullptr, id, type);
    return 1;
}

ListCtrlEx::Progress* ListCtrlEx::bar_at(int row, int column) {
    RowData* const record = row_data(row);
    return record && record->bars.contains(column) ? &record->bars[column] : nullptr;
}

void ListCtrlEx::SetProgressRange(int row, int column, uint32_t least, uint32_t most) {
    if (Progress* bar = bar_at(row, column)) *bar = {least, most, bar->position};
    Redraw();
}

void ListCtrlEx::GetProgressRange(int row, int column, uint32_t& least, uint32_t& most) {
    if (const Progress* bar = bar_at(row, column)) least = bar->least, most = bar->most;
}

void ListCtrlEx::SetProgressPos(int row, int column, uint32_t position) {
    if (Progress* bar = bar_at(row, column)) bar->position = position;
    Redraw();
}

void ListCtrlEx::GetProgressPos(int row, int column, uint32_t& position) {
    if (const Progress* bar = bar_at(row, column)) position = bar->position;
}

void ListCtrlEx::paint_bar(HDC dc, const RECT& cell, const Progress& bar) {
    const auto share = [&](int whole) {
        return bar.most
                   ? static_cast<int>(int64_t{std::min(bar.position, bar.most)} * whole / bar.most)
                   : 0;
    };
    const RECT done{cell.left, cell.top, cell.left + share(width_of(cell)), cell.bottom};
    const Drawing& drawing = or_empty(GetDrawing(kDrawOwn));
    if (drawing.IsExist(IDDRI_LISTCTRL_PROGRESS_COLOR)) {
        drawing.Draw(IDDRI_LISTCTRL_PROGRESS_COLOR, dc, done);
    } else {
        DrawGradation(dc, &done, look::kProgressFrom, look::kProgressTo, kGradationRightward, 0,
                      -1);
    }
    paint_text(dc, GetFontFromId(), ink_of(m_hWnd, GetDefTextColor()),
               format(u"%.2d%%", share(100)), cell, kOneLine | DT_CENTER);
}

uint32_t ListCtrlEx::OnCustomDrawEx(CustomDrawExEvent* event) {
    const auto& cell = *reinterpret_cast<NMLVCUSTOMDRAW*>(event->draw);
    if (!(cell.nmcd.dwDrawStage & CDDS_SUBITEM)) return CDRF_NOTIFYSUBITEMDRAW;
    const Progress* const bar = bar_at(cell.nmcd.dwItemSpec, cell.iSubItem);
    if (!bar) return CDRF_DODEFAULT;
    paint_bar(cell.nmcd.hdc, cell.nmcd.rc, *bar);
    return CDRF_SKIPDEFAULT;
}

// ---- The controls of the columns

void ListCtrlEx::tell(int32_t code, CWnd* window, uint32_t id, uint32_t type) {
    NMCELLCTRL notice{{nullptr, 0, code}, window, id, type};
    SendNotify(&notice.hdr);
}

int ListCtrlEx::SetCtrlItem(int, int column, uint32_t id, uint32_t type, const char16_t* caption) {
    if (controls_.contains(column)) return 0;
    std::unique_ptr<CWnd> made = make_control(type, caption, this, id);
    if (!made || !made->m_hWnd || !AddWnd(made.get())) return 0;
    CWnd* const window = made.release();
    zn::SetWndFont(window->m_hWnd, DuplicateFont(GetFontFromId()));
    window->SetFont(zn::GetFontFromId(window->m_hWnd, 0));
    controls_[column] = {id, type};
    tell(kCellCtrlMade, window, id, type);
    return 1;
}

int ListCtrlEx::column_of(HWND window) const {
    for (const auto& [column, control] : controls_) {
        if (handle_of(GetWndItem(control.id)) == window) return column;
    }
    return -1;
}

void ListCtrlEx::place_controls() {
    for (const auto& [column, control] : controls_) {
        CWnd* const window = GetWndItem(control.id);
        RECT cell;
        if (!window || !GetSubItemRect(current_row_, column, LVIR_LABEL, &cell)) continue;
        if (control.type == kCtrlButton) cell.left = std::max(cell.left, cell.right - kButtonWidth);
        if (control.type == kCtrlEdit && (GetExtendedStyle() & LVS_EX_GRIDLINES))
            ++cell.left, --cell.bottom;
        window->MoveWindow(cell);
    }
}

void ListCtrlEx::show_control(int column, const ColumnCtrl& control) {
    const std::u16string text = GetItemText(current_row_, column);
    if (Edit* edit = GetCtrl<Edit>(control.id)) edit->SetWindowText(text);
    if (ComboBox* box = GetCtrl<ComboBox>(control.id)) {
        int item = 0;
        while (item < box->GetItemCount() && box->GetItemText(item) != text) ++item;
        box->SetCurSel(item);
    }
    show_window(handle_of(GetWndItem(control.id)), SW_SHOWNA);
}

void ListCtrlEx::follow_selection(const NMLISTVIEW& change) {
    current_row_ = change.iItem;
    for (const auto& [column, control] : controls_)
        show_window(handle_of(GetWndItem(control.id)), SW_HIDE);
    if (change.uNewState != kCurrent || is_key_down(VK_SHIFT)) return;
    place_controls();
    for (const auto& [column, control] : controls_) show_control(column, control);
}

int ListCtrlEx::OnReflectNotify(NotifyEvent* event) {
    const auto* const item = reinterpret_cast<const NMLISTVIEW*>(event->header);
    if (event->header->code == LVN_ITEMCHANGED) follow_selection(*item);
    if (event->header->code == LVN_DELETEITEM) {
        rows_.erase(item->lParam);
        follow_selection({});  // hides the controls, because the rows move up under them
    }
    return ListCtrl::OnReflectNotify(event);
}

Param ListCtrlEx::OnBuddyNotify(Param, Param notice) {
    const int32_t code = record_of<NMHDR>(notice).code;
    if (code == HDN_ENDTRACKW) place_controls();
    if (code == HDN_ITEMCLICKW) {
        NMSORT sort{{nullptr, 0, kSortWanted}, header().GetSortType(), header().GetSortIndex()};
        SendNotify(&sort.hdr);
    }
    return 0;
}

// A key that ends the editing must not end the dialog too.
int ListCtrlEx::OnKeyPress(KeyEvent* event) {
    const int column = column_of(event->window);
    Edit* const edit = column < 0 ? nullptr : GetCtrl<Edit>(controls_[column].id);
    if (!edit || (event->key != VK_RETURN && event->key != VK_ESCAPE)) return 0;
    if (event->key == VK_RETURN) SetItemText(current_row_, column, edit->GetWindowText());
    const HWND window = event->window;
    SetFocus();
    show_window(window, SW_HIDE);
    return 1;
}

int ListCtrlEx::OnCommand(CmdEvent* event) {
    const int column = column_of(event->control);
    if (column < 0) return 1;
    const ColumnCtrl control = controls_[column];
    ComboBox* const box = GetCtrl<ComboBox>(control.id);
    if (box && event->code == CBN_SELCHANGE) {
        SetItemText(current_row_, column, box->GetItemText(box->GetCurSel()));
        box->ShowWnd(0);
    } else if (control.type != kCtrlButton || event->code != BN_CLICKED) {
        return 1;
    }
    tell(kCellCtrlUsed, GetWndItem(control.id), control.id, control.type);
    return 1;
}

}  // namespace zn
