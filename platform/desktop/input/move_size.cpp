// Moving and sizing a window with the mouse. The window system could do it, but the window would
// lose the keys meanwhile and could not correct its rectangle.
#include <algorithm>

#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/node.h"

namespace platform::desktop {
namespace {

constexpr POINT kSmallest{64, 32};  // large enough to grip the window again

struct Edge {
    int hit_code, sizing_code, cursor;
    int x, y;  // -1: the left or upper side moves; 1: the opposite one
};
constexpr Edge kEdges[] = {
    {HTLEFT, WMSZ_LEFT, IDC_SIZEWE, -1, 0},
    {HTRIGHT, WMSZ_RIGHT, IDC_SIZEWE, 1, 0},
    {HTTOP, WMSZ_TOP, IDC_SIZENS, 0, -1},
    {HTBOTTOM, WMSZ_BOTTOM, IDC_SIZENS, 0, 1},
    {HTTOPLEFT, WMSZ_TOPLEFT, IDC_SIZENWSE, -1, -1},
    {HTTOPRIGHT, WMSZ_TOPRIGHT, IDC_SIZENESW, 1, -1},
    {HTBOTTOMLEFT, WMSZ_BOTTOMLEFT, IDC_SIZENESW, -1, 1},
    {HTBOTTOMRIGHT, WMSZ_BOTTOMRIGHT, IDC_SIZENWSE, 1, 1},
};

const Edge* edge_of(int hit_code) {
    for (const Edge& edge : kEdges) {
        if (edge.hit_code == hit_code) return &edge;
    }
    return nullptr;
}

void pull(int& low, int& high, int side, int by, int least, int most) {
    const int size = std::max(least, std::min(high - low + side * by, most));
    if (side < 0) low = high - size;
    if (side > 0) high = low + size;
}

RECT pulled(RECT rect, const Edge& edge, POINT by, const MINMAXINFO& limits) {
    const POINT least = limits.ptMinTrackSize, most = limits.ptMaxTrackSize;
    pull(rect.left, rect.right, edge.x, by.x, std::max(least.x, kSmallest.x), most.x);
    pull(rect.top, rect.bottom, edge.y, by.y, std::max(least.y, kSmallest.y), most.y);
    return rect;
}

}  // namespace

int cursor_of_edge(int hit_code) {
    const Edge* edge = edge_of(hit_code);
    return edge ? edge->cursor : IDC_ARROW;
}

void move_or_size(HWND window, int hit_code, POINT from) {
    const Edge* const edge = edge_of(hit_code);
    if (window_parent(window) || (!edge && hit_code != HTCAPTION)) return;
    const RECT before = window_rect(window);
    const MINMAXINFO limits = size_limits(window);
    POINT last = from;
    track_input(window, [&](const MSG& input) {
        if (is_press(input) && input.wParam == VK_ESCAPE) return move_window(window, before), false;
        if (input.message < WM_MOUSEMOVE) return true;
        if (input.pt != last) {
            last = input.pt;
            RECT rect =
                edge ? pulled(before, *edge, last - from, limits) : moved(before, last - from);
            send_message(window, edge ? WM_SIZING : WM_MOVING, edge ? edge->sizing_code : 0,
                         as_param(&rect));
            move_window(window, rect);
            update_window(window);  // otherwise painting would wait until the mouse rests
        }
        return (input.keys & MK_LBUTTON) != 0;
    });
}

}  // namespace platform::desktop
