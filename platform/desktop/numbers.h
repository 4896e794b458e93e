// The messages, styles and codes of windows that can be seen, by their usual numbers, and the
// records that the messages carry.
#pragma once

#include "platform/windows/keys.h"

namespace platform {

// Place and life.
constexpr uint32_t WM_NULL = 0x0000;
constexpr uint32_t WM_MOVE = 0x0003;
constexpr uint32_t WM_SIZE = 0x0005;
constexpr uint32_t WM_ACTIVATE = 0x0006;
constexpr uint32_t WM_QUERYENDSESSION = 0x0011;
constexpr uint32_t WM_ENDSESSION = 0x0016;
constexpr uint32_t WM_SHOWWINDOW = 0x0018;
constexpr uint32_t WM_ACTIVATEAPP = 0x001C;
constexpr uint32_t WM_GETMINMAXINFO = 0x0024;
constexpr uint32_t WM_WINDOWPOSCHANGING = 0x0046;
constexpr uint32_t WM_WINDOWPOSCHANGED = 0x0047;
constexpr uint32_t WM_NCCALCSIZE = 0x0083;
constexpr uint32_t WM_NCACTIVATE = 0x0086;
constexpr uint32_t WM_INITDIALOG = 0x0110;
constexpr uint32_t WM_SIZING = 0x0214;
constexpr uint32_t WM_MOVING = 0x0216;

// Painting.
constexpr uint32_t WM_SETREDRAW = 0x000B;
constexpr uint32_t WM_ERASEBKGND = 0x0014;
constexpr uint32_t WM_SETFONT = 0x0030;
constexpr uint32_t WM_GETFONT = 0x0031;
constexpr uint32_t WM_NCPAINT = 0x0085;

// The mouse. A window gets WM_MOUSELEAVE, unasked, when the pointer has left it or another window
// has captured the mouse.
constexpr uint32_t WM_SETCURSOR = 0x0020;
constexpr uint32_t WM_MOUSEACTIVATE = 0x0021;
constexpr uint32_t WM_NCHITTEST = 0x0084;
constexpr uint32_t WM_NCMOUSEMOVE = 0x00A0;
constexpr uint32_t WM_NCLBUTTONDOWN = 0x00A1;
constexpr uint32_t WM_NCLBUTTONUP = 0x00A2;
constexpr uint32_t WM_NCLBUTTONDBLCLK = 0x00A3;
constexpr uint32_t WM_NCRBUTTONDOWN = 0x00A4;
constexpr uint32_t WM_NCRBUTTONUP = 0x00A5;
constexpr uint32_t WM_NCRBUTTONDBLCLK = 0x00A6;
constexpr uint32_t WM_NCMBUTTONDOWN = 0x00A7;
constexpr uint32_t WM_NCMBUTTONUP = 0x00A8;
constexpr uint32_t WM_NCMBUTTONDBLCLK = 0x00A9;
constexpr uint32_t WM_LBUTTONDOWN = 0x0201;
constexpr uint32_t WM_LBUTTONUP = 0x0202;
constexpr uint32_t WM_LBUTTONDBLCLK = 0x0203;
constexpr uint32_t WM_RBUTTONDOWN = 0x0204;
constexpr uint32_t WM_RBUTTONUP = 0x0205;
constexpr uint32_t WM_RBUTTONDBLCLK = 0x0206;
constexpr uint32_t WM_MBUTTONDOWN = 0x0207;
constexpr uint32_t WM_MBUTTONUP = 0x0208;
constexpr uint32_t WM_MBUTTONDBLCLK = 0x0209;
constexpr uint32_t WM_MOUSEWHEEL = 0x020A;
constexpr uint32_t WM_MOUSELEAVE = 0x02A3;
constexpr int WHEEL_DELTA = 120;  // one notch, away from the user

// Between controls and their parents.
constexpr uint32_t WM_DRAWITEM = 0x002B;
constexpr uint32_t WM_MEASUREITEM = 0x002C;
constexpr uint32_t WM_COMPAREITEM = 0x0039;
constexpr uint32_t WM_NOTIFY = 0x004E;
constexpr uint32_t WM_GETDLGCODE = 0x0087;
constexpr uint32_t WM_COMMAND = 0x0111;
constexpr uint32_t WM_HSCROLL = 0x0114;
constexpr uint32_t WM_VSCROLL = 0x0115;
constexpr uint32_t WM_CTLCOLORMSGBOX = 0x0132;
constexpr uint32_t WM_CTLCOLOREDIT = 0x0133;
constexpr uint32_t WM_CTLCOLORLISTBOX = 0x0134;
constexpr uint32_t WM_CTLCOLORSTATIC = 0x0138;

// The rest.
constexpr uint32_t WM_COPYDATA = 0x004A;
constexpr uint32_t WM_HELP = 0x0053;
constexpr uint32_t WM_SYSCOMMAND = 0x0112;
constexpr uint32_t WM_INITMENUPOPUP = 0x0117;
constexpr uint32_t WM_CUT = 0x0300;
constexpr uint32_t WM_COPY = 0x0301;
constexpr uint32_t WM_PASTE = 0x0302;
constexpr uint32_t WM_CLEAR = 0x0303;
// Sent to all visible top-level windows, and to every window in them, when the queue has run dry.
constexpr uint32_t WM_IDLEUPDATECMDUI = 0x0363;
// Asks a control to write what it shows, in words, into the std::u16string at lParam: see
// CWnd::Describe.
constexpr uint32_t WM_DESCRIBE = 0x03F0;

constexpr uint32_t CS_VREDRAW = 0x01;
constexpr uint32_t CS_HREDRAW = 0x02;
constexpr uint32_t CS_DBLCLKS = 0x08;

constexpr uint32_t WS_TABSTOP = 0x00010000;
constexpr uint32_t WS_GROUP = 0x00020000;
constexpr uint32_t WS_THICKFRAME = 0x00040000;
constexpr uint32_t WS_SYSMENU = 0x00080000;
constexpr uint32_t WS_HSCROLL = 0x00100000;
constexpr uint32_t WS_VSCROLL = 0x00200000;
constexpr uint32_t WS_BORDER = 0x00800000;
constexpr uint32_t WS_CLIPCHILDREN = 0x02000000;
constexpr uint32_t WS_CLIPSIBLINGS = 0x04000000;  // all windows do so, also without this style
constexpr uint32_t WS_MINIMIZE = 0x20000000;

constexpr uint32_t WS_EX_TOPMOST = 0x00000008;
constexpr uint32_t WS_EX_TRANSPARENT = 0x00000020;  // to the mouse
constexpr uint32_t WS_EX_CONTROLPARENT = 0x00010000;
constexpr uint32_t WS_EX_LAYOUTRTL = 0x00400000;
constexpr uint32_t WS_EX_NOACTIVATE = 0x08000000;  // never active, like menus and tips

// Where in a window a point lies: the answers to WM_NCHITTEST.
constexpr int HTTRANSPARENT = -1;
constexpr int HTNOWHERE = 0;
constexpr int HTCLIENT = 1;
constexpr int HTCAPTION = 2;
constexpr int HTHSCROLL = 6;
constexpr int HTVSCROLL = 7;
constexpr int HTLEFT = 10;
constexpr int HTRIGHT = 11;
constexpr int HTTOP = 12;
constexpr int HTTOPLEFT = 13;
constexpr int HTTOPRIGHT = 14;
constexpr int HTBOTTOM = 15;
constexpr int HTBOTTOMLEFT = 16;
constexpr int HTBOTTOMRIGHT = 17;
constexpr int HTBORDER = 18;

// The edge that is dragged, in wParam of WM_SIZING.
constexpr int WMSZ_LEFT = 1;
constexpr int WMSZ_RIGHT = 2;
constexpr int WMSZ_TOP = 3;
constexpr int WMSZ_TOPLEFT = 4;
constexpr int WMSZ_TOPRIGHT = 5;
constexpr int WMSZ_BOTTOM = 6;
constexpr int WMSZ_BOTTOMLEFT = 7;
constexpr int WMSZ_BOTTOMRIGHT = 8;

constexpr uint32_t SC_MINIMIZE = 0xF020;
constexpr uint32_t SC_CLOSE = 0xF060;
constexpr uint32_t SC_RESTORE = 0xF120;

constexpr int WA_INACTIVE = 0;
constexpr int WA_ACTIVE = 1;
constexpr int WA_CLICKACTIVE = 2;
constexpr int MA_NOACTIVATE = 3;  // an answer to WM_MOUSEACTIVATE

constexpr uint32_t ENDSESSION_LOGOFF = 0x80000000;

// An answer to WM_GETDLGCODE, which has a key in wParam: the dialog is to leave that key to the
// control.
constexpr int DLGC_WANTALLKEYS = 0x04;

constexpr uint32_t BN_CLICKED = 0;

constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;
constexpr int IDABORT = 3;
constexpr int IDRETRY = 4;
constexpr int IDIGNORE = 5;
constexpr int IDYES = 6;
constexpr int IDNO = 7;

// Parameters of two halves, and parameters that carry an address.
constexpr uint16_t low_word(Param both) { return static_cast<uint16_t>(both); }
constexpr uint16_t high_word(Param both) { return static_cast<uint16_t>(both >> 16); }
constexpr Param make_param(int low, int high) {
    return static_cast<uint16_t>(low) | static_cast<Param>(static_cast<uint16_t>(high)) << 16;
}
constexpr POINT point_of(Param both) {
    return {static_cast<int16_t>(both), static_cast<int16_t>(both >> 16)};
}
inline Param as_param(const void* address) { return reinterpret_cast<Param>(address); }
inline HWND window_of(Param number) { return reinterpret_cast<HWND>(number); }
template <class Record>
Record& record_of(Param address) {
    return *reinterpret_cast<Record*>(address);
}

struct WINDOWPOS {
    HWND hwnd, hwndInsertAfter;
    int x, y, cx, cy;
    uint32_t flags;
};

// What lParam of WM_NCCALCSIZE points to: the window's rectangle, which the procedure replaces with
// that of the client area. With wParam 0, lParam points to a bare RECT, which can be read as this
// record.
struct NCCALCSIZE_PARAMS {
    RECT rgrc[1];
};

struct MINMAXINFO {
    POINT ptMaxSize, ptMinTrackSize, ptMaxTrackSize;
};

struct NMHDR {
    HWND hwndFrom;
    uint32_t idFrom;
    int32_t code;
};

struct COPYDATASTRUCT {
    Param dwData;
    uint32_t cbData;
    void* lpData;
};

struct HELPINFO {
    uint32_t iCtrlId;
    HWND hItemHandle;
    POINT MousePos;
};

}  // namespace platform
