#include "tests/controls/gallery.h"

#include <utility>

#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/fields/spin_ctrl.h"
#include "gui/controls/grid/grid_child_ctrl.h"
#include "gui/controls/lists/list_ctrl_ex.h"
#include "gui/controls/lists/log_ctrl.h"
#include "gui/controls/navigation/tab_ctrl.h"
#include "gui/controls/navigation/tree_ctrl.h"
#include "gui/controls/signs/picture.h"
#include "gui/controls/signs/prgs_ctrl.h"
#include "platform/text/format.h"

namespace zn {
namespace {

const char16_t* const kQualities[] = {u"Best", u"High", u"Normal", u"Low", u"Lowest"};
const char16_t* const kPlaces[] = {u"Back door", u"Entrance", u"Loading bay", u"Yard"};

class GalleryFrame : public Frame {
 public:
    GalleryFrame() : Frame(u"res\\znres_gallery.xml", u"IDF_GALLERY") {}
    Panel* OnNewPanel(const char16_t*) override { return new Gallery; }
    CWnd* OnNewCtrl(const char16_t* name, uint32_t) override {
        return std::u16string_view(name) == u"IDC_JOBS" ? new ListCtrlEx : nullptr;
    }
};

}  // namespace

Frame* open_gallery() {
    auto frame = std::make_unique<GalleryFrame>();
    if (!frame->Create()) return nullptr;
    frame->ShowWnd(kShowNormal);
    return frame.release();
}

Gallery& gallery() { return dynamic_cast<Gallery&>(*GetPanel(u"IDP_GALLERY")); }

std::string Gallery::take_heard() { return std::exchange(heard_, {}); }

void Gallery::note(uint32_t id, const std::string& what) {
    const auto* const grid = GetCtrl<GridChildCtrl>(u"IDC_GRID");
    int row = -1, column = -1;
    const std::u16string who = grid && grid->FindItem(id, row, column)
                                   ? format(u"%d/%d", row, column)
                               : StrId(id) ? StrId(id)
                                           : u"?";
    heard_ += (heard_.empty() ? "" : ", ") + std::string(who.begin(), who.end()) + " " + what;
}

int Gallery::OnCommand(CmdEvent* event) {
    const bool of_focus = event->code == EN_SETFOCUS || event->code == EN_KILLFOCUS ||
                          event->code == CBN_SETFOCUS || event->code == CBN_KILLFOCUS;
    if (!of_focus) note(event->id, std::to_string(event->code));
    if (on_heard) on_heard();
    return 1;
}

int Gallery::OnNotify(NotifyEvent* event) {
    const NMHDR& header = *event->header;
    if (!dynamic_cast<ListCtrl*>(FromHandle(header.hwndFrom)) && header.code > NM_SCROLLBARDRAW) {
        note(header.idFrom, std::to_string(header.code) + " " +
                                std::to_string(reinterpret_cast<const NMCTRL&>(header).index));
    }
    if (listener) event->result = listener(header);
    if (on_heard && header.code != NM_CUSTOMDRAW) on_heard();
    return 1;
}

void Gallery::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    fill_buttons_and_fields();
    fill_lists();
    fill_tree();
    fill_grid();
    fill_dates();
    fill_hours();
    fill_storage();
    fill_cameras();
    heard_.clear();
}

void Gallery::fill_buttons_and_fields() {
    GetCtrl<Button>(u"IDC_SOUND")->SetCheck(1);
    GetCtrl<Button>(u"IDC_MIXED")->SetState(3);
    GetCtrl<Button>(u"IDC_MIXED")->SetCheck(2);
    GetCtrl<Button>(u"IDC_OVERWRITE")->SetGroupCheck();
    for (const char16_t* name : {u"IDC_OK_DOWN", u"IDC_CANCEL_DOWN", u"IDC_SETUP_DOWN"})
        GetCtrl<Button>(name)->SetCheck(1);

    for (const char16_t* name : {u"IDC_COMBO", u"IDC_NAME"}) {
        for (const auto& quality : kQualities)
            GetCtrl<ComboBox>(name)->AddItem(quality, &quality - kQualities + 10);
        GetCtrl<ComboBox>(name)->SetCurSel(1);
    }
    GetCtrl<SpinCtrl>(u"IDC_SPIN")->SetRange(1, 31);
    GetCtrl<SpinCtrl>(u"IDC_SPIN")->SetBuddyWnd(GetWndItem(u"IDC_DAYS")->m_hWnd);
    GetCtrl<SliderCtrl>(u"IDC_SLIDER")->SetPos(60);
    GetCtrl<SliderCtrl>(u"IDC_TICKS")->SetTickFreq(10);
    GetCtrl<PrgsCtrl>(u"IDC_PROGRESS")->SetPos(64);
    GetCtrl<Picture>(u"IDC_PATCH")->SetColor(RGB(0x3D, 0x8F, 0x8A));
}

void Gallery::fill_lists() {
    for (const char16_t* name : {u"IDC_TABS", u"IDC_CATEGORIES"}) {
        for (const char16_t* text : {u"System", u"Events", u"Network"})
            GetCtrl<TabCtrl>(name)->AddItem(-1, text);
        GetCtrl<TabCtrl>(name)->SetCurSel(1);
    }

    ListCtrl& list = *GetCtrl<ListCtrl>(u"IDC_LIST");
    for (const char16_t* title : {u"Time", u"Camera", u"Event", u"Length"})
        list.InsertColumn(INT32_MAX, title, LVCFMT_LEFT, 160);
    for (int row = 0; row < 20; ++row) {
        list.InsertItem(row, format(u"2026/03/14 14:%02d:58", 40 - row));
        list.SetItemText(row, 1, kPlaces[row % 4]);
        list.SetItemText(row, 2, u"Motion detected");
    }
    list.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED);

    ListCtrlEx& jobs = *GetCtrl<ListCtrlEx>(u"IDC_JOBS");
    for (const char16_t* title : {u"Job", u"Quality", u"Done"})
        jobs.InsertColumn(INT32_MAX, title, LVCFMT_LEFT, 100);
    jobs.SetCtrlItem(0, 0, Id(u"IDC_JOB_NAME"), kCtrlEdit, nullptr);
    jobs.SetCtrlItem(0, 1, Id(u"IDC_JOB_QUALITY"), kCtrlComboBox, nullptr);
    for (const char16_t* quality : kQualities)
        jobs.GetCtrl<ComboBox>(u"IDC_JOB_QUALITY")->AddItem(quality);

    for (int row = 0; row < 4; ++row) {
        const LVITEMW job{
            .mask = LVIF_TEXT, .iItem = row, .text = kPlaces[row], .lParam = 100 + row};
        jobs.SetItemText(jobs.InsertItem(&job), 1, u"High");
        jobs.SetCtrlItem(row, 2, 0, kCtrlProgress, 0, 200 * row, 150);
        GetCtrl<ListBox>(u"IDC_LIST_BOX")->AddItem(kPlaces[row]);
        const SYSTEMTIME time{2007, 5, 4, 3, 19, 8, 9, 0};
        GetCtrl<LogCtrl>(u"IDC_LOG")->AddLog(&time, kPlaces[row], u"Video loss");
    }
    GetCtrl<ListBox>(u"IDC_LIST_BOX")->SetCurSel(1);
}

void Gallery::fill_tree() {
    LoadImgList(u"IDIL_DISP_ICON_MEDIUM", &tree_images_);
    TreeCtrl& tree = *GetCtrl<TreeCtrl>(u"IDC_TREE");
    tree.SetImageList(&tree_images_);
    TreeCtrl& choices = *GetCtrl<TreeCtrl>(u"IDC_CHOICES");
    for (const char16_t* shop : {u"Main street shop", u"Harbour shop"}) {
        const HTREEITEM site = tree.InsertItem(shop, 1);
        for (const char16_t* place : kPlaces) tree.InsertItem(place, 0, 0, site);
    }
    const HTREEITEM all = choices.InsertItem(u"Setup");
    choices.InsertItem(u"Colours", -1, 0, choices.InsertItem(u"Cameras", -1, 0, all));
    choices.SetCheck(choices.InsertItem(u"Network", -1, 0, all));
}

void Gallery::fill_grid() {
    GridChildCtrl& grid = *GetCtrl<GridChildCtrl>(u"IDC_GRID");
    grid.SetItemIntv(10, 3);
    grid.AddColumn(90, u"Camera", kLabelCell, kGridCenter);
    grid.AddColumn(120, u"Frames a second", kSliderCell);
    grid.AddColumn(40, nullptr, kEditCell, kGridCenter);
    grid.AddColumn(120, u"Quality", kComboCell);
    grid.AddColumn(60, u"Sound", kCheckCell);
    grid.MergeColumn(1, 1);
    for (int row = 0; row < 16; ++row) {
        grid.AddItem();
        grid.SetItemText(row, 0, format(u"Camera %d", row + 1));
        grid.SetItemRange(row, 1, 0, 30);
        grid.SetItemValue(row, 1, 2 * row);
        grid.SetItemText(row, 2, 2 * row);
        for (const char16_t* quality : kQualities)
            grid.cell_at(row, 3).as<ComboBox>()->AddItem(quality);
        grid.SetItemCurSel(row, 3, row % 5);
    }
    grid.EnableItem(2, 0);
}

}  // namespace zn
