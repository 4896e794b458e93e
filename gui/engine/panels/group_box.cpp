#include "gui/engine/panels/group_box.h"

#include "gui/engine/engine.h"

namespace zn {

// The picture of the frame is open at the top. The top edge is painted by itself, in two pieces
// that leave a gap for the caption.
void GroupBox::draw(CDC& dc, const RECT& panel, HFONT panel_font, COLORREF text_colour) const {
    RECT box = RcRuleToRect(rule, panel);
    const int edge_height = drawing->GetHeight(IDDRI_PNL_GRPBOX_TOP);
    const int left = box.left + drawing->GetWidth(IDDRI_PNL_GRPBOX, 0, 0);
    const int right = box.right - drawing->GetWidth(IDDRI_PNL_GRPBOX, 2, 0);
    const std::u16string text = caption_id ? LoadStringW(caption_id) : caption;

    const int saved = dc.SaveDC();
    dc.SelectObject(font.m_hObject ? font.m_hObject : panel_font);
    dc.SetTextColor(text_colour);
    dc.SetBkMode(TRANSPARENT);
    RECT gap{left, box.top, left, box.top};
    if (!text.empty()) {
        const SIZE size = dc.GetTextExtent(text);
        const int at = align == GroupBoxAlign::kCenter  ? (left + right - size.cx) / 2
                       : align == GroupBoxAlign::kRight ? right - size.cx
                                                        : left;
        gap = CRect(POINT{at, box.top}, size);
        box.top += size.cy / 2 - edge_height / 2;
    }

    drawing->Draw(IDDRI_PNL_GRPBOX, dc, box);
    drawing->Draw(IDDRI_PNL_GRPBOX_TOP, dc, {left, box.top, gap.left, box.top + edge_height});
    drawing->Draw(IDDRI_PNL_GRPBOX_TOP, dc, {gap.right, box.top, right, box.top + edge_height});
    dc.DrawText(text.c_str(), -1, &gap, DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
    dc.RestoreDC(saved);
}

}  // namespace zn
