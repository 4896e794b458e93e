// A list in report view whose cells may be progress bars, and whose columns may each have an edit,
// a button or a combo box that lies over the cell of the selected row. Only programs outside the
// suite use it.
//
// The native item data is taken: insert rows and reach their data through this class.
#pragma once

#include <map>

#include "gui/controls/lists/list_ctrl.h"

namespace zn {

constexpr int32_t kCellCtrlMade = -198;  // the window is null for progress bars and plain cells
constexpr int32_t kCellCtrlUsed = -197;  // a combo box was chosen from, or a button clicked
struct NMCELLCTRL {
    NMHDR hdr{};
    CWnd* window = nullptr;
    uint32_t id = 0, type = 0;
};

constexpr int32_t kSortWanted = -398;  // a title was clicked
struct NMSORT {
    NMHDR hdr{};
    uint32_t type = 0;  // a HeaderCtrl::SortType
    int column = 0;
};

class ListCtrlEx : public ListCtrl {
 public:
    int InsertItem(const LVITEMW* item);
    bool GetItem(LVITEMW* item);
    bool SetItem(const LVITEMW* item);
    Param GetItemData(int row);
    bool SetItemData(int row, Param data);

    // Makes the cell a progress bar if `type` is kCtrlProgress, and a plain cell with any other
    // type. `least` is stored, but has no effect on the bar.
    int SetCtrlItem(int row, int column, uint32_t id, uint32_t type, uint32_t least, uint32_t most,
                    uint32_t position);
    // These do nothing for a cell without a progress bar.
    void SetProgressRange(int row, int column, uint32_t least, uint32_t most);
    void GetProgressRange(int row, int column, uint32_t& least, uint32_t& most);
    void SetProgressPos(int row, int column, uint32_t position);
    void GetProgressPos(int row, int column, uint32_t& position);

    // Gives a column a kCtrlEdit, kCtrlButton or kCtrlComboBox. 0 for any other type, and when the
    // column has a control already.
    int SetCtrlItem(int row, int column, uint32_t id, uint32_t type, const char16_t* caption);

    void OnPreInit(PreInitEvent* event) override;
    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    int OnReflectNotify(NotifyEvent* event) override;
    uint32_t OnCustomDrawEx(CustomDrawExEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    struct Progress {
        uint32_t least, most, position;
    };
    struct RowData {
        Param data = 0;
        std::map<int, Progress> bars{};  // by their columns
    };
    struct ColumnCtrl {
        uint32_t id, type;
    };

    RowData* row_data(int row);
    Progress* bar_at(int row, int column);
    void paint_bar(HDC dc, const RECT& cell, const Progress& bar);

    Param OnBuddyNotify(Param id, Param notice);
    void follow_selection(const NMLISTVIEW& change);
    void place_controls();
    void show_control(int column, const ColumnCtrl& control);
    int column_of(HWND control) const;
    void tell(int32_t code, CWnd* window, uint32_t id, uint32_t type);

    std::map<Param, RowData> rows_;  // by the native item data
    Param last_key_ = 0;
    std::map<int, ColumnCtrl> controls_;  // by their columns
    int current_row_ = -1;
};

}  // namespace zn
