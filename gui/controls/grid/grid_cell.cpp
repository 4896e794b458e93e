#include "gui/controls/grid/grid_cell.h"

#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/grid/grid_layout.h"
#include "gui/controls/signs/label.h"
#include "gui/engine/drawings/fonts.h"
#include "gui/res/elements/controls.h"
#include "gui/res/vocabulary.h"

namespace zn {
namespace {

constexpr RECT kEditBorder{2, 2, 2, 2};

template <class Control>
CWnd* make(uint32_t style, CWnd* grid, uint32_t id) {
    auto control = std::make_unique<Control>();
    if constexpr (requires { control->Create(u"", style, RECT{}, grid, id); }) {
        control->Create(u"", style, RECT{}, grid, id);
    } else {
        control->Create(style, RECT{}, grid, id);
    }
    return control->m_hWnd ? control.release() : nullptr;
}

struct Kind {
    CWnd* (*make)(uint32_t style, CWnd* grid, uint32_t id);
    uint32_t font, drawing;
    // kGridCenter adds `centre` to `style`, and kGridRight adds `right`.
    uint32_t style = 0, centre = 0, right = 0;
};

// By their GridCellType, from 1.
constexpr Kind kKinds[] = {
    {make<Label>, IDFTI_GCH_LABEL, IDCDR_GCC_LABEL,
     label_style::kTransparent | label_style::kAntiAliasing | label_style::kVCenter,
     label_style::kCenter, label_style::kRight},
    {make<Button>, IDFTI_GCH_CHECKBOX, IDCDR_GCC_CHECKBOX,
     button_style::kCheck | button_style::kFocus},
    {make<Button>, IDFTI_GCH_RADIOBOX, IDCDR_GCC_RADIOBOX,
     button_style::kRadio | button_style::kFocus},
    {make<Edit>, IDFTI_GCH_EDIT, IDCDR_GCC_EDIT, 0, ES_CENTER, ES_RIGHT},
    {make<SliderCtrl>, IDFTI_GCH_SLIDERCTRL, IDCDR_GCC_SLIDERCTRL},
    {make<ComboBox>, IDFTI_GCH_COMBOBOX, IDCDR_GCC_COMBOBOX, CBS_DROPDOWNLIST},
};

// The name of the drawing that the skin gives the grid for the borders of its edits. Each edit
// loads it by this name as a drawing of type kDrawBorder. The grid's own copy can't serve as a
// border, because its type is kDrawOwn.
const char16_t* edit_border_of(const DrawnCtrl& grid) {
    const auto* const element = res_cast<ResControl>(grid.GetSkinDesc());
    if (!element) return nullptr;
    for (const ResChildDrawing* part : element->GetChildDrList()) {
        if (GetChildDrId(part->GetId()) == IDCDR_GCC_EDIT_BORDER) return part->GetDrId();
    }
    return nullptr;
}

}  // namespace

GridCell make_cell(DrawnCtrl& grid, uint32_t type, uint32_t format) {
    if (type < kLabelCell || type > kComboCell) return {type};
    const Kind& kind = kKinds[type - kLabelCell];
    const uint32_t side = format & kGridCenter ? kind.centre : format & kGridRight ? kind.right : 0;
    const uint32_t id = GetGenId();
    CWnd* const window = kind.make(WS_CHILD | WS_VISIBLE | kind.style | side, &grid, id);
    if (!window) return FreeGenId(id), GridCell{type};
    grid.AddWnd(window);

    SkinEngine& skin = *engine_of(window->m_hWnd);
    skin.SetWndFont(DuplicateFont(grid.GetFontFromId(kind.font)));
    window->SetFont(skin.GetFontFromId());
    skin.SetDrawing(grid.GetDrawing(kDrawOwn, kind.drawing));
    if (type == kEditCell) {
        skin.LoadDrawing(edit_border_of(grid), kDrawBorder);
        skin.SetBorder(kEditBorder);
    }
    return {type, window};
}

void remove_cell(DrawnCtrl& grid, const GridCell& cell) {
    if (!cell.window) return;
    const uint32_t id = cell.window->GetDlgCtrlID();
    grid.RemWnd(id, 1);
    FreeGenId(id);
}

}  // namespace zn
