#include "programs/playback/search/results/thumb_rst_panel.h"

#include "app/panels/timeline/tmln_panel.h"
#include "client/media/display/display.h"
#include "common/time/utime.h"
#include "gui/controls/cameras/thumb_ctrl.h"
#include "gui/controls/fields/slider_ctrl.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/search/page/main_panel.h"
#include "programs/playback/search/results/bitmap.h"

namespace zn {
namespace {

constexpr char16_t kGrid[] = u"IDC_QRY_THUMB", kSize[] = u"IDC_QRY_THUMB_SIZE";
constexpr char16_t kScaleUp[] = u"IDC_QRY_THUMB_SCALEUP", kScaleDown[] = u"IDC_QRY_THUMB_SCALEDN";
constexpr int kLargestSize = 9, kFirstSize = 2;
// Pictures beyond this are not kept, but fetched again when they are clicked: a day can have
// thousands.
constexpr size_t kMostKeptBytes = 64 << 20;

}  // namespace

const MessageMap* QryThumbRstPanel::GetMessageMap() const {
    static const MessageMap map{
        QryRstPanel::GetMessageMap(),
        {on_notify(ThumbCtrl::kSelected, kGrid, &QryThumbRstPanel::OnSelected),
         on_notify(kSliderReleased, kSize, &QryThumbRstPanel::OnSizeChosen),
         on_command(kScaleUp, &QryThumbRstPanel::OnScaleUp),
         on_command(kScaleDown, &QryThumbRstPanel::OnScaleDown)}};
    return &map;
}

ThumbCtrl* QryThumbRstPanel::grid() const { return GetCtrl<ThumbCtrl>(kGrid); }

void QryThumbRstPanel::OnInit(InitEvent* event) {
    QryRstPanel::OnInit(event);
    if (grid()) grid()->_SetItemNull(LoadResImg(u"IDB_DISP_NONE"));
    if (auto* const slider = GetCtrl<SliderCtrl>(kSize)) {
        slider->SetRange(0, kLargestSize);
        slider->SetPos(kFirstSize);
    }
    SetItemSizeIndex(kFirstSize);
    if (RcRule rule; GetRszRule(kGrid, rule)) top_below_controls_ = rule.top;
}

void QryThumbRstPanel::Clear() {
    if (grid()) grid()->RemAllItems();
    pictures_.clear();
    found_bytes_ = 0;
}

void QryThumbRstPanel::AddResult(const QryRstItem& item) {
    if (!grid()) return;
    DecodedPicture& kept = pictures_.emplace_back(item.picture ? *item.picture : DecodedPicture{});
    kept.time = item.time;
    const Bitmap bitmap(kept.data, kept.format);
    found_bytes_ += kept.data.size();
    if (found_bytes_ > kMostKeptBytes) kept.data = std::vector<uint8_t>();
    grid()->AddItem(bitmap.pixels(), bitmap.size.cx, bitmap.size.cy, item.time, 0);
}

void QryThumbRstPanel::OnSelected(NMHDR* notice, Param*) {
    const size_t index = reinterpret_cast<const NMCTRL*>(notice)->index;
    if (index >= pictures_.size() || !current_ctx()) return;
    if (!GetAppSts()->is_idle()) return grid()->SetCurSel(-1);

    if (GetQryMainPanel()) GetQryMainPanel()->ShowObjArea(0, 0, 0);
    const DecodedPicture& picture = pictures_[index];
    if (picture.data.empty() && picture.process != 0)
        return show_recording(picture.time, picture.time + kSecond);
    const UCAMID camera{static_cast<int32_t>(current_ctx()->GetProcId(kProcPlayback)),
                        GetAppSts()->GetCurCamId()};
    MdDisp::Frame frame{.format = picture.format, .time = picture.time};
    if (!picture.data.empty()) frame.kept = share_bytes(picture.data);
    GetPlbFrame()->GetMdDisp()->onDispFrame(camera, frame);
    if (GetTmlnPanel()) GetTmlnPanel()->SetCurTime(picture.time);
}

void QryThumbRstPanel::OnSizeChosen(NMHDR* notice, Param*) {
    SetItemSizeIndex(reinterpret_cast<const NMCTRL*>(notice)->index);
}

void QryThumbRstPanel::SetItemSizeIndex(int position) {
    const SIZE size = thumbnail_size(position);
    SetChildWndText(u"IDC_QRY_THUMB_SIZE_TEXT", size.cx);
    if (grid()) grid()->SetItemSize(size.cx, size.cy);
}

void QryThumbRstPanel::ShowScaleCtrls(int on) {
    for (const char16_t* control :
         {kScaleUp, kScaleDown, u"IDC_QRY_THUMB_SIZE_LBL", kSize, u"IDC_QRY_THUMB_SIZE_TEXT"}) {
        show_ctrl(*this, control, on);
    }
    RcRule rule;
    if (!GetRszRule(kGrid, rule)) return;
    rule.top.SetValue(on ? top_below_controls_.value() : 0);
    SetRszRule(kGrid, rule);
    RecalcLayout(1, 1);
}

std::shared_ptr<const QryThumbOpt> QryThumbRstPanel::scalable_options() const {
    const QryWorker* const worker = GetQryMainPanel() ? GetQryMainPanel()->GetWorker() : nullptr;
    if (!worker || pictures_.empty() || !GetAppSts()->is_idle()) return nullptr;
    return std::dynamic_pointer_cast<const QryThumbOpt>(worker->options());
}

void QryThumbRstPanel::onIdleUpdUI() {
    const auto options = scalable_options();
    enable_ctrl(*this, kScaleUp, options && options->finer_minutes());
    enable_ctrl(*this, kScaleDown, options && options->coarser);
}

void QryThumbRstPanel::OnScaleUp() {
    const auto options = scalable_options();
    if (!options) return;
    const utime time = pictures_[std::max(grid()->GetCurSel(), 0)].time;
    GetQryMainPanel()->StartSearch(QryThumbOpt::scaled_up(options, time));
}

void QryThumbRstPanel::OnScaleDown() {
    if (const auto options = scalable_options()) GetQryMainPanel()->StartSearch(options->coarser);
}

}  // namespace zn
