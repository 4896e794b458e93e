#include "gui/controls/lists/list_box.h"

#include <algorithm>
#include <utility>

#include "gui/controls/shared/painting.h"
#include "gui/engine/drawings/img_list.h"

namespace zn {

const ImgList* ListBox::SetImgList(const ImgList* images) {
    forget_item_height();
    Invalidate(false);
    return std::exchange(images_, images);
}

// Adds no style for scroll bars, which come when they are needed, nor for a border, which the skin
// may give.
void ListBox::OnPreInit(PreInitEvent* event) {
    event->create->style |= LBS_NOTIFY | LBS_SORT | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS;
}

void ListBox::OnMeasureItem(MeasureItemEvent* event) {
    event->item->itemHeight = std::max({kRowHeight, font_metrics(GetFontFromId()).tmHeight,
                                        images_ ? images_->GetSize(0).cy + 2 * kInset : 0});
}

void ListBox::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    ItemCtrl::OnDraw(event);
}

void ListBox::OnCustomDraw(CustomDrawEvent* event) {
    const DRAWITEMSTRUCT& row = *event->item;
    RECT text = inflated(row.rcItem, -kInset, 0);
    if (images_) {
        const SIZE size = images_->GetSize(0);
        const POINT at = centred_at(row.rcItem.left, text, size.cy);
        images_->DrawImg(row.hDC, row.itemID, &at);
        text.left += size.cx;
    }
    const uint32_t ink = row.itemState & ODS_SELECTED ? IDDRI_LSB_SEL_BKGND : IDDRI_LSB_TCOLOR;
    paint_text(row.hDC, GetFontFromId(), ink_of(m_hWnd, GetColorFromId(ink)),
               GetItemText(row.itemID), text);
}

}  // namespace zn
