#include "gui/controls/cameras/cam_sts_ctrl.h"

#include <algorithm>

#include "gui/controls/lists/header_ctrl.h"
#include "gui/engine/drawings/fonts.h"
#include "gui/engine/drawings/img_list.h"
#include "platform/desktop/controls/list_view/list_view.h"

namespace zn {
namespace {

constexpr uint32_t kFirstHeaderId = 100;
constexpr int kTextInset = 8;  // the same as for the column titles in HeaderCtrl

}  // namespace

void CamStsCtrl::OnRelease(ReleaseEvent* event) {
    DeleteAllItems();
    headers_.clear();
    ChartCtrl::OnRelease(event);
}

void CamStsCtrl::on_change() {
    content_changed();
    repaint();
}

void CamStsCtrl::tell(int32_t code, int index) {
    tagNMCamSts record{{nullptr, 0, code}, index, code == kSelected ? GetSelectedColumn() : 0};
    SendNotify(&record.hdr);
}

// ---- Columns

int CamStsCtrl::column_count() const { return headers_.empty() ? 0 : headers_[0]->GetItemCount(); }

void CamStsCtrl::SetMultiColumn(int groups) {
    std::vector<LVCOLUMNW> columns(column_count());
    for (int index = 0; index < count_of(columns); ++index) GetColumn(index, &columns[index]);
    headers_.clear();
    RemAllWnd();
    set_groups(groups);
    for (int group = 0; group < GetMultiColumn(); ++group) {
        auto* const header = new HeaderCtrl;
        header->Create(WS_CHILD | WS_VISIBLE, {}, this, kFirstHeaderId + group);
        header->SetDrawing(GetDrawing(kDrawOwn, IDCDR_CAMSTSCTRL_HDRCTRL));
        header->SetWndFont(DuplicateFont(GetFontFromId()));
        AddWnd(header);
        headers_.push_back(header);
    }
    for (const LVCOLUMNW& column : columns) AddColumn(&column);
    lay_out();
}

int CamStsCtrl::InsertColumn(int index, const LVCOLUMNW* column) {
    if (!column) return -1;
    const HDITEMW item = header_item(*column);
    int inserted = -1;
    for (HeaderCtrl* header : headers_) inserted = header->InsertItem(index, &item);
    fit_columns();
    return inserted;
}

int CamStsCtrl::InsertColumn(int index, const char16_t* text, int format, int width) {
    const LVCOLUMNW column{LVCF_FMT | LVCF_TEXT | (width == -1 ? 0 : LVCF_WIDTH), format, width,
                           text ? text : u""};
    return InsertColumn(index, &column);
}

int CamStsCtrl::GetColumn(int index, LVCOLUMNW* column) const {
    HDITEMW item;
    if (!column || headers_.empty() || !headers_[0]->GetItem(index, &item)) return 0;
    *column = {LVCF_FMT | LVCF_WIDTH | LVCF_TEXT | LVCF_IMAGE,
               item.fmt & HDF_JUSTIFYMASK,
               item.cxy,
               item.text,
               index,
               item.iImage,
               item.iOrder};
    return 1;
}

int CamStsCtrl::SetColumn(int index, const LVCOLUMNW* column) {
    if (!column || index < 0 || index >= column_count()) return 0;
    const HDITEMW item = header_item(*column);
    for (HeaderCtrl* header : headers_) header->SetItem(index, &item);
    return fit_columns(), 1;
}

int CamStsCtrl::DeleteColumn(int index) {
    for (HeaderCtrl* header : headers_) header->DeleteItem(index);
    return fit_columns(), 1;
}

void CamStsCtrl::DeleteAllColumns() {
    while (column_count() > 0) DeleteColumn(0);
}

// Narrows the columns that would reach into the next group.
void CamStsCtrl::fit_columns() {
    int room = group_left(1);
    for (int index = 0; index < column_count() && group_left(1) > 0; ++index) {
        HDITEMW item;
        headers_[0]->GetItem(index, &item);
        item.mask = HDI_WIDTH;
        item.cxy = std::min(item.cxy, room);
        for (HeaderCtrl* header : headers_) header->SetItem(index, &item);
        room -= item.cxy;
    }
    repaint();
}

int CamStsCtrl::OnNotify(NotifyEvent* event) {
    if (event->header->code != HDN_ENDTRACKW) return 0;
    const auto& tracked = *reinterpret_cast<const NMHEADERW*>(event->header);
    const LVCOLUMNW column{.mask = LVCF_WIDTH, .cx = tracked.pitem->cxy};
    return SetColumn(tracked.iItem, &column);
}

void CamStsCtrl::lay_out() {
    for (int group = 0; group < count_of(headers_); ++group)
        headers_[group]->MoveWindow({group_left(group), 0, group_left(group + 1), item_height_});
    if (!IsStyle(cam_sts_style::kAutoColumn)) return fit_columns();
    for (int index = 0; index < column_count(); ++index) {
        const LVCOLUMNW column{.mask = LVCF_WIDTH, .cx = group_left(1) / column_count()};
        SetColumn(index, &column);
    }
}

void CamStsCtrl::SetItemHeight(int height) {
    item_height_ = std::max(height, 1);
    lay_out();
    on_change();
}

// ---- The selection

int CamStsCtrl::GetSelectedColumn() const {
    return group_size() > 0 ? std::max(selected_, 0) / group_size() : 0;
}

RECT CamStsCtrl::rect_of(int index) const {
    if (index < 0 || group_size() == 0) return {};
    const int group = index / group_size(),
              top = (index % group_size() + 1) * item_height_ - scrolled();
    return {group_left(group), top, group_left(group + 1), top + item_height_};
}

int CamStsCtrl::HitTest(POINT point) const {
    for (int index = 0; point.y >= item_height_ && index < group_size() * GetMultiColumn();
         ++index) {
        if (contains(rect_of(index), point)) return index;
    }
    return -1;
}

void CamStsCtrl::SetSelectedItem(int number) {
    selected_ = std::max(number, 0) - 1;
    ever_selected_ = true;
    if (selected_ >= 0 && group_size() > 0) {
        const int top = selected_ % group_size() * item_height_;
        reveal(top, top + item_height_);
    }
    repaint();
    tell(kSelected, selected_);
}

int CamStsCtrl::OnMousePress(MouseEvent* event) {
    if (event->keys & MK_LBUTTON) begin_drag();
    return 0;
}

int CamStsCtrl::OnMouseRelease(MouseEvent* event) {
    SetFocus();
    if (!end_drag() || !contains(client(), event->point)) return 0;
    const int hit = HitTest(event->point);
    SetSelectedItem((hit >= 0 ? hit : selected_) + 1);
    return 0;
}

int CamStsCtrl::OnKeyPress(KeyEvent* event) {
    const int group = GetSelectedColumn(), last = count_of(rows()) - 1;
    const struct {
        uint32_t key;
        bool possible;
        int target;
    } moves[] = {
        {VK_UP, selected_ > 0, selected_ - 1},
        {VK_DOWN, selected_ < last, selected_ + 1},
        {VK_LEFT, group > 0, selected_ - group_size()},
        {VK_RIGHT, group + 1 < GetMultiColumn(), selected_ + group_size()},
        {VK_HOME, group > 0, 0},
        {VK_END, selected_ != last, last},
    };
    for (const auto& move : moves) {
        if (move.key == event->key)
            return move.possible && (SetSelectedItem(move.target + 1), true);
    }
    return ChartCtrl::OnKeyPress(event);
}

// ---- Painting

void CamStsCtrl::paint(HDC dc, const Drawing& drawing) {
    if (!rows().empty())
        drawing.Draw(IDDRI_CAMSTS_ITEM_SEL, dc, rect_of(ever_selected_ ? selected_ : 0));
    paint_lines(dc);
    for (int index = 0; index < count_of(rows()); ++index) {
        const RECT row = rect_of(index);
        for (int column = 0; column < std::min(count_of(rows()[index]), column_count()); ++column) {
            HDITEMW item;
            RECT title;
            headers_[0]->GetItem(column, &item);
            headers_[0]->GetItemRect(column, &title);
            paint_cell(dc, rows()[index][column],
                       {row.left + title.left, row.top, std::min(row.left + title.right, row.right),
                        row.bottom},
                       item.fmt & HDF_JUSTIFYMASK);
        }
    }
}

void CamStsCtrl::paint_lines(HDC dc) const {
    const RECT all = client();
    const COLORREF colour = GetColorFromId(IDDRI_CAMSTS_GRIDLINE_COLOR);
    for (int group = 1; group < GetMultiColumn(); ++group)
        fill_rect(dc, {group_left(group), 0, group_left(group) + 1, all.bottom}, colour);
    if (!IsStyle(cam_sts_style::kGridLine)) return;
    for (int y = 2 * item_height_ - scrolled() % item_height_; y < all.bottom; y += item_height_)
        fill_rect(dc, {0, y, all.right, y + 1}, colour);
}

// The images stand side by side as a block. In a left-aligned column the text begins after them; in
// others, images and text may overlap.
void CamStsCtrl::paint_cell(HDC dc, const Cell& cell, RECT rect, int format) const {
    const int width = images_ ? images_->GetWidth() : 0;
    const int spare = std::max(width_of(rect) - width * count_of(cell.images), 0);
    int left = rect.left + (format == HDF_RIGHT ? spare : format == HDF_CENTER ? spare / 2 : 0);
    for (const int image : cell.images) {
        const POINT at =
            centred_at(left, rect, images_ ? std::min(images_->GetHeight(), item_height_) : 0);
        if (images_ && left + width <= rect.right) images_->DrawImg(dc, image, &at);
        left += width;
    }
    rect.left += width * count_of(cell.images);
    draw_text(dc, cell.text, inflated(rect, -kTextInset, 0), IDDRI_CAMSTS_TCOLOR, 0,
              kOneLine | (format == HDF_RIGHT    ? DT_RIGHT
                          : format == HDF_CENTER ? DT_CENTER
                                                 : 0));
}

std::u16string CamStsCtrl::Describe() const {
    std::u16string text;
    for (int index = 0; index < count_of(rows()); ++index) {
        if (index == selected_) text += u'*';
        for (const Cell& cell : rows()[index])
            text += (&cell == rows()[index].data() ? u"" : u" | ") + cell.text;
        text += u'\n';
    }
    return text;
}

}  // namespace zn
