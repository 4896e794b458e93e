#include "programs/setup/network/checked_port.h"

#include "app/panels/shared/panel_help.h"
#include "programs/setup/page/fields.h"

namespace zn {

void CheckedPort::Show(uint32_t stored, uint32_t typed) {
    stored_ = stored;
    show_number(page_, field_, typed, 5);
}

uint32_t CheckedPort::Read() const {
    return static_cast<uint32_t>(read_number(page_, field_, stored_, 5));
}

void CheckedPort::PutBack() { show_number(page_, field_, stored_, 5); }

bool CheckedPort::IsButton(const CmdEvent& event) const {
    return event.code == BN_CLICKED && event.id == Id(button_);
}

void CheckedPort::Check(uint32_t other) {
    const uint32_t port = Read();
    if (port == other || port == 0 || port > UINT16_MAX) return refuse();
    if (port == stored_) return tell(u"IDS_PORT_OK");
    asked_ = port;
    ZnSession* const session = current_session();
    if (!session || !session->IsPortUsed(port)) warn(u"IDS_CONN_FAILED");
}

void CheckedPort::OnAnswer(const PKB_PORT_USED_RSP& answer) {
    if (!asked_ || answer.port != asked_) return;
    asked_ = 0;
    if (answer.used) return refuse();
    free_ = answer.port;
    tell(u"IDS_PORT_OK");
}

void CheckedPort::refuse() {
    PutBack();
    tell(u"IDS_PORT_WRONG");
}

}  // namespace zn
