// Asks for the address of a network camera, and for its login.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "config/records/cameras.h"

namespace zn {

// The address of the web page with a camera's own settings, made from the address of its stream.
// Empty for an address that names no valid host.
std::u16string camera_web_page(std::u16string_view address);

class IpCamSetPanel : public OkCancelPanel {
 public:
    IpCamSetPanel(const std::u16string& camera, const cfgSET_IPCAM_INFO& info);

    const cfgSET_IPCAM_INFO& info() const { return info_; }  // after IDOK

    void OnInit(InitEvent* event) override;
    void OnOK() override;
    int OnCommand(CmdEvent* event) override;

 private:
    cfgSET_IPCAM_INFO read() const;
    void follow_address();

    const std::u16string camera_;
    cfgSET_IPCAM_INFO info_;
};

}  // namespace zn
