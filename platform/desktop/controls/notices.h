// What several controls ask of their parent, or tell it.
#pragma once

#include "platform/desktop/numbers.h"
#include "platform/drawing/objects.h"

namespace platform {

constexpr int32_t NM_CLICK = -2;
constexpr int32_t NM_DBLCLK = -3;
constexpr int32_t NM_RCLICK = -5;
constexpr int32_t NM_CUSTOMDRAW = -12;

// For NM_CUSTOMDRAW. Drawing goes by stages, and the parent's answer to each says how it goes on.
constexpr uint32_t CDDS_PREPAINT = 0x00001;
constexpr uint32_t CDDS_ITEMPREPAINT = 0x10001;
constexpr uint32_t CDDS_SUBITEM = 0x20000;  // together with CDDS_ITEMPREPAINT
constexpr Param CDRF_DODEFAULT = 0;
constexpr Param CDRF_SKIPDEFAULT = 0x04;
constexpr Param CDRF_NOTIFYITEMDRAW = 0x20;
constexpr Param CDRF_NOTIFYSUBITEMDRAW = 0x20;
constexpr uint32_t CDIS_SELECTED = 0x01;
constexpr uint32_t CDIS_DISABLED = 0x04;
constexpr uint32_t CDIS_FOCUS = 0x10;
constexpr uint32_t CDIS_HOT = 0x40;

struct NMCUSTOMDRAW {
    NMHDR hdr;
    uint32_t dwDrawStage;
    HDC hdc;
    RECT rc;
    int dwItemSpec;
    uint32_t uItemState;
    Param lItemlParam;
};

// Items that the parent draws: WM_MEASUREITEM and WM_DRAWITEM, with the control's id in wParam.
constexpr uint32_t ODT_LISTBOX = 2;
constexpr uint32_t ODT_COMBOBOX = 3;
constexpr uint32_t ODA_DRAWENTIRE = 0x1;  // the only action sent: a change repaints whole items
constexpr uint32_t ODA_SELECT = 0x2;
constexpr uint32_t ODS_SELECTED = 0x0001;
constexpr uint32_t ODS_DISABLED = 0x0004;
constexpr uint32_t ODS_FOCUS = 0x0010;
constexpr uint32_t ODS_COMBOBOXEDIT = 0x1000;  // the closed field, not a row of the list

// Asks for an item's height when that is first needed, and again after a new font or when a combo
// box opens its list.
struct MEASUREITEMSTRUCT {
    uint32_t CtlType, CtlID;
    int itemID, itemWidth, itemHeight;
};

struct DRAWITEMSTRUCT {
    uint32_t CtlType, CtlID;
    int itemID;  // -1 for the closed field of a combo box in which nothing is selected
    uint32_t itemAction, itemState;
    HWND hwndItem;
    HDC hDC;
    RECT rcItem;
    Param itemData;
};

}  // namespace platform
