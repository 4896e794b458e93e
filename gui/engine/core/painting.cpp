// What an engine paints with, and how it paints the background of its window.
#include "gui/engine/core/engine_parts.h"
#include "gui/engine/helpers/engines.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/loaders/loaders.h"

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
    parts_->background_is_current = false;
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
    if (erase) parts_->background_is_current = false;
    zn::RedrawRect(hwnd(), rect, erase, now);
}

void SkinEngine::draw_client(CDC& dc) {
    const RECT client = client_rect(hwnd());
    const SavedDc saved(dc);
    dc.SetTextColor(default_text);
    DrawEvent event{&dc, &client, GetDrawing(kDrawOwn), GetFontSet()};
    OnDraw(&event);
}

// The bitmap only grows, and by steps, so that a window that is being sized seldom needs a new one.
void SkinEngine::render_background() {
    const RECT client = client_rect(hwnd());
    BITMAP size{};
    parts_->background.GetBitmap(&size);
    if (size.bmWidth < client.right || size.bmHeight < client.bottom) {
        constexpr int kStep = 128;
        const auto grown = [](int has, int needs) {
            return std::max(has, (needs + kStep - 1) / kStep * kStep);
        };
        parts_->background.CreateCompatibleBitmap(nullptr, grown(size.bmWidth, client.right),
                                                  grown(size.bmHeight, client.bottom));
    }
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    dc.SelectObject(&parts_->background);
    dc.IntersectClipRect(&client);
    const Drawing* const drawing = GetDrawing(kDrawOwn);
    const DrawItem* const item = drawing ? drawing->GetDrawItem(IDDRI_BKGND) : nullptr;
    if (!item || !item->IsType(kColorItem)) dc.FillSolidRect(&client, default_background);
    parts_->background_is_current = true;  // already, for a child that OnDraw has repainted
    draw_client(dc);
}

void SkinEngine::copy_background(HDC dc, const RECT& part) const {
    CDC kept;
    kept.CreateCompatibleDC(nullptr);
    kept.SelectObject(&parts_->background);
    BitBlt(dc, 0, 0, width_of(part), height_of(part), kept, part.left, part.top);
}

void SkinEngine::erase_background(HDC dc) {
    render_background();
    const SavedDc saved(dc);
    ClippingEvent clipping{CDC::FromHandle(dc)};
    if (clipping.dc) OnClipping(&clipping);
    copy_background(dc, client_rect(hwnd()));
}

void SkinEngine::DrawUnderChild(HDC dc, const RECT& on_screen) {
    const RECT part = screen_to_client(hwnd(), on_screen);
    if (IsWndType(kWndFrame | kWndPanel)) {
        if (!parts_->background_is_current) render_background();
        return copy_background(dc, part);
    }
    const SavedDc saved(dc);
    IntersectClipRect(dc, 0, 0, width_of(part), height_of(part));
    SetViewportOrg(dc, GetViewportOrg(dc) - POINT{part.left, part.top});
    if (native_draw_) {
        window_->DefWindowProc(WM_PAINT, as_param(dc), 0);
    } else if (CDC* const object = CDC::FromHandle(dc)) {
        draw_client(*object);
    }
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
