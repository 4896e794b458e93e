// The transport to a stand-alone recorder. It can send the login and four requests. Call, which
// waits for the answer to a request, always fails.
#pragma once

#include "client/session/transport.h"

namespace zn {

class MqSvrConn;

class MqSession final : public ZnSessionImpl {
 public:
    using ZnSessionImpl::ZnSessionImpl;

    uint32_t State() override;
    // Returns 1 even when the connection fails at once; State tells that.
    int ConnectAsync(const char16_t* address, int64_t timeout_ms) override;
    void Close() override;
    bool SendLogin(std::u16string_view id, std::u16string_view password, bool) override;
    bool SendRequest(uint32_t code, PacketView body) override;

 private:
    std::shared_ptr<MqSvrConn> connection();
    void set_connection(std::shared_ptr<MqSvrConn> connection);

    std::mutex mutex_;  // guards the pointer
    std::shared_ptr<MqSvrConn> connection_;
};

}  // namespace zn
