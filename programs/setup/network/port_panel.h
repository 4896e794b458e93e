// The page for the port at which browsers find the recorder.
#pragma once

#include "config/records/network.h"
#include "programs/setup/network/checked_port.h"

namespace zn {

class NetPortPanel : public SetupPanel {
 public:
    NetPortPanel() : SetupPanel(PMS_SET_PORT) {}
    void OnAnswer(const Response& answer) override;
    int OnCommand(CmdEvent* event) override;

 private:
    void prepare() override;
    void show() override { web_.Show(ports_.saved().uWebDvrPort, ports_->uWebDvrPort); }
    void read() override { ports_->uWebDvrPort = web_.Read(); }
    bool check() override;

    Edited<cfgSET_PORT> ports_{*this};
    CheckedPort web_{*this, u"IDC_WEBPORT_EDIT", u"IDC_PORTCHECK_BTN"};
};

}  // namespace zn
