#include "app/console/live/views.h"

#include <utility>

#include "app/console/live/live_frame.h"
#include "app/panels/bars/deint_panel.h"
#include "app/panels/bars/div_panel.h"
#include "media/core/model/md_proc.h"

namespace zn {
namespace {

constexpr uint32_t kCycleMs = 5000;

}  // namespace

MdDisp& LiveViews::display() const { return frame_.screen.display(); }

// ---- Divisions

void LiveViews::show_page(int division, int sub_page) {
    display().SetCurPageDiv(division);
    const bool exists = sub_page > 0 && sub_page < display().GetSubPageCount(0);
    display().SetCurSubPage(exists ? sub_page : 0);
    on_paged();
}

void LiveViews::divide(int division) {
    if (!MdDisp::IsSupportedDiv(division) || division > frame_.screen.default_division()) return;
    end_event_view();
    const bool turns_page = !display().IsFullView() && division == display().GetCurPageDiv();
    frame_.on_back_to_live();
    give_back();
    frame_.on_divided(division);
    const UCAMID selected = frame_.screen.selected_camera();
    turns_page ? display().NextSubPage() : display().SetCurPageDiv(division);
    display().SetSelPos(display().GetPos(selected, 0));  // another camera may be in its old place
    frame_.on_selected(frame_.screen.selected_camera().camera);
}

void LiveViews::on_paged() {
    end_event_view();
    GetAppSts()->SetCurDiv(display().GetCurPageDiv());
    if (DivPanel* const panel = GetDivPanel()) panel->SetCurDiv(display().GetCurPageDiv());
    on_changed();
}

// ---- Cycling

void LiveViews::toggle_cycling() {
    if (!current_ctx() || !GetAppSts()->IsLogined()) return;
    frame_.on_back_to_live();
    end_event_view();
    if (GetAppSts()->IsCycling()) return stop_cycling();
    if (display().GetCurPageDiv() >= current_ctx()->GetCamCount()) return;
    restore();
    frame_.StartTimer(kTimerCycle, kCycleMs);
    GetAppSts()->SetCycling(1);
    frame_.on_mode();
}

void LiveViews::stop_cycling() {
    if (!GetAppSts()->IsCycling()) return;
    frame_.StopTimer(kTimerCycle);
    GetAppSts()->SetCycling(0);
    frame_.on_mode();
}

void LiveViews::cycle() {
    if (GetAppSts()->IsCyclingFullView()) return;
    display().NextSubPage();
    frame_.on_divided(display().GetCurPageDiv());
}

// ---- Full screen

// Leaving full screen needs no login: a user who was logged out meanwhile must get back to the
// bars.
void LiveViews::set_full_screen(bool on) {
    frame_.StopTimer(kTimerLeaveFullScreen);
    if (on == bool(GetAppSts()->IsFullScrn()) || (on && !GetAppSts()->IsLogined())) return;
    GetAppSts()->SetFullScrn(on);
    frame_.close_popups();
    frame_.show_bars(!on);
    frame_.fill_screen();
    frame_.SetFocus();
    frame_.on_mode();
}

// ---- One view alone

void LiveViews::select(int position) {
    display().SetSelPos(position);
    if (position >= 0) frame_.on_selected(frame_.screen.camera_at(position).camera);
}

void LiveViews::enlarge_view(POINT on_screen) {
    stop_cycling();
    end_event_view();
    const int position = display().GetPos(on_screen);
    if (display().IsLiveView(position)) frame_.on_back_to_live();
    select(position);
    display().FullView(position);
}

void LiveViews::enlarge_camera(int camera) {
    const UCAMID wanted = current_ctx() ? camera_of(*current_ctx(), kProcWatch, camera) : UCAMID{};
    if (!recorder_of(wanted)) return;
    stop_cycling();
    end_event_view();
    frame_.on_back_to_live();
    show_alone(wanted);
    select(0);
}

void LiveViews::show_alone(const UCAMID& camera) {
    if (!borrowed_) borrowed_ = {display().PosToIndex(0, 0), frame_.screen.camera_at(0)};
    frame_.screen.assign(borrowed_->index, {camera});
    display().FullView(0);
}

// Puts the view's own camera back. The camera that was shown stays selected if it has a view of its
// own on the screen.
void LiveViews::give_back() {
    if (!borrowed_) return;
    frame_.on_back_to_live();
    const UCAMID shown = frame_.screen.camera_at(0);
    display().RestoreView();
    const Borrowed view = *std::exchange(borrowed_, std::nullopt);
    frame_.screen.assign(view.index, {view.own});
    select(display().GetPos(shown, 0));
    on_changed();
}

void LiveViews::restore() {
    end_event_view();
    give_back();
    if (display().IsFullView()) display().RestoreView();
}

void LiveViews::begin_event_view(const AppCtx& recorder, int camera, uint32_t milliseconds) {
    AppSts& status = *GetAppSts();
    const UCAMID wanted = camera_of(recorder, kProcWatch, camera);
    if (!display().IsCreated() || status.IsFullViewTimer() || status.IsInstPlb() ||
        !status.IsLogined() || !recorder_of(wanted))
        return;
    show_alone(wanted);
    select(0);  // what the user presses now is meant for the camera that he sees
    frame_.StartTimer(kTimerEventView, milliseconds);
    status.SetFullViewTimer(1);
    status.SetCyclingFullView(status.IsCycling());
}

void LiveViews::end_event_view() {
    AppSts& status = *GetAppSts();
    if (!status.IsFullViewTimer()) return;
    frame_.StopTimer(kTimerEventView);
    status.SetFullViewTimer(0);
    status.SetCyclingFullView(0);
    give_back();
    if (status.IsCycling()) frame_.StartTimer(kTimerCycle, kCycleMs);
}

void LiveViews::come_to_rest() {
    stop_cycling();
    frame_.on_back_to_live();
    restore();
    display().SetUnselPos();
}

// ---- The display's events

void LiveViews::on_changed() {
    on_selection();
    if (!borrowed_) frame_.order.show();
    update_deint_panel(display());
    frame_.on_views_changed();
}

void LiveViews::on_selection() {
    const int camera = frame_.screen.selected_camera().camera;
    GetAppSts()->SetCurCamId(camera);
    GetAppSts()->SetCurCamBit(camera >= 0 ? uint64_t{1} << camera : 0);
    frame_.ptz.follow_selection();
}

void LiveViews::on_full_view() {
    GetAppSts()->SetFullView(display().IsFullView());
    update_deint_panel(display());
    frame_.on_full_view();
}

}  // namespace zn
