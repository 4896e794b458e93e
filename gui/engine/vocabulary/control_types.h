// The kinds of control that a skin can name, and the style bits that the toolkit's own controls
// read. Edits, combo boxes and list views have the styles of the native controls.
#pragma once

#include <cstdint>

namespace zn {

enum CtrlType : uint32_t {
    kCtrlLabel = 0x8000001,
    kCtrlPicture = 0x8000002,
    kCtrlEdit = 0x8000003,
    kCtrlMaskEdit = 0x8000004,
    kCtrlButton = 0x8000005,
    kCtrlCheck = 0x8000006,
    kCtrlRadio = 0x8000007,
    kCtrlGroupBox = 0x8000008,
    kCtrlListBox = 0x8000009,
    kCtrlComboBox = 0x800000A,
    kCtrlComboBoxEx = 0x800000B,
    kCtrlScrollBar = 0x800000C,
    kCtrlSlider = 0x800000D,
    kCtrlProgress = 0x800000E,
    kCtrlSpin = 0x800000F,
    kCtrlHotKey = 0x8000010,
    kCtrlAnimation = 0x8000011,
    kCtrlTab = 0x8000012,
    kCtrlList = 0x8000013,
    kCtrlTree = 0x8000014,
    kCtrlRichEdit = 0x8000015,
    kCtrlDatePicker = 0x8000016,
    kCtrlTimePicker = 0x8000017,
    kCtrlCalendar = 0x8000018,
    kCtrlIpAddress = 0x8000019,
    kCtrlTitleBar = 0x800001A,
    kCtrlMenuBar = 0x800001B,
    kCtrlToolBar = 0x800001C,
    kCtrlStatusBar = 0x800001D,
    kCtrlDockSplit = 0x800001E,
    kCtrlHtml = 0x800001F,
    kCtrlTreeList = 0x8000020,
    kCtrlHeader = 0x8000021,
    kCtrlToolTip = 0x8000022,
    kCtrlCamSts = 0x8000025,
    kCtrlRecSchd = 0x8000026,
    kCtrlCamSchd = 0x8000027,
    kCtrlMultiButton = 0x8000028,
    kCtrlSts = 0x8000029,
    kCtrlClock = 0x800002A,
    kCtrlCamSel = 0x800002B,
    kCtrlLog = 0x800002C,
    kCtrlGridChild = 0x800002D,
    kCtrlTimeline = 0x80003E8,
    kCtrlThumbnail = 0x80003EA,
    kCtrlEmap = 0x80003EB,
    kCtrlMotSet = 0x80003EC,
    kCtrlGraph = 0x80003ED,
    kCtrlDbAlloc = 0x80003EE,
    kCtrlSlice = 0x80003EF,
    kCtrlPie = 0x80003F1,
};

namespace button_style {
constexpr uint32_t kPush = 0x1, kCheck = 0x2, kRadio = 0x4, kToggle = 0x8, kDropDown = 0x10,
                   kFocus = 0x20, kLeft = 0x0, kCenter = 0x100, kRight = 0x200, kTop = 0x0,
                   kVCenter = 0x400, kBottom = 0x800, kAntiAliasing = 0x1000,
                   kHorzIconText = 0x2000, kVertIconText = 0x4000, kDefault = 0x8000;
}
namespace label_style {
constexpr uint32_t kLeft = 0x1, kCenter = 0x2, kRight = 0x4, kTop = 0x8, kVCenter = 0x10,
                   kBottom = 0x20, kPrefix = 0x40, kAntiAliasing = 0x80, kTransparent = 0x100,
                   kShadow = 0x200;
}
namespace picture_style {
constexpr uint32_t kLeft = 0x1, kCenter = 0x2, kRight = 0x4, kTop = 0x8, kVCenter = 0x10,
                   kBottom = 0x20, kTile = 0x40, kStretch = 0x80, kNoAlpha = 0x100,
                   kTransparent = 0x200, kFocus = 0x1000;
}
namespace slider_style {
constexpr uint32_t kText = 0x1, kTickMark = 0x2, kButton = 0x4, kRange2 = 0x8, kFocus = 0x10;
}
namespace progress_style {
constexpr uint32_t kText = 0x1, kAnimation = 0x2;
}
namespace header_style {
constexpr uint32_t kSort = 0x1, kButton = 0x2;
}
namespace tree_style {
constexpr uint32_t kHasButtons = 0x1, kLinesAtRoot = 0x4, kHasLines = 0x2, kCheckBoxes = 0x100;
}
namespace calendar_style {
constexpr uint32_t kHeader = 0x1, kToday = 0x2, kMultiSel = 0x4, kWeekSel = 0x8, kMultiCal = 0x10,
                   kNoMargin = 0x20;
}
namespace timeline_style {
constexpr uint32_t kThumbBar = 0x1, kThumbRange = 0x2;
}
namespace cam_sts_style {
constexpr uint32_t kGridLine = 0x1, kAutoColumn = 0x2;
}
namespace time_picker_style {
constexpr uint32_t kNoSecond = 0x1;
}
namespace tab_style {
constexpr uint32_t kLeft = 0x0, kTop = 0x0, kCenter = 0x1, kVCenter = 0x2, kRight = 0x4,
                   kBottom = 0x8, kVariable = 0x10;
}
namespace clock_style {
constexpr uint32_t kLine2 = 0x2, kAntiAliasing = 0x1, kShadow = 0x4;
}
namespace date_picker_style {
constexpr uint32_t kNoDayOfWeek = 0x1;
}
namespace pie_style {
constexpr uint32_t kTransparent = 0x1;
}

}  // namespace zn
