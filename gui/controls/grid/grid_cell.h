// The control in one cell of a grid.
#pragma once

#include "gui/engine/engine.h"

namespace zn {

enum GridCellType : uint32_t {
    kLabelCell = 1,
    kCheckCell,
    kRadioCell,
    kEditCell,
    kSliderCell,
    kComboCell,
};

struct GridCell {
    uint32_t type = 0;
    CWnd* window = nullptr;  // a child of the grid; null for an unknown type

    // The window as Label, Button, Edit, SliderCtrl or ComboBox; null if it is of another class.
    template <class Control>
    Control* as() const {
        return dynamic_cast<Control*>(window);
    }
};

// Makes the control as a child of the grid, with a generated id and the font and drawings that the
// grid has for this type.
GridCell make_cell(DrawnCtrl& grid, uint32_t type, uint32_t format);
void remove_cell(DrawnCtrl& grid, const GridCell& cell);

}  // namespace zn
