#include "gui/controls/fields/combo_box.h"

#include "gui/controls/shared/painting.h"

namespace zn {
namespace {

constexpr int kItemHeight = 16, kButtonWidth = 18;
constexpr int kTextInset = 5, kIndentStep = 8, kImageGap = 4;
constexpr int kDisabledOpacity = 128;

}  // namespace

void ComboBox::OnPreInit(PreInitEvent* event) {
    event->create->style |= CBS_OWNERDRAWFIXED | CBS_HASSTRINGS | WS_CLIPCHILDREN;
    // A skin's "vscroll" is meant for the drop-down list, whose bar appears by itself when needed.
    event->create->style &= ~WS_VSCROLL;
}

void ComboBox::OnMeasureItem(MeasureItemEvent* event) { event->item->itemHeight = kItemHeight; }

// Unmarks the text of an editable box when the focus leaves it.
int ComboBox::OnCommand(CmdEvent* event) {
    if (event->code == EN_KILLFOCUS) SetEditSel(GetWndTextLen(), GetWndTextLen());
    return 0;
}

void ComboBox::paint_item(HDC dc, const CtrlItem& item, RECT rect) const {
    if (images_ && images_->GetImageCount() > 0) {
        const SIZE size = images_->GetIconSize();
        images_->Draw(dc, item.image, centred_at(rect.left, rect, size.cy), ILD_TRANSPARENT);
        rect.left += size.cx + kImageGap;
    }
    paint_text(dc, GetFontFromId(), ink_of(m_hWnd, GetColorFromId(IDDRI_CMB_TCOLOR)), item.text,
               rect);
}

void ComboBox::OnDraw(DrawEvent* event) {
    if (!event->drawing) return ItemCtrl::OnDraw(event);
    const Drawing& drawing = *event->drawing;
    const HDC dc = *event->dc;
    const RECT& all = *event->rect;
    const RECT button{all.right - kButtonWidth, all.top, all.right, all.bottom};

    drawing.Draw(IDDRI_CMB_DROPDOWNLIST_BKGND, dc, all);
    if (GetCurSel() >= 0) {
        const RECT field{all.left + kTextInset, all.top, button.left, all.bottom};
        drawing.Draw(IDDRI_CMB_NORMAL_COLOR, dc, field);
        paint_item(dc, item_at(GetCurSel()), field);
    }
    drawing.Draw(IDDRI_CMB_DROPDOWNBTN, dc, button);
    if (IsFocus() && !GetDroppedState())
        fill_round_rect(dc, inflated(button, -1, -3), 3, look::kAccentDim);
    drawing.DrawCentered(IDDRI_CMB_DROPDOWNBTN_ICON, dc, button,
                         looks_enabled(m_hWnd) ? -1 : kDisabledOpacity);
    DrawRectLine(dc, &all, drawing.GetColor(IDDRI_CMB_BORDER_COLOR), 1);
}

void ComboBox::OnCustomDraw(CustomDrawEvent* event) {
    const DRAWITEMSTRUCT& row = *event->item;
    if (row.itemID < 0) return;
    const CtrlItem item = item_at(row.itemID);
    const bool selected = row.itemState & ODS_SELECTED;
    if (event->drawing) {
        event->drawing->Draw(selected ? IDDRI_CMB_SELECTED_COLOR : IDDRI_CMB_NORMAL_COLOR, row.hDC,
                             row.rcItem);
    } else if (selected) {
        fill_rect(row.hDC, row.rcItem, look::kAccentDim);
    }
    RECT text = row.rcItem;
    text.left += kTextInset - 1;  // in line with the field's text, because the list has a border
    if (!(row.itemState & ODS_COMBOBOXEDIT) && item.indent > 0)
        text.left += item.indent * kIndentStep;
    paint_item(row.hDC, item, text);
}

}  // namespace zn
