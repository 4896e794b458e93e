// Asks for the protocol and the serial line of a camera that pans, tilts and zooms. New protocols
// come as scripts.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "config/records/ptz.h"
#include "services/packets/status_bodies.h"

namespace zn {

// Puts a script into the folder where the recorder looks, and its model into the list. Answers the
// text that tells why it was refused; null when all went well, also for a model that is listed.
const char16_t* add_ptz_script(const std::u16string& script, cfgSET_PTZ_LIST& models);

class PtzSetupPanel : public OkCancelPanel {
 public:
    // The models are the caller's, and keep what is added even after Cancel: the scripts stay too.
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
