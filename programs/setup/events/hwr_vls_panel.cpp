#include "programs/setup/events/hwr_vls_panel.h"

#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/fields.h"
#include "programs/setup/page/list_items.h"

namespace zn {
namespace {

constexpr char16_t kRecorded[] = u"IDC_SET_EVTVLOSS_LINKREC_CAMSEL",
                   kOutputs[] = u"IDC_SET_EVTVLOSS_ALMOUT_CAMSEL", kBeep[] = u"IDC_SET_VLOSS_BEEP";
const PresetBoxes kPreset{u"IDC_EVTVLOSS_LINKPTZCAM_COMBO", u"IDC_EVTVLOSS_LINKPTZPRENUM_COMBO"};

}  // namespace

void HwrVlsPanel::show() {
    const cfgSET_VLOSS_ITEM& loss = losses_->items.get(curCam);
    SetChildWndText(u"IDC_EVTVLOSS_CAM_NAME", cameras_->items.get(curCam).szName.c_str());
    show_cameras(*this, kRecorded, loss.bLinkRec);
    show_contacts(*this, kOutputs, setup_line().GetArmOutCount(), loss.bLinkAlmOut);
    fill_presets(*this, kPreset);
    show_preset(*this, kPreset, loss.uPresetCam, loss.uPresetNum);
    show_number(*this, kBeep, loss.bBeep);
}

void HwrVlsPanel::read() {
    cfgSET_VLOSS_ITEM loss = losses_->items.get(curCam);
    read_cells(*this, kRecorded, loss.bLinkRec);
    read_cells(*this, kOutputs, loss.bLinkAlmOut);
    read_preset(*this, kPreset, loss.uPresetCam, loss.uPresetNum);
    loss.bBeep = static_cast<uint8_t>(read_number(*this, kBeep, loss.bBeep));
    put_item(losses_->items, curCam, loss);
}

}  // namespace zn
