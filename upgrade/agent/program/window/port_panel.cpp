#include "upgrade/agent/program/window/port_panel.h"

#include "net/sockets/address.h"
#include "upgrade/packets/packets.h"

namespace zn {
namespace {

constexpr char16_t kPort[] = u"IDC_UPG_PORT";

}  // namespace

void PortPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    port_ = kUptpPort;
    SetChildWndText(kPort, platform::format(u"%d", port_));
}

// Accepts the usual port even when it is in use, because mostly the agent itself listens there.
bool PortPanel::take_port() {
    const CWnd* const field = GetWndItem(kPort);
    int number = 0;
    std::u16string more;
    if (!field || platform::scan(field->GetWindowText().c_str(), u"%9d%s", &number, &more) != 1)
        return false;
    const bool is_free = number > 0 && number <= 0xFFFF && !sock_is_port_used(number);
    if (number != kUptpPort && !is_free) return false;
    port_ = number;
    return true;
}

int PortPanel::OnCommand(CmdEvent* event) {
    if (event->code != BN_CLICKED || event->id != Id(u"IDC_UPG_CHECK"))
        return OkCancelPanel::OnCommand(event);
    MsgBox(LoadStringW(take_port() ? u"IDS_UPG_PORT_FREE" : u"IDS_UPG_PORT_WRONG"));
    return 1;
}

void PortPanel::OnOK() {
    if (!take_port()) return void(MsgBox(LoadStringW(u"IDS_UPG_PORT_WRONG")));
    OkCancelPanel::OnOK();
}

}  // namespace zn
