#include "platform/drawing/classes/cdc.h"

#include <utility>

#include "platform/drawing/inside/context.h"

namespace platform {
namespace {

HDC handle_of(const CDC* dc) { return dc ? dc->m_hDC : nullptr; }

}  // namespace

bool CBitmap::CreateCompatibleBitmap(const CDC* like, int width, int height) {
    return Attach(platform::CreateCompatibleBitmap(handle_of(like), width, height));
}

CDC* CDC::FromHandle(HDC dc) {
    const auto context = find_context(dc);
    return context ? &context->as_class : nullptr;
}

HDC CDC::Detach() { return std::exchange(m_hDC, nullptr); }

bool CDC::CreateCompatibleDC(const CDC* like) {
    DeleteDC();
    return Attach(platform::CreateCompatibleDC(handle_of(like)));
}

void CDC::ExcludeClipRect(const RECT* r) {
    platform::ExcludeClipRect(m_hDC, r->left, r->top, r->right, r->bottom);
}

void CDC::IntersectClipRect(const RECT* r) {
    platform::IntersectClipRect(m_hDC, r->left, r->top, r->right, r->bottom);
}

void CDC::FillSolidRect(const RECT* rect, COLORREF colour) {
    SetBkColor(colour);
    fill_rect(m_hDC, *rect, colour);
}

void CDC::DrawDragRect(const RECT* rect, SIZE thickness, const RECT* last, SIZE last_thickness) {
    draw_at_once(m_hDC, [&] {
        if (last) invert_frame(m_hDC, *last, last_thickness);
        if (rect) invert_frame(m_hDC, *rect, thickness);
    });
}

bool CDC::BitBlt(int x, int y, int width, int height, const CDC* source, int source_x, int source_y,
                 RasterOperation) {
    return platform::BitBlt(m_hDC, x, y, width, height, handle_of(source), source_x, source_y);
}

}  // namespace platform
