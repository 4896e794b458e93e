// The page for the live pictures that consoles on other PCs get.
#pragma once

#include "config/records/network.h"
#include "programs/setup/page/cameras/camera_table.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class NetStreamPanel : public SetupPanel {
 public:
    NetStreamPanel();

    int OnNotify(NotifyEvent* event) override;
    int OnCommand(CmdEvent* event) override;

 private:
    void show() override;
    void read() override;
    void enable(bool on) override;

    Edited<cfgSET_NETSTREAM> streams_{*this};
    CameraTable table_;
    decltype(cfgSET_NETSTREAM::items) shown_;  // what the table was last filled with
};

}  // namespace zn
