// IDP_EJECT_USB: takes a USB drive off this PC, so that it can be pulled out.
#pragma once

#include <thread>

#include "app/panels/shared/panel_help.h"
#include "platform/disks/drives.h"

namespace zn {

class EjectUsbPanel : public OkCancelPanel {
 public:
    EjectUsbPanel() : OkCancelPanel(u"IDP_EJECT_USB") {}

    void OnInit(InitEvent* event) override;
    void OnOK() override;  // ejects, and stays open
    void OnCancel() override;
    const MessageMap* GetMessageMap() const override;

 private:
    void list_drives();
    Param OnEjected(Param text, Param);

    platform::DriveTable listed_;  // one for each row
    std::u16string ejected_;       // the name by which the user knows the drive
    std::jthread ejecting_;        // a stick may take a minute to write what it has been given
};

}  // namespace zn
