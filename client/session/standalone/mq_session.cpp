#include "client/session/standalone/mq_session.h"

#include "client/session/standalone/mq_connection.h"
#include "net/sockets/address.h"

namespace zn {

std::shared_ptr<MqSvrConn> MqSession::connection() {
    const std::lock_guard guard(mutex_);
    return connection_;
}

void MqSession::set_connection(std::shared_ptr<MqSvrConn> connection) {
    const std::lock_guard guard(mutex_);
    connection_.swap(connection);
}

uint32_t MqSession::State() {
    const auto recorder = connection();
    return recorder ? recorder->State() : kNotConnected;
}

int MqSession::ConnectAsync(const char16_t* address, int64_t timeout_ms) {
    Close();
    SockAddr found;
    if (connection() || !sock_addrbyname(found, address)) return 0;
    set_peer(address, get_sock_addr_uint(found), sock_getport(found));
    const auto recorder = std::make_shared<MqSvrConn>(*this, found, timeout_ms);
    if (!SvrAdapterRegistry::GetInstance().AddSvr(key(), recorder)) return 0;
    set_connection(recorder);
    recorder->Start();
    return 1;
}

void MqSession::Close() {
    const auto recorder = connection();
    if (!recorder || !recorder->Close()) return;
    SvrAdapterRegistry::GetInstance().RemoveSvr(recorder.get());
    set_connection(nullptr);
}

bool MqSession::SendLogin(std::u16string_view id, std::u16string_view password, bool) {
    const auto recorder = connection();
    const std::u16string site = facts()->site_code;
    return recorder && recorder->Login(id, password, site);
}

bool MqSession::SendRequest(uint32_t code, PacketView body) {
    const auto recorder = connection();
    if (!recorder) return false;
    if (code == kPkGetSvrInfo) return recorder->GetSvrInfo();
    if (code == kPkGetDbStgInfo) return recorder->GetDbStgInfo();
    const auto range = read_body<PKB_RANGE_REQ>(body);
    if (range && code == kPkGetTmln) return recorder->GetTmln(*range);
    return range && code == kPkGetRecDay && recorder->GetRecDay(*range);
}

}  // namespace zn
