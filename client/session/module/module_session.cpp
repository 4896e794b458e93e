#include "client/session/module/module_session.h"

#include "net/sockets/address.h"

namespace zn {
namespace {

template <size_t size>
bool put(char16_t (&field)[size], const std::u16string& text) {
    return text.copy(field, size - 1) == text.size();
}

}  // namespace

ModuleSession::ModuleSession(ZnSession& owner) : ZnSessionImpl(owner) {
    facts()->rights.SetBit(PMS_WATCH_LOGIN, 1);
}

ModuleSession::~ModuleSession() {
    if (connection_) connection_->Release();
}

bool ModuleSession::connect(const char16_t* address, bool with_events) {
    SockAddr found;
    if (!sock_addrbyname(found, address)) return false;
    set_peer(address, get_sock_addr_uint(found), sock_getport(found));

    ModuleConnectRecord record{0, {}, sock_getport(found), {}, {}, 30, this};
    sock_addr_to_str(found, record.address);
    if (!module_ || !put(record.user, user_) || !put(record.password, password_)) return false;
    if (!connection_) {
        const ModuleRequest request{ModuleRequest::kConnection, 0};
        IModuleConnection* made = nullptr;
        if (module_->CreateObject(&request, &made) != 0 || !made) return false;
        connection_ = made;
    }
    if (with_events) connection_->SetEventSink(this);
    // Set first: the module may tell its result before Connect returns.
    const uint32_t before = state_.exchange(kConnecting);
    if (connection_->Connect(&record) == 0) return true;
    state_ = before;
    return false;
}

void ModuleSession::Close() {
    if (connection_) connection_->Disconnect();
    state_ = kNotConnected;
}

int ModuleSession::OnConnectResult(int result) {
    if (result == 0) state_ = kConnected;
    return 0;
}

int ModuleSession::OnConnectionEvent(int code) {
    if (code == kDisconnected) state_ = kNotConnected;
    return 0;
}

}  // namespace zn
