#include "programs/setup/network/port_panel.h"

#include "app/context/consoles/responses.h"
#include "app/panels/shared/panel_help.h"
#include "programs/setup/page/owner.h"

namespace zn {

void NetPortPanel::prepare() { show_owner_note(*this, u"IDC_WEBPORT_OWNER", u"IDS_WEBPORT_OWNER"); }

int NetPortPanel::OnCommand(CmdEvent* event) {
    if (web_.IsButton(*event)) return web_.Check(), 1;
    return SetupPanel::OnCommand(event);
}

void NetPortPanel::OnAnswer(const Response& answer) {
    if (answer.code() != response_to(kPkIsPortUsed)) return;
    if (const auto body = answer.body<PKB_PORT_USED_RSP>()) web_.OnAnswer(*body);
}

bool NetPortPanel::check() {
    if (web_.IsFree()) return true;
    web_.PutBack();
    read();
    MsgBox(LoadStringW(u"IDS_PORT_CHECK"), LoadStringW(u"IDS_SET"));
    return false;
}

}  // namespace zn
