#include "programs/setup/accounts/rights_boxes.h"

#include "gui/controls/buttons/button.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"

namespace zn {
namespace {

enum State : uint32_t { kOff, kOwn, kOfGroup };

constexpr struct {
    const char16_t* box;
    int16_t right;
} kBoxes[] = {
    {u"IDC_PMS_SVR_STOP", PMS_SVR_STOP},       {u"IDC_PMS_SVR_DBALLOC", PMS_SVR_DBALLOC},
    {u"IDC_PMS_WCH_LOGIN", PMS_WATCH_LOGIN},   {u"IDC_PMS_WCH_PLB", PMS_WATCH_PLB},
    {u"IDC_PMS_WCH_PTZ", PMS_WATCH_PTZ},       {u"IDC_PMS_WCH_COVERT", PMS_WATCH_COVERT},
    {u"IDC_PMS_WCH_IREC", PMS_WATCH_IREC},     {u"IDC_PMS_WCH_BACKUP", PMS_WATCH_BACKUP},
    {u"IDC_PMS_PLB_LOGIN", PMS_PLB_LOGIN},     {u"IDC_PMS_PLB_BACKUP", PMS_PLB_BACKUP},
    {u"IDC_PMS_PLB_COVERT", PMS_PLB_COVERT},   {u"IDC_PMS_SET_LOGIN", PMS_SET_LOGIN},
    {u"IDC_PMS_SET_CAM", PMS_SET_CAM},         {u"IDC_PMS_SET_AUD", PMS_SET_AUD},
    {u"IDC_PMS_SET_ARMIN", PMS_SET_ARMIN},     {u"IDC_PMS_SET_EXTOUT", PMS_SET_EXTOUT},
    {u"IDC_PMS_SET_CAMSCHD", PMS_SET_CAMSCHD}, {u"IDC_PMS_SET_RECSCHD", PMS_SET_RECSCHD},
    {u"IDC_PMS_SET_MOTION", PMS_SET_MOTION},   {u"IDC_PMS_SET_EMGC", PMS_SET_EMGC},
    {u"IDC_PMS_SET_VLOSS", PMS_SET_VLOSS},     {u"IDC_PMS_SET_EMAIL", PMS_SET_EMAIL},
    {u"IDC_PMS_SET_BACKUP", PMS_SET_BACKUP},   {u"IDC_PMS_SET_NETWORK", PMS_SET_NETWORK},
    {u"IDC_PMS_SET_DDNS", PMS_SET_DDNS},       {u"IDC_PMS_SET_STREAM", PMS_SET_STREAM},
    {u"IDC_PMS_SET_EMGMON", PMS_SET_EMGMON},   {u"IDC_PMS_SET_PORT", PMS_SET_PORT},
    {u"IDC_PMS_SET_SYSSET", PMS_SET_SYSSET},   {u"IDC_PMS_SET_DATETIME", PMS_SET_DATETIME},
    {u"IDC_PMS_SET_SYSINFO", PMS_SET_SYSINFO},
};

bool grants(const Bitmask256* group, int right) { return group && group->GetBit(right); }

State state_of(int right, const Bitmask256& own, const Bitmask256* of_group) {
    return own.GetBit(right) ? kOwn : grants(of_group, right) ? kOfGroup : kOff;
}

}  // namespace

void show_rights(const SkinEngine& panel, const Bitmask256& own, const Bitmask256* of_group) {
    for (const auto& [id, right] : kBoxes) {
        auto* const box = panel.GetCtrl<Button>(id);
        if (!box) continue;
        box->SetState(grants(of_group, right) ? kOfGroup + 1 : kOwn + 1);
        box->SetCheck(state_of(right, own, of_group));
    }
    auto* const cells = panel.GetCtrl<CamSelCtrl>(kRightCameras);
    for (int i = 0; cells && i < cells->GetCamCount(); ++i)
        cells->SetCamSel(i, static_cast<int>(state_of(PMS_CAM1 + i, own, of_group)));
}

void read_rights(const SkinEngine& panel, tagBitmask256& own) {
    Bitmask256& rights = Bitmask256::FromStruct(own);
    for (const auto& [id, right] : kBoxes) {
        if (const auto* const box = panel.GetCtrl<Button>(id))
            rights.SetBit(right, box->GetCheck() == kOwn);
    }
    const auto* const cells = panel.GetCtrl<CamSelCtrl>(kRightCameras);
    for (int i = 0; cells && i < cells->GetCamCount(); ++i)
        rights.SetBit(PMS_CAM1 + i, cells->IsCamSel(i) == kOwn);
}

void follow_right_click(const SkinEngine& panel, const CmdEvent& event,
                        const Bitmask256* of_group) {
    if (event.code != BN_CLICKED) return;
    for (const auto& [id, right] : kBoxes) {
        auto* const box = event.id == Id(id) ? panel.GetCtrl<Button>(id) : nullptr;
        if (box && box->GetCheck() == kOff && grants(of_group, right)) box->SetCheck(kOwn);
    }
}

void enable_rights(const SkinEngine& panel, bool on, const Bitmask256* of_group, bool is_admin) {
    for (const auto& [id, right] : kBoxes) {
        auto* const box = panel.GetCtrl<Button>(id);
        if (!box) continue;
        const bool is_login =
            right == PMS_WATCH_LOGIN || right == PMS_PLB_LOGIN || right == PMS_SET_LOGIN;
        box->EnableWindow(on && !(is_admin && is_login && box->GetCheck() == kOwn));
    }
    auto* const cells = panel.GetCtrl<CamSelCtrl>(kRightCameras);
    for (int i = 0; cells && i < cells->GetCamCount(); ++i)
        cells->SetCamEnable(i, on && !grants(of_group, PMS_CAM1 + i));
}

}  // namespace zn
