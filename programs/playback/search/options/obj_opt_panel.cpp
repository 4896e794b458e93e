#include "programs/playback/search/options/obj_opt_panel.h"

#include "app/panels/playback/commands.h"
#include "programs/playback/search/page/main_panel.h"

namespace zn {
namespace {

constexpr char16_t kSensitivity[] = u"IDC_QRY_OBJ_SENS";
constexpr int kMostSensitive = 99, kFirstSensitivity = 49;

constexpr char16_t kShowArea[] = u"IDC_QRY_OBJ_BLOCK";
constexpr char16_t kSetAll[] = u"IDC_QRY_OBJ_SETALL", kClearAll[] = u"IDC_QRY_OBJ_DELALL";

}  // namespace

void QryObjOptPanel::OnInit(InitEvent* event) {
    QryOptPanel::OnInit(event);
    init_slider(kSensitivity, kMostSensitive, kFirstSensitivity);
}

void QryObjOptPanel::show_sliders() {
    QryOptPanel::show_sliders();
    SetChildWndText(u"IDC_QRY_OBJ_SENS_TEXT", slider_position(kSensitivity, kFirstSensitivity) + 1);
}

void QryObjOptPanel::onIdleUpdUI() {
    QryOptPanel::onIdleUpdUI();
    enable_when_idle({kSensitivity});
}

std::shared_ptr<QryOpt> QryObjOptPanel::GetOptions() {
    const auto options = begin_options<QryObjOpt>();
    options->sensitivity = slider_position(kSensitivity, kFirstSensitivity);
    QryMainPanel* const page = GetQryMainPanel();
    return page && page->object_area().read_blocks(options->blocks) ? options : nullptr;
}

int QryObjToolPanel::OnCommand(CmdEvent* event) {
    QryMainPanel* const page = GetQryMainPanel();
    if (event->code != BN_CLICKED || !page) return Panel::OnCommand(event);
    if (event->id == Id(kSetAll)) page->SetAllObjArea();
    if (event->id == Id(kClearAll)) page->ClearObjArea();
    if (event->id == Id(kShowArea)) {
        page->IsObjAreaShown() ? page->RefreshObjImage(0) : page->ShowObjArea(1, 1, 1);
        SendCmd(kCmdFit);
    }
    return 1;
}

void QryObjToolPanel::onIdleUpdUI() {
    const bool idle = GetAppSts()->is_idle();
    const bool shown = !GetQryMainPanel() || GetQryMainPanel()->IsObjAreaShown();
    enable_ctrl(*this, kShowArea, idle);
    enable_ctrl(*this, kSetAll, idle && shown);
    enable_ctrl(*this, kClearAll, idle && shown);
}

}  // namespace zn
