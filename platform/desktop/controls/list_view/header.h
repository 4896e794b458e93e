// The titles of columns, whose edges the user can drag. An object that takes over the window of
// another, by SubclassWindow, works on the same columns.
#pragma once

#include "platform/desktop/controls/control.h"
#include "platform/drawing/classes/image_list.h"

namespace platform {

constexpr uint32_t HDS_BUTTONS = 0x02;   // the parent is told of clicks on titles
constexpr uint32_t HDS_DRAGDROP = 0x40;  // a title can be dragged to another place

constexpr uint32_t HDI_WIDTH = 0x01;
constexpr uint32_t HDI_TEXT = 0x02;
constexpr uint32_t HDI_FORMAT = 0x04;
constexpr uint32_t HDI_LPARAM = 0x08;
constexpr uint32_t HDI_IMAGE = 0x20;
constexpr uint32_t HDI_ORDER = 0x80;

constexpr int HDF_LEFT = 0;
constexpr int HDF_RIGHT = 1;
constexpr int HDF_CENTER = 2;
constexpr int HDF_JUSTIFYMASK = 3;
constexpr int HDF_OWNERDRAW = 0x8000;  // only stored

// The mask says which fields a setter takes; a getter fills all.
struct HDITEMW {
    uint32_t mask = 0;
    int cxy = 0;
    std::u16string text{};
    int fmt = HDF_LEFT;
    Param lParam = 0;
    int iImage = -1;
    int iOrder = 0;  // its place from the left
    bool operator==(const HDITEMW&) const = default;
};

// Codes of WM_NOTIFY. A column follows the mouse that drags its edge, so at HDN_ENDTRACKW it has
// its new width.
constexpr int32_t HDN_ITEMCHANGEDW = -321;
constexpr int32_t HDN_ITEMCLICKW = -322;
constexpr int32_t HDN_DIVIDERDBLCLICKW = -325;
constexpr int32_t HDN_ENDTRACKW = -327;
struct NMHEADERW {
    NMHDR hdr;
    int iItem;
    const HDITEMW* pitem;
};

class CHeaderCtrl : public NativeControl {
 public:
    CHeaderCtrl();

    int GetItemCount() const { return static_cast<int>(columns().size()); }
    // Returns the new column's index, or -1 on failure. An index beyond the last means the end.
    int InsertItem(int index, const HDITEMW* item);
    bool DeleteItem(int index);
    bool GetItem(int index, HDITEMW* item) const;
    bool SetItem(int index, const HDITEMW* item);
    bool GetItemRect(int index, RECT* rect) const;
    int GetTotalWidth() const;
    int column_at(int x) const;  // -1: none
    void SetImageList(const CImageList* images) { images_ = images; }

    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    std::u16string Describe() const override;  // a line for each title from the left: "text width"

 private:
    void paint_event(HDC dc) override;
    void press_event(POINT at, uint32_t keys, bool twice) override;
    void move_event(POINT at) override;
    void release_event(POINT at) override;
    std::vector<HDITEMW>& columns() const;
    bool has(int index) const { return index >= 0 && index < GetItemCount(); }
    int edge_at(int x) const;  // the column whose right edge is there
    void move_column(int index, int order);
    void tell(int32_t code, int index);

    mutable std::vector<HDITEMW> own_columns_;
    const CImageList* images_ = nullptr;
    int pressed_column_ = -1, dragged_edge_ = -1;
    // The dragged column's width minus the mouse's x on the screen: a list that is scrolled to its
    // end moves the header while a column gets narrower.
    int grip_ = 0;
};

// The DT_ flags for a cell of a column with this format.
uint32_t cell_format(int fmt);

}  // namespace platform
