#include "programs/setup/events/evt_emgc_panel.h"

#include "programs/setup/page/cameras/cameras.h"

namespace zn {
namespace {

constexpr std::pair<const char16_t*, uint64_t cfgSET_EMGC::*> kCameras[] = {
    {u"IDC_SET_EVTEMGC_MOTION_CAMSEL", &cfgSET_EMGC::bMotion},
    {u"IDC_SET_EVTEMGC_OBJWCH_CAMSEL", &cfgSET_EMGC::bObjWch},
    {u"IDC_SET_EVTEMGC_VLOSS_CAMSEL", &cfgSET_EMGC::bVLoss}};
constexpr char16_t kInputs[] = u"IDC_SET_EVTEMGC_ALMIN_CAMSEL";

}  // namespace

void EvtEmgcPanel::show() {
    for (const auto& [cells, mask] : kCameras) show_cameras(*this, cells, (*emergencies_).*mask);
    show_contacts(*this, kInputs, setup_line().GetArmInCount(), emergencies_->bAlmIn);
}

void EvtEmgcPanel::read() {
    for (const auto& [cells, mask] : kCameras) read_cells(*this, cells, (*emergencies_).*mask);
    read_cells(*this, kInputs, emergencies_->bAlmIn);
}

}  // namespace zn
