#include "programs/watch/panels/bottom_bar.h"

#include "app/panels/bars/div_panel.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/signs/label.h"
#include "gui/engine/layout/rsz_rule.h"
#include "programs/watch/frame/frame.h"

namespace zn {
namespace {

constexpr int kSmallRecorder = 8;  // cameras, or alarm inputs

// Null while nobody is logged in.
const AppCtx* watched_recorder() { return GetAppSts()->IsLogined() ? current_ctx() : nullptr; }

}  // namespace

// ---- The whole bar

const CmdMap* WchFuncPanel::GetCmdMap() const {
    static const CmdMap map{Panel::GetCmdMap(),
                            {on_cmd(kCmdServerInfo, &WchFuncPanel::OnServerInfo)}};
    return &map;
}

// The cameras get the room of the divisions that a small recorder does not have.
void WchFuncPanel::OnServerInfo(Param info, Param) {
    constexpr int kMargin = 5, kGap = 4;
    RcRule divisions, cameras, last;
    if (record_of<tagServerInfo>(info).cameras != kSmallRecorder || !GetDivPanel() ||
        !GetRszRule(u"IDP_DIV", divisions) || !GetRszRule(u"IDP_CAMSNS", cameras) ||
        !GetDivPanel()->GetRszRule(u"IDC_DIV_09", last))
        return;
    divisions.right.SetValue(RcRuleToRect(last, {}).right + kMargin);
    cameras.left.SetValue(divisions.right.value() + kGap);
    SetRszRule(u"IDP_DIV", divisions);
    SetRszRule(u"IDP_CAMSNS", cameras);
    GetRszRule()->RecalcLayout(0);
}

// ---- The cameras' label

void WchCamLblPanel::SetAllCamsShown(int in_order) {
    auto* const label = GetCtrl<Label>(u"IDC_CAM_LBL");
    if (!label || bool(in_order) == in_order_) return;
    if (in_order_) label->GetTextColor(own_colour_);
    in_order_ = in_order;
    label->SetTextColor(in_order ? own_colour_ : look::kOutOfOrder);
}

int WchCamLblPanel::OnNotify(NotifyEvent* event) {
    if (event->header->code != kLabelDblClicked || !GetWchFrame()) return 0;
    return GetWchFrame()->layouts.put_in_order(), 1;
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

void WchCamPanel::onIdleUpdUI() {
    const AppCtx* const recorder = watched_recorder();
    for (int camera = 0; camera < std::ssize(ids_); ++camera) {
        enable_ctrl(*this, ids_[camera],
                    recorder && camera < recorder->GetCamCount() &&
                        !(recorder->GetCamState(camera) & (kCameraVideoLoss | kCameraOff)));
    }
}

int WchCamPanel::OnCommand(CmdEvent* event) {
    const int camera = index_of(event->id);
    if (event->code != BN_CLICKED || camera < 0) return 0;
    return SendCmd(kCmdFullView, 0, as_param(&camera)), 1;
}

int WchCamPanel::OnNotify(NotifyEvent* event) {
    const int camera = index_of(event->id);
    const AppCtx* const recorder = watched_recorder();
    if (event->header->code != kButtonDragged || camera < 0 || !recorder ||
        !GetAppSts()->IsCurCsl() || GetAppSts()->IsCycling())
        return 0;
    start_drag(SvrItem{recorder->GetIpv4(), recorder->GetPort(), camera});
    event->result = 1;
    return 1;
}

void WchSnsPanel::onIdleUpdUI() {
    const AppCtx* const recorder = watched_recorder();
    for (int input = 0; input < std::ssize(ids_); ++input)
        enable_ctrl(*this, ids_[input], recorder && recorder->GetArmInState(input) == 1);
}

}  // namespace zn
