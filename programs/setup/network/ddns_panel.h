// The page for dynamic DNS: the account at a service that gives the recorder a fixed name, and how
// often that service is told the address. This page is also the model for writing new pages.
#pragma once

#include "config/records/network.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class NetDdnsPanel : public SetupPanel {
 public:
    NetDdnsPanel() : SetupPanel(PMS_SET_DDNS) {}

 private:
    void prepare() override;
    void show() override;
    void read() override;
    bool check() override;

    Edited<cfgSET_DDNS> ddns_{*this};
};

}  // namespace zn
