// The strips around an engine's client area: border, caption bar and scroll bars.
#include "gui/engine/core/engine_parts.h"
#include "gui/engine/drawings/mem_dc.h"
#include "gui/engine/helpers/windows.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/controls/scrolling/scroll_bars.h"

namespace zn {
namespace {

struct ByState {
    uint32_t normal, pressed, disabled, hot;

    uint32_t operator[](uint32_t state) const {
        return state == CDIS_SELECTED   ? pressed
               : state == CDIS_DISABLED ? disabled
               : state == CDIS_HOT      ? hot
                                        : normal;
    }
};

// By SB_HORZ and SB_VERT; arrows and glyphs by SB_LINEUP and SB_LINEDOWN.
constexpr struct {
    ByState arrows[2], glyphs[2], thumb;
    uint32_t track;
} kScrollItems[] = {
    {{{IDDRI_SB_LT, IDDRI_SB_LT_PRESSED, IDDRI_SB_LT_DISABLED, IDDRI_SB_LT_HOVER},
      {IDDRI_SB_RT, IDDRI_SB_RT_PRESSED, IDDRI_SB_RT_DISABLED, IDDRI_SB_RT_HOVER}},
     {{IDDRI_SB_LT_ICON, IDDRI_SB_LT_PRESSED_ICON, IDDRI_SB_LT_DISABLED_ICON,
       IDDRI_SB_LT_HOVER_ICON},
      {IDDRI_SB_RT_ICON, IDDRI_SB_RT_PRESSED_ICON, IDDRI_SB_RT_DISABLED_ICON,
       IDDRI_SB_RT_HOVER_ICON}},
     {IDDRI_SB_HZ_THUMB, IDDRI_SB_HZ_THUMB_PRESSED, IDDRI_SB_HZ_THUMB, IDDRI_SB_HZ_THUMB_HOVER},
     IDDRI_SB_HZ_BKGND},
    {{{IDDRI_SB_UP, IDDRI_SB_UP_PRESSED, IDDRI_SB_UP_DISABLED, IDDRI_SB_UP_HOVER},
      {IDDRI_SB_DN, IDDRI_SB_DN_PRESSED, IDDRI_SB_DN_DISABLED, IDDRI_SB_DN_HOVER}},
     {{IDDRI_SB_UP_ICON, IDDRI_SB_UP_PRESSED_ICON, IDDRI_SB_UP_DISABLED_ICON,
       IDDRI_SB_UP_HOVER_ICON},
      {IDDRI_SB_DN_ICON, IDDRI_SB_DN_PRESSED_ICON, IDDRI_SB_DN_DISABLED_ICON,
       IDDRI_SB_DN_HOVER_ICON}},
     {IDDRI_SB_VT_THUMB, IDDRI_SB_VT_THUMB_PRESSED, IDDRI_SB_VT_THUMB, IDDRI_SB_VT_THUMB_HOVER},
     IDDRI_SB_VT_BKGND},
};

void draw_scroll_part(const Drawing& drawing, const NMSCROLLBARDRAW& part) {
    const auto fill = [&](uint32_t item) { drawing.Draw(item, part.hdc, part.rect); };
    if (part.bar != SB_HORZ && part.bar != SB_VERT) return fill(IDDRI_SB_CORNER);
    const auto& items = kScrollItems[part.bar];
    fill(items.track);  // also under arrows and thumb, because they may be translucent
    if (part.part == SB_THUMBTRACK) return fill(items.thumb[part.state]);
    if (part.part != SB_LINEUP && part.part != SB_LINEDOWN) return;
    if (!drawing.IsExist(IDDRI_SB_BTN)) return fill(items.arrows[part.part][part.state]);
    fill(IDDRI_SB_BTN);
    const uint32_t glyph = items.glyphs[part.part][part.state];
    if (drawing.GetWidth(glyph) <= width_of(part.rect) &&
        drawing.GetHeight(glyph) <= height_of(part.rect))
        drawing.DrawCentered(glyph, part.hdc, part.rect);
}

}  // namespace

void SkinEngine::SetNcArea(uint32_t kind, const RECT& widths, int recalc) {
    parts_->nc_areas[kind] = widths;
    if (recalc && IsWndType(kWndFrame)) RecalcNc();
}

int SkinEngine::GetNcArea(uint32_t kind, RECT* widths) const {
    if (!widths) return 0;
    if (kind == kNcAll) return GetNcAreaAllSize(widths, kNcAll), 1;
    const auto found = parts_->nc_areas.find(kind);
    *widths = found == parts_->nc_areas.end() ? RECT{} : found->second;
    return found != parts_->nc_areas.end();
}

void SkinEngine::RemNcArea(uint32_t kind) { parts_->nc_areas.erase(kind); }

void SkinEngine::GetNcAreaAllSize(RECT* widths, uint32_t kind) const {
    RECT& sum = *widths = {};
    if (kind != kNcAll && !parts_->nc_areas.contains(kind)) return;
    for (const auto& [own_kind, area] : parts_->nc_areas) {
        if (kind != kNcAll && own_kind > kind) break;
        sum = {sum.left + area.left, sum.top + area.top, sum.right + area.right,
               sum.bottom + area.bottom};
    }
}

int SkinEngine::IsExistNonClient() const {
    RECT sum;
    GetNcAreaAllSize(&sum, kNcAll);
    return sum != RECT{};
}

int SkinEngine::GetNonClientRect(RECT* whole, RECT* client, uint32_t kind) const {
    if (!zn::GetNonClientRect(hwnd(), whole, client)) return 0;
    if (!whole || !kind) return 1;
    RECT areas;
    GetNcAreaAllSize(&areas, kind);
    *whole = {areas.left, areas.top, whole->right - areas.right, whole->bottom - areas.bottom};
    return 1;
}

void SkinEngine::RecalcNc() { zn::RecalcNc(hwnd()); }
void SkinEngine::RedrawNc(int now) { zn::RedrawNc(hwnd(), now); }

// Paints each strip in a buffer of its own. One buffer for the whole window would take megabytes,
// even when only a button in the caption has changed.
void SkinEngine::paint_non_client() {
    RECT whole, client;
    GetNonClientRect(&whole, &client);
    Area strips(whole);
    strips.subtract(client);
    CWindowDC screen(window_);
    for (const RECT& strip : strips.rects()) {
        MemDC dc(&screen, &strip);
        dc.FillSolidRect(&strip, look::kPanel);
        NcDrawEvent event{&dc, &whole, GetDrawing(kDrawOwn), GetFontSet()};
        OnNcDraw(&event);
        paint_scroll_bars(hwnd(), dc);
    }
}

void SkinEngine::OnNcDraw(NcDrawEvent* event) {
    RECT border;
    GetBorder(&border);
    if (border == RECT{}) return;
    NcDrawEvent for_border{event->dc, event->rect, GetDrawing(kDrawBorder), event->fonts};
    OnNcDrawBorder(&for_border);
}

void SkinEngine::OnNcDrawBorder(NcDrawEvent* event) {
    if (!event->drawing) return fill_rect(*event->dc, *event->rect, look::kPlainBorder);
    const bool is_quiet =
        !window_->IsWindowEnabled() && event->drawing->IsExist(IDDRI_BKGND_DISABLED, 0);
    event->drawing->Draw(is_quiet ? IDDRI_BKGND_DISABLED : IDDRI_BORDER, *event->dc, *event->rect);
}

void SkinEngine::EnableScrlBar() { set_scroll_bar_look(hwnd(), {}); }

void SkinEngine::SetScrlBarSize(int arrow_length, int width) {
    ScrollBarLook bars;
    if (arrow_length != -1) bars.arrow_length = arrow_length;
    if (width != -1) bars.thickness = width;
    bars.least_thumb = std::max(bars.arrow_length, bars.thickness);
    set_scroll_bar_look(hwnd(), bars);
}

int SkinEngine::OnReflectNotify(NotifyEvent* event) {
    if (event->header->code != NM_SCROLLBARDRAW) return 0;
    const Drawing* const drawing = custom_scroll_bars_ ? GetDrawing(kDrawScrlBar) : nullptr;
    if (drawing) draw_scroll_part(*drawing, *reinterpret_cast<NMSCROLLBARDRAW*>(event->header));
    event->result = drawing ? CDRF_SKIPDEFAULT : CDRF_DODEFAULT;
    return 1;
}

}  // namespace zn
