#include "programs/playback/search/page/object_area.h"

#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/tmln_panel.h"
#include "client/media/display/display.h"
#include "gui/controls/cameras/mot_set_ctrl.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/search/results/bitmap.h"
#include "programs/playback/search/workers/workers.h"

namespace zn {
namespace {

constexpr char16_t kControl[] = u"IDC_QRY_OBJ_SET";
constexpr int kZone = 0;

// Whether the area needs a picture now. Not while the playback process has other work, or the page
// is not shown.
bool is_wanted() {
    const AppSts& status = *GetAppSts();
    return status.IsQryMode() && !status.IsPlaying() && !status.IsSearching() &&
           GetWorkspacePanel() && GetWorkspacePanel()->GetQryMode() == kSearchObjects;
}

}  // namespace

MotSetCtrl* ObjectArea::control() const { return page_.GetCtrl<MotSetCtrl>(kControl); }

void ObjectArea::show(bool on) {
    if (!control()) return;
    if (on) {
        control()->SetZoneCount(1);
        control()->SetBlockCount(kZone, QryObjOpt::kBlocks, 0, 0);
    }
    show_ctrl(page_, u"IDC_QRY_DISP", !on);
    show_ctrl(page_, kControl, on);
    GetAppSts()->SetQryObjSet(shown_ = on);
}

void ObjectArea::set_all(bool marked) {
    if (control()) marked ? control()->SetAll(kZone) : control()->Reset(kZone);
}

bool ObjectArea::read_blocks(QryObjOpt::Grid& blocks) const {
    if (!control()) return false;
    control()->GetBlock(kZone, QryObjOpt::rows_of(blocks).data(), QryObjOpt::kBlocks,
                        QryObjOpt::kBlocks);
    return true;
}

void ObjectArea::refresh(bool use_shown_picture) {
    if (!is_wanted() || !current_ctx()) return;
    set_background({}, {});  // another camera's picture must not stay if this one has none
    if (current_ctx()->IsCovertCam(GetAppSts()->GetCurCamId())) return;
    VIDDATFMT format{};
    const SharedBytes shown = GetPlbFrame()->GetMdDisp()->GetKeptImg(0, format);
    if (use_shown_picture && shown) return set_background(*shown, format);

    const TmlnPanel* const timeline = GetTmlnPanel();
    if (!timeline) return;
    const uint64_t cameras = timeline->GetCamSel();
    QryGotoItem still{};
    timeline->GetStartTime(cameras, still.time, 1);
    timeline->GetEndTime(cameras, still.to, 1);
    if (still.time == 0 || still.time >= still.to) still.time = timeline->GetCurDate();
    fetch_picture(cameras, still);
}

void ObjectArea::set_background(std::span<const uint8_t> planes, VIDDATFMT format) {
    const Bitmap bitmap(planes, format);
    if (!control()) return;
    bitmap.pixels() ? control()->SetImg(bitmap.pixels(), bitmap.size.cx, bitmap.size.cy)
                    : control()->RemImg();
}

}  // namespace zn
