#include "common/drawing/shapes.h"

#include <algorithm>
#include <thread>

#include "platform/drawing/classes/cdc.h"
#include "platform/drawing/module/painter.h"
#include "platform/drawing/screen_dc.h"

namespace zn {

using platform::CBrush;
using platform::CPen;
using platform::PS_SOLID;
using platform::SavedDc;

void DrawRectLine(HDC dc, const RECT* rect) {
    if (rect) Rectangle(dc, rect->left, rect->top, rect->right, rect->bottom);
}

void DrawRectLine(HDC dc, const RECT* rect, HPEN pen) {
    const SavedDc saved(dc);
    SelectObject(dc, pen);
    SelectObject(dc, platform::null_brush());
    DrawRectLine(dc, rect);
}

void DrawRectLine(HDC dc, const RECT* rect, COLORREF colour, int width) {
    DrawRectLine(dc, rect, CPen(PS_SOLID, width, colour));
}

void DrawRect(HDC dc, const RECT* rect) {
    const SavedDc saved(dc);
    SelectObject(dc, platform::null_pen());
    DrawRectLine(dc, rect);
}

void DrawRect(HDC dc, const RECT* rect, HBRUSH brush) { FillRect(dc, rect, brush); }
void DrawRect(HDC dc, const RECT* rect, COLORREF colour) { DrawAlphaBlend(dc, rect, colour, -1); }

void DrawLine(HDC dc, const POINT* from, const POINT* to) {
    if (!from || !to) return;
    MoveToEx(dc, from->x, from->y);
    LineTo(dc, to->x, to->y);
}

void DrawLine(HDC dc, const POINT* from, const POINT* to, HPEN pen) {
    const SavedDc saved(dc);
    SelectObject(dc, pen);
    DrawLine(dc, from, to);
}

void DrawLine(HDC dc, const POINT* from, const POINT* to, COLORREF colour, int width) {
    DrawLine(dc, from, to, CPen(PS_SOLID, width, colour));
}

void DrawBoundRect(HDC dc, const RECT* rect, HBRUSH brush, HPEN pen, int mode) {
    platform::LOGPEN line;
    DrawRect(dc, rect, brush);
    if (!rect || !GetObject(pen, &line)) return;
    RECT outline = *rect;
    if (mode == kBoundOutside || mode == kBoundInside) {
        const int by = mode == kBoundOutside ? line.width / 2 : -(line.width / 2);
        outline = {rect->left - by, rect->top - by, rect->right + by + 1, rect->bottom + by + 1};
    }
    DrawRectLine(dc, &outline, pen);
}

void DrawBoundRect(HDC dc, const RECT* rect, COLORREF fill, COLORREF line, int width, int mode) {
    DrawBoundRect(dc, rect, CBrush(fill), CPen(PS_SOLID, width, line), mode);
}

COLORREF CalcAlphaColor(COLORREF first, COLORREF second, int alpha) {
    const auto mixed = [&](int shift) {
        const int64_t a = first >> shift & 0xFF, b = second >> shift & 0xFF;
        return static_cast<int>((alpha * a + (255 - int64_t{alpha}) * b) / 255);
    };
    return platform::RGB(mixed(0), mixed(8), mixed(16));
}

void DrawAlphaBlend(HDC dc, const RECT* rect, COLORREF colour, int opacity) {
    if (rect) fill_rect(dc, *rect, colour, opacity);
}

void DrawGradation(HDC dc, const RECT* rect, COLORREF first, COLORREF second, unsigned mode, int,
                   int opacity) {
    if (!rect) return;
    POINT from{rect->left - 1, rect->top - 1}, to{rect->right, rect->bottom};
    if (mode == kGradationRightward) from.y = to.y;
    if (mode == kGradationDownward) to.x = from.x;
    fill_gradient(dc, *rect, from, first, to, second, opacity);
}

void DrawWireRects(const RECT* from, const RECT* to, unsigned ms_per_step, int steps,
                   COLORREF colour, int width) {
    if (!from || !to) return;
    const CPen pen(PS_SOLID, width, colour);
    for (int i = 0; i < steps; ++i) {
        const auto between = [&](int start, int end) {
            return start + static_cast<int>(static_cast<int64_t>(end - start) * i / steps);
        };
        const RECT outline{between(from->left, to->left), between(from->top, to->top),
                           between(from->right, to->right), between(from->bottom, to->bottom)};
        for (const bool shown : {true, false}) {  // the second time restores what was there
            const HDC screen = platform::make_screen_dc();
            SetROP2(screen, platform::R2_NOT);
            DrawRectLine(screen, &outline, pen);
            DeleteDC(screen);
            if (shown) std::this_thread::sleep_for(std::chrono::milliseconds(ms_per_step));
        }
    }
}

void GetDesktopRect(POINT point, RECT* rect) {
    if (!rect) return;
    const platform::PainterUse painter;
    const std::vector<RECT> screens = painter ? painter->screens() : std::vector<RECT>();
    const auto distance = [&](const RECT& screen) {
        const double dx =
            std::max({screen.left - 1.0 * point.x, point.x + 1.0 - screen.right, 0.0});
        const double dy =
            std::max({screen.top - 1.0 * point.y, point.y + 1.0 - screen.bottom, 0.0});
        return dx * dx + dy * dy;
    };
    *rect = screens.empty() ? RECT{} : std::ranges::min(screens, {}, distance);
}

void GetDesktopRect(int x, int y, RECT* rect) { GetDesktopRect({x, y}, rect); }

}  // namespace zn
