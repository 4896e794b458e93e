#include "programs/playback/search/options/opt_panel.h"

#include <utility>

#include "app/panels/timeline/shown_day.h"
#include "app/panels/timeline/tmln_panel.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/masked/time_picker.h"

namespace zn {
namespace {

constexpr char16_t kIsLimited[] = u"IDC_QRY_CONTINUED", kLimitSlider[] = u"IDC_QRY_NUMBER_SLIDER";
constexpr int kLimitStep = 10, kLastLimitPosition = 4, kFirstLimitPosition = 2;

}  // namespace

void QryOptPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    utime start = 0, end = 0;
    if (GetTmlnPanel()) GetTmlnPanel()->GetTimeRange(start, end);
    if (start < end) {
        SetRangeStart(start);
        SetRangeEnd(end);
    } else {  // chooses the whole day, because most searches refuse an empty range
        if (auto* const picker = GetCtrl<TimePicker>(start_picker_)) picker->SetTime(0, 0, 0);
        if (auto* const picker = GetCtrl<TimePicker>(end_picker_)) picker->SetTime(23, 59, 59);
    }
    check_button(*this, kIsLimited, true);
    init_slider(kLimitSlider, kLastLimitPosition, kFirstLimitPosition);
}

void QryOptPanel::SetRangeStart(utime time) {
    if (auto* const picker = GetCtrl<TimePicker>(start_picker_)) picker->SetTime(time);
}

void QryOptPanel::SetRangeEnd(utime time) {
    if (auto* const picker = GetCtrl<TimePicker>(end_picker_)) picker->SetTime(time);
}

utime QryOptPanel::start_on_day_of(utime time) const {
    if (auto* const picker = GetCtrl<TimePicker>(start_picker_)) picker->GetTime(time);
    return time;
}

void QryOptPanel::ContinueAt(utime reached, std::shared_ptr<const QryOpt> search) {
    const utime start = start_on_day_of(reached);
    const bool was_rest = rest_ && start == rest_->reached;
    SetRangeStart(reached);
    rest_ = {was_rest ? rest_->set_start : start, start_on_day_of(reached), std::move(search)};
}

std::shared_ptr<const QryOpt> QryOptPanel::TakeOptions() {
    const std::shared_ptr<const QryOpt> options = GetOptions();
    if (!options || !rest_ || options->asks_same(*rest_->of)) return options;
    BeginAnew();
    return GetOptions();
}

// If the user has changed the start since ContinueAt() set it, his start stays.
void QryOptPanel::BeginAnew() {
    const std::optional<Rest> rest = std::exchange(rest_, {});
    if (rest && start_on_day_of(rest->reached) == rest->reached) SetRangeStart(rest->set_start);
}

void QryOptPanel::init_slider(ControlId id, int most, int position) {
    if (auto* const slider = GetCtrl<SliderCtrl>(id)) {
        slider->SetRange(0, most);
        slider->SetPos(position);
    }
    show_sliders();
}

int QryOptPanel::slider_position(ControlId id, int otherwise) const {
    const auto* const slider = GetCtrl<SliderCtrl>(id);
    return slider ? slider->GetPos() : otherwise;
}

int QryOptPanel::limit() const {
    return (slider_position(kLimitSlider, kFirstLimitPosition) + 1) * kLimitStep;
}

void QryOptPanel::show_sliders() { SetChildWndText(u"IDC_QRY_NUMBER_TEXT", limit()); }

int QryOptPanel::OnNotify(NotifyEvent* event) {
    if (GetCtrl<SliderCtrl>(event->id)) show_sliders();
    return Panel::OnNotify(event);
}

void QryOptPanel::enable_when_idle(std::initializer_list<const char16_t*> controls, bool also) {
    for (const char16_t* control : controls)
        enable_ctrl(*this, control, also && GetAppSts()->is_idle());
}

void QryOptPanel::onIdleUpdUI() {
    enable_when_idle({start_picker_, end_picker_, kIsLimited}, heeds_range());
    enable_when_idle({kLimitSlider, u"IDC_QRY_NUMBER_TEXT"},
                     heeds_range() && is_checked(*this, kIsLimited));
}

void QryOptPanel::read_common(QryOpt& options) const {
    options.camera = GetAppSts()->GetCurCamId();
    options.start = options.end = shown_day();
    if (auto* const picker = GetCtrl<TimePicker>(start_picker_)) picker->GetTime(options.start);
    if (auto* const picker = GetCtrl<TimePicker>(end_picker_)) picker->GetTime(options.end);
    options.limit = heeds_range() && is_checked(*this, kIsLimited) ? limit() : 0;
}

}  // namespace zn
