#include "app/panels/backup/bak_panel.h"

#include <utility>

#include "app/panels/shared/choices.h"
#include "app/panels/timeline/span_kinds.h"
#include "common/time/utime.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "gui/controls/masked/date_picker.h"
#include "gui/controls/masked/time_picker.h"
#include "gui/engine/dialogs/files/file_entries.h"

namespace zn {
namespace {

constexpr uint32_t kSizeTimer = 0x4001, kSizeDelayMs = 300;
constexpr int kFirstQuality = 80;

// Compressor 2 has no encoder.
constexpr Choice kCompressors[] = {
    {u"IDS_BAK_MPG3", 3}, {u"IDS_BAK_MP42", 1}, {u"IDS_BAK_MSVC", 0}};

constexpr std::pair<const char16_t*, uint32_t> kKinds[] = {
    {u"IDC_BAK_NORMAL", kRecContinuous},  {u"IDC_BAK_MOTION", kRecMotion},
    {u"IDC_BAK_ALARM", kRecAlarm},        {u"IDC_BAK_PREARM", kRecPrealarm},
    {u"IDC_BAK_OBJWCH", kRecObjectWatch}, {u"IDC_BAK_POS", kRecPos | kRecAtm},
    {u"IDC_BAK_INSTANT", kRecInstant},    {u"IDC_BAK_VIDLOSS", kRecVideoLoss}};

// Controls that only some formats have.
bool of_ranges(BakType format) { return !bak_kind(format).is_pictures; }
bool of_pictures(BakType format) { return bak_kind(format).is_pictures; }
bool with_kinds(BakType format) { return bak_kind(format).chooses_kinds; }
bool as_recorded(BakType format) { return bak_kind(format).is_as_recorded; }
bool encoded_anew(BakType format) { return bak_kind(format).is_encoded_anew; }
constexpr std::pair<const char16_t*, bool (*)(BakType)> kOfFormats[] = {
    {u"IDC_BAK_TO_LBL", of_ranges},          {u"IDC_BAK_TO_DATE", of_ranges},
    {u"IDC_BAK_TO_TIME", of_ranges},         {u"IDC_BAK_AUDIO", of_ranges},
    {u"IDC_BAK_SIZE", as_recorded},          {u"IDC_BAK_ALL", with_kinds},
    {u"IDC_BAK_CODEC_LBL", encoded_anew},    {u"IDC_BAK_CODEC", encoded_anew},
    {u"IDC_BAK_QUALITY_LBL", encoded_anew},  {u"IDC_BAK_QUALITY", encoded_anew},
    {u"IDC_BAK_QUALITY_TEXT", encoded_anew}, {u"IDC_BAK_WMARK_OSD", of_pictures},
    {u"IDC_BAK_INFO_OSD", of_pictures}};

std::vector<Choice> formats() {
    std::vector<Choice> formats;
    for (const BakKind& kind : kBakKinds)
        formats.push_back({kind.text_id, static_cast<int32_t>(formats.size())});
    return formats;
}

// A date and a time of day, side by side.
struct Pickers {
    const char16_t *date, *time;

    void show(const Panel& panel, utime value) const {
        if (auto* const picker = panel.GetCtrl<DatePicker>(date)) picker->SetDate(value);
        if (auto* const picker = panel.GetCtrl<TimePicker>(time)) picker->SetTime(value);
    }
    // Keeps the milliseconds of `value` as long as the pickers still show its second.
    void read(const Panel& panel, utime& value) const {
        utime shown = value;
        if (auto* const picker = panel.GetCtrl<DatePicker>(date)) picker->GetDate(shown);
        if (auto* const picker = panel.GetCtrl<TimePicker>(time)) picker->GetTime(shown);
        if (shown / kSecond != value / kSecond) value = shown;
    }
};
constexpr Pickers kFrom{u"IDC_BAK_FROM_DATE", u"IDC_BAK_FROM_TIME"};
constexpr Pickers kTo{u"IDC_BAK_TO_DATE", u"IDC_BAK_TO_TIME"};

uint64_t lowest_of(uint64_t cameras) { return cameras & -cameras; }

AppCtx* context_of(const Bak* job) {
    return job && GetCtxMgr() ? GetCtxMgr()->GetCtx(job->GetCurKey()) : nullptr;
}

}  // namespace

const MessageMap* BakPanel::GetMessageMap() const {
    static const MessageMap map{OkCancelPanel::GetMessageMap(),
                                {on_control(CBN_SELCHANGE, u"IDC_BAK_FORMAT", &BakPanel::OnFormat),
                                 on_control(CBN_SELCHANGE, u"IDC_BAK_SERVER", &BakPanel::OnServer),
                                 on_control(CBN_SELCHANGE, u"IDC_BAK_MEDIA", &BakPanel::OnMedia),
                                 on_control(CBN_SELCHANGE, u"IDC_BAK_DEVICE", &BakPanel::OnDevice),
                                 on_command(u"IDC_BAK_BROWSE", &BakPanel::OnBrowse),
                                 on_message(kMsgSizeAnswered, &BakPanel::OnSizeAnswered)}};
    return &map;
}

int BakPanel::InitBakup(const Bak* job, const char16_t* date_format) {
    if (!context_of(job) || !job->IsDeviceExist(job->GetCurKey())) return 0;
    if (std::exchange(job_, job)) return 1;

    if (date_format) date_format_ = date_format;
    choices_.cameras = job->GetBakupCambit() & ~job->GetCovertCambit();
    job->GetBakupTimeRange(choices_.from, choices_.to);
    choices_.moment = job->GetBakupCurTime() ? job->GetBakupCurTime() : choices_.from;
    const AppCtx* const local = GetCtxMgr()->GetLocalCtx();
    server_ = local && job->IsDeviceExist(local->GetKey()) ? local->GetKey() : job->GetCurKey();
    return 1;
}

void BakPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    for (const Pickers& pickers : {kFrom, kTo}) {
        if (auto* const date = GetCtrl<DatePicker>(pickers.date)) {
            date->SetDateFormat(date_format_.c_str());
            date->SetKillFocusUpdate(1);
        }
    }
    fill_choices(*this, u"IDC_BAK_FORMAT", formats());
    // Otherwise the arrow keys and the wheel would choose one drive after the other in a closed
    // box, and each would replace the folder.
    for (const char16_t* const id : {u"IDC_BAK_SERVER", u"IDC_BAK_MEDIA", u"IDC_BAK_DEVICE"}) {
        if (auto* const box = GetCtrl<ComboBox>(id)) box->ChooseOnlyWhenOpen();
    }
    init_cameras();
    init_options();
    InitMedia();
    show_format();
    forget_size();
}

void BakPanel::init_cameras() {
    auto* const cells = GetCtrl<CamSelCtrl>(u"IDC_BAK_CAM");
    const AppCtx* const context = context_of(job_);
    if (!cells || !context) return;
    cells->SetCamCount(std::min(context->GetCamCount(), AppCtx::kMostChannels));
    for (int camera = 0; camera < cells->GetCamCount(); ++camera)
        cells->SetCamEnable(camera, !(job_->GetCovertCambit() >> camera & 1));
}

void BakPanel::init_options() {
    check_button(*this, u"IDC_BAK_ALL", true);
    for (const auto& [box, kinds] : kKinds) check_button(*this, box, true);
    check_button(*this, u"IDC_BAK_AUDIO", choices_.audio);
    fill_choices(*this, u"IDC_BAK_CODEC", kCompressors);
    if (auto* const slider = GetCtrl<SliderCtrl>(u"IDC_BAK_QUALITY")) slider->SetPos(kFirstQuality);
    read_options();
}

void BakPanel::show_times() {
    kFrom.show(*this, choices_.is_pictures() ? choices_.moment : choices_.from);
    kTo.show(*this, choices_.to);
    SetChildWndText(u"IDC_BAK_FROM_LBL",
                    LoadStringW(choices_.is_pictures() ? u"IDS_BAK_MOMENT" : u"IDS_BAK_FROM"));
}

void BakPanel::show_format() {
    for (const auto& [control, is_of] : kOfFormats)
        show_ctrl(*this, control, is_of(choices_.format));
    for (const auto& [box, kinds] : kKinds) show_ctrl(*this, box, with_kinds(choices_.format));
    if (auto* const cells = GetCtrl<CamSelCtrl>(u"IDC_BAK_CAM"))
        cells->SetCamSelMask(choices_.cameras);
    show_times();
}

void BakPanel::show_size() {
    const std::optional<uint64_t> bytes = choices_.size_of_copy();
    const std::u16string size = bytes ? size_text(*bytes) : u"\u2026";
    SetChildWndText(u"IDC_BAK_SIZE", format(u"%s %s", LoadStringW(u"IDS_BAK_SIZE"), size));
}

// If the format takes only one camera, the one that has just been clicked replaces the other.
void BakPanel::read_cameras() {
    auto* const cells = GetCtrl<CamSelCtrl>(u"IDC_BAK_CAM");
    if (!cells || !job_) return;
    uint64_t cameras = 0;
    cells->GetCamSel(cameras);
    cameras &= ~job_->GetCovertCambit();
    const uint64_t added = cameras & ~choices_.cameras;
    if (choices_.takes_one_camera()) cameras = lowest_of(added ? added : cameras);
    if (std::exchange(choices_.cameras, cameras) != cameras) left_out_ = 0;
    cells->SetCamSelMask(choices_.cameras);
}

void BakPanel::read_times() {
    kFrom.read(*this, choices_.is_pictures() ? choices_.moment : choices_.from);
    kTo.read(*this, choices_.to);
}

void BakPanel::read_options() {
    const bool all = !IsExistWnd(u"IDC_BAK_ALL") || is_checked(*this, u"IDC_BAK_ALL");
    choices_.kinds = all ? BackupChoices::kEveryKind : 0;
    for (const auto& [box, kinds] : kKinds) {
        enable_ctrl(*this, box, !all);
        if (is_checked(*this, box)) choices_.kinds |= kinds;
    }
    choices_.audio = is_checked(*this, u"IDC_BAK_AUDIO");
    choices_.compressor = chosen(*this, u"IDC_BAK_CODEC", kCompressors[0].value);
    const auto* const slider = GetCtrl<SliderCtrl>(u"IDC_BAK_QUALITY");
    choices_.quality = slider ? slider->GetPos() : kFirstQuality;
    SetChildWndText(u"IDC_BAK_QUALITY_TEXT", choices_.quality);
    choices_.shows_watermark = is_checked(*this, u"IDC_BAK_WMARK_OSD");
    choices_.shows_caption = is_checked(*this, u"IDC_BAK_INFO_OSD");
    if (IsExistWnd(u"IDC_BAK_PATH")) GetChildWndText(u"IDC_BAK_PATH", choices_.folder);
}

void BakPanel::read_choices() {
    const auto measured = [this] {
        return std::tuple(choices_.cameras, choices_.from, choices_.to, choices_.copied_kinds());
    };
    const auto before = measured();
    read_cameras();
    read_times();
    read_options();
    if (measured() != before) forget_size();
}

void BakPanel::OnFormat() {
    read_choices();
    choices_.format = BakType(chosen(*this, u"IDC_BAK_FORMAT", kBakNative));
    const uint64_t all = choices_.cameras |= std::exchange(left_out_, 0);
    if (choices_.takes_one_camera()) {
        const uint64_t selected = job_->GetSelCam() < 0 ? 0 : uint64_t{1} << job_->GetSelCam();
        choices_.cameras = all & selected ? selected : lowest_of(all);
        left_out_ = all & ~choices_.cameras;
    }
    show_format();
    forget_size();
}

int BakPanel::OnCommand(CmdEvent* event) {
    if (event->code == BN_CLICKED) read_choices();
    return OkCancelPanel::OnCommand(event);
}

// The date and time pickers, and a slider that is released, send the same code as CamSelCtrl.
int BakPanel::OnNotify(NotifyEvent* event) {
    const int32_t code = event->header->code;
    if (code == CamSelCtrl::kChanged || code == kSliderMoving) read_choices();
    return OkCancelPanel::OnNotify(event);
}

void BakPanel::forget_size() {
    choices_.size.reset();
    show_size();
    size_is_due_ = true;
    StartTimer(kSizeTimer, kSizeDelayMs);
}

int BakPanel::OnTimer(TimerEvent* event) {
    if (event->id != kSizeTimer) return OkCancelPanel::OnTimer(event);
    StopTimer(kSizeTimer);
    const AppCtx* const context = context_of(job_);
    if (!context || choices_.is_pictures() || !choices_.cameras || choices_.from >= choices_.to)
        return 1;
    size_is_due_ = !context->GetSession()->GetBackupSize(choices_.cameras, choices_.from,
                                                         choices_.to, choices_.copied_kinds());
    sizes_awaited_ += !size_is_due_;
    return 1;
}

Param BakPanel::OnSizeAnswered(Param known, Param) {
    if (sizes_awaited_ == 0 || --sizes_awaited_ > 0 || size_is_due_ || !known) return 0;
    choices_.size = job_->GetBakupSize();
    show_size();
    return 0;
}

void BakPanel::OnOK() {
    read_choices();
    if (const char16_t* const reason = choices_.refusal()) {
        MsgBox(LoadStringW(reason), LoadStringW(u"IDS_WARNING"), MB_ICONWARNING);
        return;
    }
    OkCancelPanel::OnOK();
}

}  // namespace zn
