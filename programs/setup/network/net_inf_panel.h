// The page for how the recorder is reached: the PC's address, its ports, and how many consoles on
// other PCs it serves.
#pragma once

#include "config/records/network.h"
#include "programs/setup/network/checked_port.h"

namespace zn {

class NetInfPanel : public SetupPanel {
 public:
    NetInfPanel() : SetupPanel(PMS_SET_NETWORK) {}
    void OnAnswer(const Response& answer) override;
    int OnCommand(CmdEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;
    bool check() override;
    Restart restart() const override;
    void on_saved(const PageRecord& record) override;

    void OnSlid(NMHDR*, Param*);
    void OnMostTyped();
    void enable_addresses();
    bool put_back_unchecked(CheckedPort& field, uint32_t cfgSET_NETINFO::* port);

    Edited<cfgSET_NETINFO> network_{*this};
    CheckedPort consoles_{*this, u"IDC_NETCON_PORT_EDIT", u"IDC_NETCON_PORT_BTN"};
    CheckedPort updates_{*this, u"IDC_UPAGENT_PORT_EDIT", u"IDC_UPAGENT_PORT_BTN"};
    // Whether the owner's options allowed to set the PC's address when the page was opened.
    bool may_set_address_ = false;
};

}  // namespace zn
