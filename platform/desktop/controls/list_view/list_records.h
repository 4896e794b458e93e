// The styles of a list view, the records that describe its items, and what it tells its parent.
#pragma once

#include <string>

#include "platform/desktop/controls/notices.h"

namespace platform {

constexpr uint32_t LVS_ICON = 0x0;
constexpr uint32_t LVS_REPORT = 0x1;
constexpr uint32_t LVS_SMALLICON = 0x2;
constexpr uint32_t LVS_LIST = 0x3;
constexpr uint32_t LVS_TYPEMASK = 0x3;
constexpr uint32_t LVS_SINGLESEL = 0x4;
constexpr uint32_t LVS_SHOWSELALWAYS = 0x8;  // otherwise a selection is paler without the focus
constexpr uint32_t LVS_NOCOLUMNHEADER = 0x4000;
constexpr uint32_t LVS_NOSORTHEADER = 0x8000;
constexpr uint32_t LVS_EX_GRIDLINES = 0x01;
constexpr uint32_t LVS_EX_HEADERDRAGDROP = 0x10;

// These change nothing, because every list view behaves as they say.
constexpr uint32_t LVS_SHAREIMAGELISTS = 0x040;
constexpr uint32_t LVS_AUTOARRANGE = 0x100;
constexpr uint32_t LVS_EX_FULLROWSELECT = 0x00020;
constexpr uint32_t LVS_EX_DOUBLEBUFFER = 0x10000;

constexpr int LVSIL_NORMAL = 0;
constexpr int LVSIL_SMALL = 1;

constexpr uint32_t LVCF_FMT = 0x01;
constexpr uint32_t LVCF_WIDTH = 0x02;
constexpr uint32_t LVCF_TEXT = 0x04;
constexpr uint32_t LVCF_SUBITEM = 0x08;
constexpr uint32_t LVCF_IMAGE = 0x10;
constexpr uint32_t LVCF_ORDER = 0x20;
constexpr int LVCFMT_LEFT = 0;
constexpr int LVCFMT_RIGHT = 1;
constexpr int LVCFMT_CENTER = 2;
constexpr int LVSCW_AUTOSIZE = -1;

struct LVCOLUMNW {
    uint32_t mask = 0;
    int fmt = LVCFMT_LEFT;
    int cx = 0;
    std::u16string text{};
    int iSubItem = 0, iImage = -1, iOrder = 0;
};

constexpr uint32_t LVIF_TEXT = 0x1;
constexpr uint32_t LVIF_IMAGE = 0x2;
constexpr uint32_t LVIF_PARAM = 0x4;
constexpr uint32_t LVIF_STATE = 0x8;
constexpr uint32_t LVIF_DI_SETITEM = 0x1000;  // in an answer: keep it, and do not ask again

constexpr uint32_t LVIS_FOCUSED = 0x1, LVNI_FOCUSED = 0x1;
constexpr uint32_t LVIS_SELECTED = 0x2, LVNI_SELECTED = 0x2;
constexpr uint32_t LVIS_CUT = 0x4;
constexpr uint32_t LVIS_OVERLAYMASK = 0xF00;

// In place of a text or an image, these two make the list ask its parent, by LVN_GETDISPINFO.
constexpr char16_t LPSTR_TEXTCALLBACK[] = u"\uFFFF";
constexpr int I_IMAGECALLBACK = -1;
constexpr int I_IMAGENONE = -2;  // no image, and the parent isn't asked

// The mask says which fields a setter takes. A getter always fills `state` and `lParam`. It fills
// `text` and `iImage` together, when the mask has LVIF_TEXT or LVIF_IMAGE. A sub-item has only its
// own text, and shares the other fields with its item.
struct LVITEMW {
    uint32_t mask = 0;
    int iItem = 0, iSubItem = 0;
    uint32_t state = 0, stateMask = 0;
    std::u16string text{};
    int iImage = 0;
    Param lParam = 0;
};

constexpr int LVIR_BOUNDS = 0;  // the whole cell; for column 0, the item with all its columns
constexpr int LVIR_ICON = 1;
constexpr int LVIR_LABEL = 2;

// Codes of WM_NOTIFY that come with this record. It also comes with NM_CLICK, NM_DBLCLK and
// NM_RCLICK, and then iItem is -1 for a click that hits no item.
constexpr int32_t LVN_ITEMCHANGED = -101;  // the item's state has changed
constexpr int32_t LVN_DELETEITEM = -103;
constexpr int32_t LVN_COLUMNCLICK = -108;
struct NMLISTVIEW {
    NMHDR hdr{};
    int iItem = -1, iSubItem = 0;
    uint32_t uNewState = 0, uOldState = 0, uChanged = 0;
    POINT ptAction{};
    Param lParam = 0;
};

constexpr int32_t LVN_KEYDOWN = -155;
struct NMLVKEYDOWN {
    NMHDR hdr;
    uint32_t wVKey;
};

// Asks the parent for what the mask names. The answer may add LVIF_STATE, for LVIS_CUT and the
// overlay.
constexpr int32_t LVN_GETDISPINFO = -177;
struct NMLVDISPINFO {
    NMHDR hdr;
    LVITEMW item;
};

// With NM_CUSTOMDRAW; the parent may change the colours.
struct NMLVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd;
    COLORREF clrText, clrTextBk;
    int iSubItem;
};

}  // namespace platform
