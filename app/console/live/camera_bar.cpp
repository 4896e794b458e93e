#include "app/console/live/camera_bar.h"

#include "app/console/live/live_frame.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/signs/label.h"
#include "gui/engine/layout/rsz_rule.h"

namespace zn {

const AppCtx* watched_recorder() { return GetAppSts()->IsLogined() ? current_ctx() : nullptr; }

// ---- The cameras' label

void CameraLabelPanel::SetAllCamsShown(int in_order) {
    auto* const label = GetCtrl<Label>(u"IDC_CAM_LBL");
    if (!label || bool(in_order) == in_order_) return;
    if (in_order_) label->GetTextColor(own_colour_);
    in_order_ = in_order;
    label->SetTextColor(in_order ? own_colour_ : look::kOutOfOrder);
}

int CameraLabelPanel::OnNotify(NotifyEvent* event) {
    if (event->header->code != kLabelDblClicked || !GetLiveFrame()) return 0;
    return GetLiveFrame()->order.restore(), 1;
}

// ---- Rows

void NumberedRow::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    ids_.clear();
    for (uint32_t id; IsExistWnd(id = Id(format(pattern_, ids_.size() + 1).c_str()));)
        ids_.push_back(id);
    onIdleUpdUI();
}

int NumberedRow::index_of(uint32_t id) const {
    const auto found = std::ranges::find(ids_, id);
    return found == ids_.end() ? -1 : found - ids_.begin();
}

const CmdMap* NumberedRow::GetCmdMap() const {
    static const CmdMap map{Panel::GetCmdMap(),
                            {on_cmd(kCmdServerInfo, &NumberedRow::OnServerInfo)}};
    return &map;
}

void NumberedRow::OnServerInfo(Param info, Param) {
    if (record_of<tagServerInfo>(info).*count_ != kSmallRecorder) return;
    for (size_t n = kSmallRecorder; n < ids_.size(); ++n) {
        GetRszRule()->RemWnd(ids_[n]);
        show_ctrl(*this, ids_[n], false);
    }
    GetRszRule()->RecalcLayout(0);
}

void CameraRow::onIdleUpdUI() {
    const AppCtx* const recorder = watched_recorder();
    for (int camera = 0; camera < std::ssize(ids_); ++camera) {
        enable_ctrl(*this, ids_[camera],
                    recorder && camera < recorder->GetCamCount() &&
                        !recorder->IsCovertCam(camera) &&
                        !(recorder->GetCamState(camera) & (kCameraVideoLoss | kCameraOff)));
    }
}

int CameraRow::OnCommand(CmdEvent* event) {
    const int camera = index_of(event->id);
    if (event->code != BN_CLICKED || camera < 0) return 0;
    return SendCmd(kCmdFullView, 0, as_param(&camera)), 1;
}

int CameraRow::OnNotify(NotifyEvent* event) {
    const int camera = index_of(event->id);
    const AppCtx* const recorder = watched_recorder();
    if (event->header->code != kButtonDragged || camera < 0 || !recorder ||
        !GetAppSts()->IsCurCsl() || GetAppSts()->IsCycling())
        return 0;
    start_drag(SvrItem{recorder->GetIpv4(), recorder->GetPort(), camera});
    event->result = 1;
    return 1;
}

}  // namespace zn
