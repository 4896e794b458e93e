// IDP_EJECT_USB: takes a USB drive off this PC, so that it can be pulled out.
#pragma once

#include "app/panels/shared/panel_help.h"

namespace zn {

class EjectUsbPanel : public OkCancelPanel {
 public:
    EjectUsbPanel() : OkCancelPanel(u"IDP_EJECT_USB") {}

    void OnInit(InitEvent* event) override;
    void OnOK() override;  // ejects, and stays open

 private:
    void list_drives();
};

}  // namespace zn
