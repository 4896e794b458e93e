// The scroll bars of any window, inside its border. They take over the window's procedure when they
// are first used, and so see its messages first. A bar is there while its range is larger than its
// page, and WS_HSCROLL and WS_VSCROLL tell so.
//
// The window hears of the user by WM_HSCROLL and WM_VSCROLL. wParam has an SB_ code in its low
// word, and the low 16 bits of the thumb's position in its high word. The window sets the new
// position itself.
#pragma once

#include "platform/desktop/controls/notices.h"

namespace platform {

constexpr int SB_HORZ = 0;
constexpr int SB_VERT = 1;
constexpr int SB_BOTH = 3;

constexpr int SB_LINEUP = 0, SB_LINELEFT = 0;
constexpr int SB_LINEDOWN = 1, SB_LINERIGHT = 1;
constexpr int SB_PAGEUP = 2, SB_PAGELEFT = 2;
constexpr int SB_PAGEDOWN = 3, SB_PAGERIGHT = 3;
constexpr int SB_THUMBPOSITION = 4;
constexpr int SB_THUMBTRACK = 5;
constexpr int SB_TOP = 6;
constexpr int SB_BOTTOM = 7;
constexpr int SB_ENDSCROLL = 8;

constexpr uint32_t SIF_RANGE = 0x01;
constexpr uint32_t SIF_PAGE = 0x02;
constexpr uint32_t SIF_POS = 0x04;
constexpr uint32_t SIF_DISABLENOSCROLL = 0x08;  // a bar that is not needed stays, disabled
constexpr uint32_t SIF_TRACKPOS = 0x10;
constexpr uint32_t SIF_ALL = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_TRACKPOS;

// The range includes nMax. The position goes up to nMax - nPage + 1, or to nMax if nPage is 0.
struct SCROLLINFO {
    uint32_t cbSize, fMask;
    int nMin, nMax, nPage, nPos, nTrackPos;
};
static_assert(sizeof(SCROLLINFO) == 28);

// The setters answer the position as it is now. A bar that comes or goes resizes the client area
// at once.
int set_scroll_info(HWND window, int bar, const SCROLLINFO& info);
int set_scroll_pos(HWND window, int bar, int position);
SCROLLINFO scroll_info(HWND window, int bar);  // with all fields; zero for a window without bars
int scroll_pos(HWND window, int bar);

// The position to which a scroll message with this wParam leads; an arrow moves by `line`. wParam
// only holds the low 16 bits of the thumb's position: the others are added here.
int scrolled_position(HWND window, int bar, Param wParam, int line);

struct ScrollBarLook {
    int thickness = 16;
    int arrow_length = 16;
    int least_thumb = 20;
    COLORREF background = 0xFFFFFFFF;  // by default the panels' colour
};
void set_scroll_bar_look(HWND window, const ScrollBarLook& look);
ScrollBarLook scroll_bar_look(HWND window);

// Draws the bars into `dc`, whose (0, 0) is the window's corner. They are drawn after the window's
// own WM_NCPAINT anyway. But a window that paints its frame off the screen calls this for its
// picture, so that the bars never flicker.
void paint_scroll_bars(HWND window, HDC dc);

// Before a part is drawn the parent gets this notification, in the stage CDDS_ITEMPREPAINT. The
// answer CDRF_SKIPDEFAULT says that the parent has drawn the part.
constexpr int32_t NM_SCROLLBARDRAW = -4095;
struct NMSCROLLBARDRAW {
    NMHDR hdr;
    uint32_t dwDrawStage;
    HDC hdc;
    RECT rect;
    int part;        // the SB_ code of a click on it: arrows, pages, SB_THUMBTRACK
    uint32_t state;  // 0, CDIS_SELECTED (pressed), CDIS_DISABLED or CDIS_HOT
    int bar;         // SB_BOTH: the corner between the two
};

}  // namespace platform
