#include "programs/playback/display/views.h"

#include <bit>
#include <vector>

#include "app/panels/bars/deint_panel.h"
#include "app/panels/bars/div_panel.h"
#include "app/panels/consoles/usual_division.h"
#include "app/panels/playback/adj_panel.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/tmln_panel.h"
#include "client/media/display/display.h"
#include "client/media/processes/playback_process.h"
#include "programs/playback/display/zoom_ctrl.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/frame/keypad.h"
#include "programs/playback/frame/recorders.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/playing/days.h"
#include "programs/playback/playing/player.h"
#include "services/identity/app_id.h"
#include "services/identity/server_info.h"

namespace zn {
namespace {

constexpr int kLargestDivision = 16;

uint64_t first_cameras(int count) { return (uint64_t{1} << count) - 1; }
int lowest(uint64_t cameras) { return cameras ? std::countr_zero(cameras) : 0; }

int camera_count() { return GetTmlnPanel() ? GetTmlnPanel()->GetCamCount() : 0; }
uint64_t selection() { return GetTmlnPanel() ? GetTmlnPanel()->GetCamSel() : 0; }
uint64_t visible() { return current_ctx() ? visible_cameras(*current_ctx()) : 0; }

void select(uint64_t cameras) {
    if (TmlnPanel* const timeline = GetTmlnPanel()) timeline->SetCamSel(cameras);
}

bool shows_sequence() { return GetAppSts()->IsQryMode() && GetAppSts()->IsQrySeqMode(); }

// The camera of each view. In a sequence, all views have the same one.
std::vector<int> selected_cameras(int division) {
    if (shows_sequence()) return std::vector<int>(division, lowest(selection()));
    std::vector<int> cameras;
    for (uint64_t rest = selection(); rest; rest &= rest - 1) cameras.push_back(lowest(rest));
    return cameras;
}

uint64_t first_group(int size) { return next_camera_group(0, size, camera_count()); }

// Skips groups of cameras that have recorded nothing on this day. If no camera is selected, returns
// the first group, even when it has recorded nothing.
uint64_t next_recorded_group(uint64_t selected, int size) {
    if (!selected) return first_group(size);
    utime time = 0;
    for (int left = camera_count(); left > 0; left -= size) {
        selected = next_camera_group(selected, size, camera_count());
        if (GetTmlnPanel() && GetTmlnPanel()->GetFirstTime(selected, time)) return selected;
    }
    return first_group(size);
}

MdProcPlb* process() {
    return GetAppSts()->IsMdCon() && current_ctx() ? current_ctx()->GetPlbMdProc() : nullptr;
}

ZoomCtrl* picture_ctrl() {
    return GetWorkspacePanel() ? GetWorkspacePanel()->GetCurDispCtrl() : nullptr;
}

}  // namespace

uint64_t next_camera_group(uint64_t selected, int size, int camera_count) {
    const auto group = [&](int first) {
        return first_cameras(size) << first & first_cameras(camera_count);
    };
    for (int first = 0; first + size < camera_count; first += size) {
        if (group(first) == selected) return group(first + size);
    }
    return group(0);
}

MdDisp& Views::display() const { return *frame_.GetMdDisp(); }

// ---- Divisions

void Views::take_server_info() {
    if (knows_default_) return;
    if (tagServerInfo info{}; GetServerInfo(&info)) {
        knows_default_ = true;
        if (ChToDiv(info.cameras) > 0)
            default_division_ = std::min(ChToDiv(info.cameras), kLargestDivision);
        SendBroadCmd(kCmdServerInfo, as_param(&info));
    }
    display().SetDefDiv(default_division_);
    if (!PlbFrame::IsQryMode()) SetDiv(default_division_);
}

void Views::SetDiv(int division) {
    display().SetCurPageDiv(division);
    on_division(display().GetCurPageDiv());
    frame_.keypad().report_division(division);
}

int Views::close_up() const { return has_one_view() ? 0 : display().GetFullViewPos(); }
bool Views::has_one_view() const { return PlbFrame::IsQryMode() || display().GetCurPageDiv() == 1; }

void Views::on_division(int division) {
    GetAppSts()->SetCurDiv(division);
    GetAppSts()->SetFullView(close_up() >= 0);
    if (process()) process()->SetImgAdjQry(has_one_view());
    if (DivPanel* const buttons = GetDivPanel()) buttons->SetCurDiv(division);
}

void Views::choose_division(int division) {
    if (division > kLargestDivision || !MdDisp::IsSupportedDiv(division)) return;
    if (!PlbFrame::IsQryMode()) {
        turn_page(division);
    } else if (GetAppSts()->IsQrySeqMode() && division != display().GetCurPageDiv()) {
        SetDiv(saved_division_ = division);
        ReassignSelCams();
    }
    frame_.keypad().report_selected_camera();
}

// Deselects the cameras first: otherwise, choosing the present division again would turn to the
// next ones.
void Views::begin_anew() {
    leave_full_view();
    select(0);
    choose_division(default_division_);
}

// Changes the views only while the user is away at another console (see Days::forget). Otherwise he
// keeps what he is looking at.
void Views::follow_cameras() {
    const int usual = usual_division(*current_ctx(), std::min(camera_count(), kLargestDivision));
    if (std::exchange(default_division_, usual) != usual && frame_.days().was_forgotten())
        begin_anew();
}

// During playback only the views change; the chosen cameras stay.
void Views::turn_page(int division) {
    const bool is_present = division == display().GetCurPageDiv();
    // A click on the division behind a full view brings its views back as they were.
    if (is_present && division > 1 && display().IsFullView()) return leave_full_view();
    const bool was_close_up = close_up() >= 0;
    leave_full_view();
    if (!may_move()) {
        if (is_present) {
            display().NextSubPage();
        } else {
            SetDiv(division);
        }
        if (was_close_up || close_up() >= 0) frame_.player().follow_views();
        return;
    }
    SetDiv(division);
    // The chosen cameras stay if they fill the new division.
    if (!is_present && std::popcount(selection()) == division)
        return frame_.player().follow_views();
    const uint64_t group = next_recorded_group(selection(), division);
    if (group != selection()) {
        select(group);
        ReassignSelCams();
    }
    frame_.player().follow_views();
}

// ---- Cameras

void Views::ReassignSelCams() {
    GetAppSts()->SetCurCamBit(selection());
    display().RemAllCam();
    if (!process()) return;
    const AppCtx& context = *current_ctx();
    std::vector<MdDisp::AssignInfo> records;
    for (const int camera : selected_cameras(display().GetCurPageDiv())) {
        records.push_back({.page = display().GetCurPage(),
                           .camera = {static_cast<int32_t>(process()->GetProcId()), camera},
                           .index = static_cast<int32_t>(records.size()),
                           .live = 0,
                           .name = context.GetCamName(camera),
                           .state = context.GetCamState(camera, 0)});
    }
    display().SetCurSubPage(0);
    display().AssignCam(records.data(), records.size());
}

void Views::show_recorder() {
    const int usual = usual_division(*current_ctx(), std::min(camera_count(), kLargestDivision));
    const bool changes = std::exchange(default_division_, usual) != usual;
    if (!PlbFrame::IsQryMode()) {
        // Shows a backup in the usual number of views. With fewer, only the first cameras would be
        // selected, and a backup that lacks those would seem empty.
        if (changes || current_ctx()->IsBackupFolder()) SetDiv(usual);
        // Selects only as many cameras as there are views. If more were selected, a click on the
        // row of a camera that is shown would deselect it, and the next selected one would take its
        // view, even one without recordings.
        select(first_group(display().GetCurPageDiv()));
    }
    GetAppSts()->SetCurCamId(-1);
    if (PlbFrame::IsQryMode()) select_for_search(lowest(visible()));
    ReassignSelCams();
    frame_.UpdateDispRect();
}

void Views::show_selection() {
    leave_full_view();
    ReassignSelCams();
    frame_.player().follow_views();
}

void Views::choose_camera(int camera) {
    if (!PlbFrame::IsQryMode()) return show_selection();
    if (camera < 0 || camera >= camera_count() || !may_move()) return;
    frame_.player().StopPlb();
    select_for_search(camera);
    renew_search();
}

void Views::show_camera(int camera) {
    if (!may_move() || !process()) return;
    if (PlbFrame::IsQryMode()) {
        if (camera != GetAppSts()->GetCurCamId()) choose_camera(camera);
        return;
    }
    const int position =
        display().GetPos({static_cast<int32_t>(process()->GetProcId()), camera}, 0);
    if (position >= 0 && (!display().IsFullView() || position == display().GetFullViewPos()))
        return;
    select(uint64_t{1} << camera);
    show_selection();
}

void Views::keep_a_selection() {
    if (selection() != 0) return;
    if (PlbFrame::IsQryMode()) return choose_camera(0);
    select(first_group(display().GetCurPageDiv()));
    show_selection();
}

// ---- The full view

bool Views::enter_full_view(int position) {
    if (!display().FullView(position)) return false;
    if (process()) process()->UpdateAdjImg(0);
    frame_.keypad().report_selected_camera();
    return true;
}

void Views::leave_full_view() {
    if (!display().IsFullView()) return;
    if (process()) process()->UpdateAdjImg(1);
    display().RestoreView();
    if (AdjPanel* const image = GetAdjPanel()) image->ResetZoomState();
    frame_.keypad().report_selected_camera();
}

void Views::on_full_view() {
    GetAppSts()->SetFullView(close_up() >= 0);
    update_deint_panel(display());
    frame_.player().follow_views();
}

void Views::on_format(const UCAMID& camera, uint16_t resolution) {
    if (!display().IsCloseUp(camera, has_one_view())) return;
    if (!shows_sequence()) display().RestoreScaleView();  // the zoomed view has the old shape
    update_deint_panel(display(), resolution);
}

void Views::on_mode(int mode) {
    if (ZoomCtrl* const control = picture_ctrl()) control->SetNativeDraw(mode == MdDisp::kModeBlit);
}

// ---- Playing back and searching

void Views::toggle_mode() {
    if (GetAppSts()->IsSearching()) return;
    frame_.player().StopPlb();
    if (PlbFrame::IsQryMode()) return SetQryMode(false);
    begin_anew();
    frame_.player().StopPlb();  // cancels the stills that begin_anew() has asked for
    const int last = GetAppSts()->GetCurCamId();
    const bool is_visible = last >= 0 && visible() >> last & 1;
    select_for_search(is_visible ? last : lowest(visible()));
    SetQryMode(true);
}

void Views::select_for_search(int camera) {
    select(uint64_t{1} << camera);
    GetAppSts()->SetCurCamId(camera);
    frame_.keypad().report_camera(camera);
}

void Views::SetQryMode(bool on) {
    if (on) saved_division_ = display().GetCurPageDiv();
    if (AdjPanel* const image = GetAdjPanel()) image->ResetZoomState();
    GetAppSts()->SetQryMode(on);
    display().RestoreScaleView();
    display().RemAllCam();
    if (PlbWorkspacePanel* const workspace = GetWorkspacePanel()) workspace->ShowQryPage(on);
    on_mode(display().GetDispMode());
    frame_.UpdateDispRect();
    if (on) {
        lay_out_search();
    } else {
        display().SetDispType(MdDisp::kTypeNormal);
        begin_anew();
    }
    frame_.keypad().report_status();
}

void Views::lay_out_search() {
    const bool sequence = GetAppSts()->IsQrySeqMode();
    display().SetDispType(sequence ? MdDisp::kTypeSequence : MdDisp::kTypeNormal);
    SetDiv(sequence ? sequence_division() : 1);
    show_selection();
}

// Drops what a search has found, because it is of another camera or day.
void Views::renew_search() {
    if (SearchPage* const page = GetSearchPage()) page->BeginAnew();
    show_selection();
    SearchPage* const page = GetObjectSearchPage();
    if (!page) return;
    page->ClearObjArea();
    page->IsObjAreaShown() ? page->RefreshObjImage(0) : page->ShowObjArea(1, 1, 1);
}

void Views::follow_timeline() {
    if (PlbFrame::IsQryMode()) return renew_search();
    if (SearchPage* const page = GetSearchPage()) page->BeginAnew();
}

}  // namespace zn
