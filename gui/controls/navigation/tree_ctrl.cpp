#include "gui/controls/navigation/tree_ctrl.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/shared/painting.h"

namespace zn {
namespace {

using namespace tree_style;

constexpr int kRowHeight = 24;
constexpr int kIndent = 20;  // also the width of the button that folds
constexpr int kBoxWidth = 24, kBoxSize = 20, kButtonSize = 16, kGap = 5;
constexpr int kDragDistance = 10;

}  // namespace

// ---- Items

HTREEITEM TreeCtrl::InsertItem(const std::u16string& text, int image, Param data,
                               HTREEITEM parent) {
    const HTREEITEM item = items_.insert({text, image, data}, parent);
    content_changed();
    return item;
}

bool TreeCtrl::DeleteItem(HTREEITEM item) {
    const bool deleted = items_.erase(item);
    content_changed();
    return deleted;
}

void TreeCtrl::DeleteAllItems() {
    items_.clear();
    content_changed();
}

Param TreeCtrl::GetItemData(HTREEITEM item) const {
    return items_.find(item) ? items_.find(item)->data : 0;
}

bool TreeCtrl::GetCheck(HTREEITEM item) const {
    return items_.find(item) && items_.find(item)->checked;
}

TreeItems::Item* TreeCtrl::changing(HTREEITEM item) {
    Invalidate(false);
    return items_.find(item);
}

bool TreeCtrl::SetItemText(HTREEITEM item, const std::u16string& text) {
    TreeItems::Item* const found = changing(item);
    if (found) found->text = text;
    return found;
}

bool TreeCtrl::SetItemImage(HTREEITEM item, int image) {
    TreeItems::Item* const found = changing(item);
    if (found) found->image = image;
    return found;
}

bool TreeCtrl::SetCheck(HTREEITEM item, bool checked) {
    TreeItems::Item* const found = changing(item);
    if (found) found->checked = checked;
    return found;
}

void TreeCtrl::Fold(HTREEITEM item, bool folded) {
    items_.fold(item, folded);
    if (GetSelectedItem() && items_.row_of(selected_) < 0) selected_ = item;
    content_changed();
}

void TreeCtrl::SetImageList(const CImageList* images) {
    images_ = images;
    content_changed();
}

std::u16string TreeCtrl::Describe() const {
    std::u16string lines;
    for (const auto& [item, depth] : items_.rows()) {
        lines.append(2 * depth, u' ');
        if (item == selected_) lines += u'*';
        if (IsStyle(kCheckBoxes)) lines += GetCheck(item) ? u"[x] " : u"[ ] ";
        lines += items_.find(item)->text + u'\n';
    }
    return lines;
}

// ---- Where the rows lie

int TreeCtrl::line_height() const {
    return std::max(kRowHeight, images_ ? images_->GetIconSize().cy : 0);
}

int TreeCtrl::content_height() const {
    return static_cast<int>(items_.rows().size()) * line_height();
}

TreeCtrl::RowParts TreeCtrl::parts_of(int row) const {
    const RECT whole =
        CRect({0, row * line_height() - scrolled()}, {client().right, line_height()});
    int x = items_.rows()[row].depth * kIndent;
    const auto next = [&](int width) {
        x += width;
        return RECT{x - width, whole.top, x, whole.bottom};
    };
    const RECT button = next(IsStyle(kHasButtons | kHasLines) ? kIndent : 0);
    const RECT box = next(IsStyle(kCheckBoxes) ? kBoxWidth : 0);
    const RECT image = next(images_ ? images_->GetIconSize().cx : 0);
    return {whole, button, box, image, {x + kGap, whole.top, whole.right, whole.bottom}};
}

TreeCtrl::Hit TreeCtrl::hit(POINT point) const {
    const int row = (point.y + scrolled()) / line_height();
    if (!contains(client(), point) || row >= std::ssize(items_.rows())) return {};
    const HTREEITEM item = items_.rows()[row].item;
    const RowParts parts = parts_of(row);
    return {item, IsStyle(kHasButtons) && GetChildItem(item) && contains(parts.button, point),
            contains(parts.box, point), point};
}

// ---- The user

void TreeCtrl::select(HTREEITEM item) {
    const int row = items_.row_of(item);
    if (row < 0) return;
    selected_ = item;
    reveal(row * line_height(), (row + 1) * line_height());
}

void TreeCtrl::click(HTREEITEM item, bool on_box) {
    const bool checked = GetCheck(item);
    Notify(NM_CLICK, on_box, item);
    if (on_box) SetCheck(item, !checked);
}

void TreeCtrl::end_press() {
    press_.reset();
    StopCapture();
}

int TreeCtrl::OnMousePress(MouseEvent* event) {
    if (!(event->keys & MK_LBUTTON)) return 0;
    SetFocus();
    const Hit under = hit(event->point);
    if (under.on_button) {
        Fold(under.item, !items_.is_folded(under.item));
    } else if (under.item) {
        select(under.item);
        StartCapture();
        press_ = under;
    }
    return 1;
}

int TreeCtrl::OnMouseMove(MouseEvent* event) {
    if (!press_) return 0;
    const Hit pressed = *press_;
    const POINT way = event->point - pressed.at;
    if (std::hypot(way.x, way.y) < kDragDistance) return 1;
    end_press();
    Notify(kTreeDragged, pressed.on_box, pressed.item);
    return 1;
}

int TreeCtrl::OnMouseRelease(MouseEvent* event) {
    if (!press_ || !(event->keys & MK_LBUTTON)) return 0;
    const Hit pressed = *press_;
    end_press();
    if (items_.find(pressed.item)) click(pressed.item, pressed.on_box);
    return 1;
}

// A double click on a button or a box counts as another click.
int TreeCtrl::OnMouseDblClk(MouseEvent* event) {
    const Hit under = hit(event->point);
    if (!(event->keys & MK_LBUTTON) || !under.item || under.on_button || under.on_box)
        return OnMousePress(event);
    Fold(under.item, !items_.is_folded(under.item));
    Notify(NM_DBLCLK, 0, under.item);
    return 1;
}

int TreeCtrl::OnKeyPress(KeyEvent* event) {
    const HTREEITEM item = GetSelectedItem();
    const uint32_t key = event->key;
    if (key == VK_UP || key == VK_DOWN) {
        const int row = item ? items_.row_of(item) + (key == VK_DOWN ? 1 : -1) : 0;
        if (row >= 0 && row < std::ssize(items_.rows())) select(items_.rows()[row].item);
    } else if (key == VK_LEFT || key == VK_RIGHT) {
        Fold(item, key == VK_LEFT);
    } else if (key == VK_SPACE && item && IsStyle(kCheckBoxes)) {
        click(item, true);
    } else {
        return ScrolledCtrl::OnKeyPress(event);
    }
    return 1;
}

// ---- The picture

// Paints the lines from the item to its siblings. Each ancestor that has a next sibling also gets a
// vertical line here, because the line down to that sibling runs through this row.
void TreeCtrl::paint_lines(HDC dc, HTREEITEM item, const RECT& button) const {
    const POINT middle = CRect(button).CenterPoint();
    int x = middle.x;
    for (HTREEITEM at = item; at && (GetParentItem(at) || IsStyle(kLinesAtRoot));
         at = GetParentItem(at), x -= kIndent) {
        if (at == item && IsStyle(kHasButtons) && GetChildItem(item)) continue;
        if (GetNextSiblingItem(at))
            fill_rect(dc, {x, button.top, x + 1, button.bottom}, look::kFaint);
        if (at != item) continue;
        fill_rect(dc, {x, button.top, x + 1, middle.y}, look::kFaint);
        fill_rect(dc, {x, middle.y, button.right, middle.y + 1}, look::kFaint);
    }
}

void TreeCtrl::paint_row(HDC dc, const Drawing& drawing, int row) const {
    const HTREEITEM handle = items_.rows()[row].item;
    const TreeItems::Item& item = *items_.find(handle);
    const RowParts parts = parts_of(row);

    if (handle == selected_)
        drawing.Draw(IsFocus() ? IDDRI_TREELIST_FOCUS : IDDRI_TREELIST_OUTFOCUS, dc, parts.whole);
    if (IsStyle(kHasLines)) paint_lines(dc, handle, parts.button);
    if (IsStyle(kHasButtons) && GetChildItem(handle)) {
        draw_symbol(dc, parts.button, items_.is_folded(handle) ? u"chevron_right" : u"expand_more",
                    kButtonSize, ink_of(m_hWnd, look::kMuted));
    }
    if (IsStyle(kCheckBoxes)) {
        draw_symbol(dc, parts.box, item.checked ? u"check_box" : u"check_box_outline_blank",
                    kBoxSize, ink_of(m_hWnd, item.checked ? look::kAccent : look::kMuted));
    }
    if (images_) {
        images_->Draw(dc, item.image,
                      centred_at(parts.image.left, parts.image, images_->GetIconSize().cy),
                      IsEnableWnd() ? ILD_NORMAL : ILD_BLEND50);
    }
    paint_text(dc, GetFontFromId(), ink_of(m_hWnd, GetDefTextColor()), item.text, parts.text);
}

void TreeCtrl::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    const int end =
        std::min<int>(items_.rows().size(), (scrolled() + event->rect->bottom) / line_height() + 1);
    for (int row = scrolled() / line_height(); row < end; ++row)
        paint_row(*event->dc, or_empty(event->drawing), row);
    if (!selected_ && shows_focus(m_hWnd)) event->dc->DrawFocusRect(CRect(*event->rect));
}

}  // namespace zn
