// Asks for the port on which the agent listens from its next start on.
#pragma once

#include <cstdint>

#include "app/common/shared/panel_basics.h"

namespace zn {

class PortPanel : public OkCancelPanel {
 public:
    PortPanel() : OkCancelPanel(u"IDP_UPG_PORT") {}

    uint16_t port() const { return port_; }  // after IDOK

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    void OnOK() override;

 private:
    bool take_port();

    uint16_t port_;
};

}  // namespace zn
