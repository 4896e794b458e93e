#include "gui/engine/panels/control_table.h"

#include "gui/controls/buttons/button.h"
#include "gui/controls/buttons/multi_button.h"
#include "gui/controls/calendar/caln_ctrl.h"
#include "gui/controls/calendar/clk_ctrl.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/cameras/cam_sts_ctrl.h"
#include "gui/controls/cameras/mot_set_ctrl.h"
#include "gui/controls/cameras/thumb_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/fields/spin_ctrl.h"
#include "gui/controls/grid/grid_child_ctrl.h"
#include "gui/controls/hours/tmln_ctrl.h"
#include "gui/controls/lists/list_ctrl.h"
#include "gui/controls/lists/log_ctrl.h"
#include "gui/controls/map/emap_ctrl.h"
#include "gui/controls/masked/date_picker.h"
#include "gui/controls/masked/ip_addr_ctrl.h"
#include "gui/controls/masked/mask_edit.h"
#include "gui/controls/masked/time_picker.h"
#include "gui/controls/navigation/tab_ctrl.h"
#include "gui/controls/navigation/tree_ctrl.h"
#include "gui/controls/schedules/cam_schd_ctrl.h"
#include "gui/controls/schedules/rec_schd_ctrl.h"
#include "gui/controls/signs/blank_ctrls.h"
#include "gui/controls/signs/label.h"
#include "gui/controls/signs/picture.h"
#include "gui/controls/signs/prgs_ctrl.h"
#include "gui/controls/storage/db_alloc_ctrl.h"
#include "gui/controls/storage/pie3d_ctrl.h"
#include "gui/engine/engine.h"
#include "gui/res/elements/controls.h"

namespace zn {
namespace {

struct Request {
    const ResControl& element;
    CWnd* parent;
    uint32_t style;
    RECT rect;
};

// Create of labels and buttons has the caption as its first argument.
template <class Control>
void create_window_of(Control& control, const Request& how) {
    const uint32_t id = Id(how.element.GetId());
    const char16_t* const caption = LoadStringW(how.element.GetCaptionId());
    control.SetSkinDesc(&how.element);
    if constexpr (requires { control.Create(caption, how.style, how.rect, how.parent, id); }) {
        control.Create(caption ? caption : u"", how.style, how.rect, how.parent, id);
    } else {
        control.Create(how.style, how.rect, how.parent, id);
    }

    const uint32_t extended = how.element.GetExtendStyle();
    if (!control.m_hWnd || !extended) return;
    if constexpr (requires { control.SetExtendedStyle(control.GetExtendedStyle()); }) {
        control.SetExtendedStyle(control.GetExtendedStyle() | extended);
    } else {
        control.ModifyStyleEx(0, extended);
    }
}

// For a control that the caller supplies, of another class than kRows has for the element's type.
// Only a DrawnCtrl gets its window here. Any other stays without one, so create_control deletes it.
CWnd* build_supplied(CWnd* supplied, const Request& how) {
    if (auto* drawn = dynamic_cast<DrawnCtrl*>(supplied)) create_window_of(*drawn, how);
    return supplied;
}

template <class Control>
CWnd* build(CWnd* supplied, const Request& how) {
    Control* const control = supplied ? dynamic_cast<Control*>(supplied) : new Control;
    if (!control) return build_supplied(supplied, how);
    create_window_of(*control, how);
    return control;
}

struct Row {
    uint32_t type;
    CWnd* (*build)(CWnd* supplied, const Request& how);
    uint32_t style = 0;  // added to the element's style
    RECT rect{};         // before the first layout
};

// clang-format off
const Row kRows[] = {
    {kCtrlLabel, build<Label>},
    {kCtrlPicture, build<Picture>},
    {kCtrlProgress, build<PrgsCtrl>},
    {kCtrlButton, build<Button>},
    {kCtrlCheck, build<Button>, button_style::kCheck},
    {kCtrlRadio, build<Button>, button_style::kRadio},
    {kCtrlMultiButton, build<MultiButton>},
    {kCtrlEdit, build<Edit>},
    {kCtrlComboBox, build<ComboBox>},
    {kCtrlSlider, build<SliderCtrl>},
    {kCtrlSpin, build<SpinCtrl>},
    {kCtrlListBox, build<ListBox>},
    {kCtrlLog, build<LogCtrl>},
    {kCtrlList, build<ListCtrl>},
    {kCtrlHeader, build<HeaderCtrl>},
    {kCtrlTab, build<TabCtrl>},
    {kCtrlTree, build<TreeCtrl>},
    {kCtrlGridChild, build<GridChildCtrl>},
    {kCtrlMaskEdit, build<MaskEdit>},
    {kCtrlIpAddress, build<IpAddrCtrl>},
    {kCtrlDatePicker, build<DatePicker>},
    {kCtrlTimePicker, build<TimePicker>},
    {kCtrlCalendar, build<CalnCtrl>},
    {kCtrlClock, build<ClkCtrl>},
    {kCtrlTimeline, build<TmlnCtrl>},
    {kCtrlPie, build<Pie3dCtrl>},
    {kCtrlDbAlloc, build<DbAllocCtrl>},
    {kCtrlCamSel, build<CamSelCtrl>},
    {kCtrlMotSet, build<MotSetCtrl>},
    {kCtrlThumbnail, build<ThumbCtrl>},
    {kCtrlCamSts, build<CamStsCtrl>},
    {kCtrlCamSchd, build<CamSchdCtrl>},
    {kCtrlRecSchd, build<RecSchdCtrl>},
    {kCtrlEmap, build<EmapCtrl>},
    {kCtrlScrollBar, build<ScrollBar>},
    {kCtrlStatusBar, build<StatusBar>},
    {kCtrlTreeList, build<TreeListCtrl>},
    {kCtrlSts, build<StsCtrl>},
    {kCtrlSlice, build<SliceCtrl>},
};
// clang-format on

Row row_of(uint32_t type) {
    for (const Row& row : kRows) {
        if (row.type == type) return row;
    }
    return {type, build_supplied};
}

}  // namespace

CWnd* create_control(const ResControl& element, CWnd* parent, CWnd* supplied) {
    if (supplied && supplied->m_hWnd) return supplied;
    const Row row = row_of(element.GetCtrlType());
    std::unique_ptr<CWnd> control(
        row.build(supplied, {element, parent, element.GetStyle() | row.style, row.rect}));
    return control && control->m_hWnd ? control.release() : nullptr;
}

}  // namespace zn
