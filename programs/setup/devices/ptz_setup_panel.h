// Asks for the protocol and the serial line of a camera that pans, tilts and zooms. New protocols
// come as scripts.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "config/records/ptz.h"
#include "services/packets/status_bodies.h"

namespace zn {

// Copies a script to the recorder's folder for PTZ scripts, and adds its model to the list. Returns
// null when that went well, or when the model already has this very script. Otherwise returns the
// id of the text that says why the script was refused, for example because the model has another
// script, or because another model's script has the same file name.
const char16_t* add_ptz_script(const std::u16string& script, cfgSET_PTZ_LIST& models);

class PtzSetupPanel : public OkCancelPanel {
 public:
    // `models` keeps what is added even after Cancel, because the scripts stay, too.
    PtzSetupPanel(const std::u16string& camera, const cfgSET_PTZINFO& info, cfgSET_PTZ_LIST& models,
                  const PKB_GET_COMPORT_RSP& ports);

    const cfgSET_PTZINFO& info() const { return info_; }  // after IDOK

    void OnInit(InitEvent* event) override;
    void OnOK() override;
    int OnCommand(CmdEvent* event) override;

 private:
    void fill_models(const char16_t* chosen);
    void add_models();

    const std::u16string camera_;
    cfgSET_PTZINFO info_;
    cfgSET_PTZ_LIST& models_;
    const PKB_GET_COMPORT_RSP& ports_;
};

}  // namespace zn
