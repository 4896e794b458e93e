// What an engine paints with, and how it paints the background of its window.
#include <utility>

#include "gui/engine/core/engine_parts.h"
#include "gui/engine/helpers/engines.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/drawing/inner_dc.h"

namespace zn {
namespace {

HFONT default_skin_font = nullptr;
COLORREF default_text = look::kText, default_background = look::kWindow;

}  // namespace

int SkinEngine::SetWndFont(HFONT font) {
    if (font != GetWndFont()) parts_->font.Attach(font);
    SendMsg(WM_SETFONT, as_param(GetFontFromId()), 1);
    return 1;
}

HFONT SkinEngine::GetWndFont() const { return parts_->font; }

int SkinEngine::SetFontSet(std::unique_ptr<FontSet> fonts) {
    if (!fonts || fonts->GetCount() == 0) return 0;
    parts_->fonts = std::move(fonts);
    return 1;
}

FontSet* SkinEngine::GetFontSet() const { return parts_->fonts.get(); }

HFONT SkinEngine::GetFontFromId(uint32_t font_id) const {
    const HFONT of_set = parts_->fonts ? parts_->fonts->GetFont(font_id) : nullptr;
    return of_set ? of_set : GetWndFont() ? GetWndFont() : GetDefFont();
}

COLORREF SkinEngine::GetColorFromId(uint32_t colour_id, const Drawing* drawing) const {
    if (!drawing) drawing = GetDrawing(kDrawOwn);
    return drawing && drawing->IsExist(colour_id) ? drawing->GetColor(colour_id) : default_text;
}

int SkinEngine::SetDefFont(HFONT font) {
    if (font != default_skin_font) DeleteObject(default_skin_font);
    default_skin_font = font;
    return 1;
}

HFONT SkinEngine::GetDefFont() { return default_skin_font ? default_skin_font : default_font(); }
COLORREF SkinEngine::GetDefTextColor() { return default_text; }
void SkinEngine::SetDefTextColor(COLORREF colour) { default_text = colour; }
COLORREF SkinEngine::GetDefBkgndColor() { return default_background; }
void SkinEngine::SetDefBkgndColor(COLORREF colour) { default_background = colour; }

Drawing* SkinEngine::GetDrawing(uint32_t type, uint32_t slot) const {
    const auto found = parts_->drawings.find({type, slot});
    return found == parts_->drawings.end() ? nullptr : found->second.get();
}

int SkinEngine::SetDrawing(Drawing* drawing, uint32_t slot) {
    const DrawingUse use = use_drawing(drawing);
    if (!use || !parts_->drawings.try_emplace({drawing->GetType(), slot}, use).second) return 0;
    OnSetDrawing(drawing);
    return 1;
}

int SkinEngine::LoadDrawing(const char16_t* name, uint32_t type, uint32_t slot) {
    return SetDrawing(MakeDrawing(name, type, type_), slot);
}

void SkinEngine::RemDrawing(uint32_t type, uint32_t slot) { parts_->drawings.erase({type, slot}); }
void SkinEngine::RemAllDrawing() { parts_->drawings.clear(); }

void SkinEngine::Redraw(int erase, int now) { RedrawRect(nullptr, erase, now); }

void SkinEngine::RedrawRect(const RECT* rect, int erase, int now) {
    zn::RedrawRect(hwnd(), rect, erase, now);
}

void SkinEngine::draw_client(CDC& dc) {
    const RECT client = client_rect(hwnd());
    const SavedDc saved(dc);
    dc.SetTextColor(default_text);
    DrawEvent event{&dc, &client, GetDrawing(kDrawOwn), GetFontSet()};
    OnDraw(&event);
}

void SkinEngine::erase_background(HDC dc) {
    const SavedDc saved(dc);
    ClippingEvent clipping{CDC::FromHandle(dc)};
    if (clipping.dc) OnClipping(&clipping);
    DrawUnderChild(dc, client_to_screen(hwnd(), client_rect(hwnd())));
}

// Paints the background anew for each child that needs a part of it. That is only a few fills,
// while a kept picture for each of the nested panels would take many megabytes.
void SkinEngine::DrawUnderChild(HDC target, const RECT& on_screen) {
    // OnDraw may repaint a child, which asks for its background again.
    if (std::exchange(parts_->drawing_under_child, true)) return;
    const RECT part = screen_to_client(hwnd(), on_screen);
    CDC dc;
    dc.Attach(make_inner_dc(target, {-part.left, -part.top}));
    dc.IntersectClipRect(&part);
    if (IsWndType(kWndFrame | kWndPanel)) {
        const Drawing* const drawing = GetDrawing(kDrawOwn);
        const DrawItem* const item = drawing ? drawing->GetDrawItem(IDDRI_BKGND) : nullptr;
        if (!item || !item->IsType(kColorItem)) dc.FillSolidRect(&part, default_background);
        draw_client(dc);
    } else if (native_draw_) {
        window_->DefWindowProc(WM_PAINT, as_param(dc.m_hDC), 0);
    } else {
        draw_client(dc);
    }
    parts_->drawing_under_child = false;
}

int SkinEngine::DrawParentWnd(CDC* dc, const RECT* on_screen) {
    return dc && zn::DrawParentWnd(hwnd(), *dc, on_screen);
}

void SkinEngine::DrawBkgnd(const DrawEvent* event) { DrawBkgnd(event, IDDRI_BKGND); }

void SkinEngine::DrawBkgnd(const DrawEvent* event, uint32_t item) {
    const Drawing* const drawing = event->drawing;
    if (!drawing || !drawing->IsExist(item) || drawing->IsHasAlpha(item))
        DrawParentWnd(event->dc, CRect(client_to_screen(hwnd(), client_rect(hwnd()))));
    if (drawing) drawing->Draw(item, *event->dc, *event->rect);
}

}  // namespace zn
