// The transport that connects through an outside module. It can tell whether the connection
// stands, but all requests to the recorder fail.
#pragma once

#include <atomic>

#include "client/session/module/outside_module.h"
#include "client/session/transport.h"

namespace zn {

class ModuleSession final : public ZnSessionImpl, IModuleEvents {
 public:
    explicit ModuleSession(ZnSession& owner);
    ~ModuleSession() override;

    void set_module(IModuleBase* module) { module_ = module; }
    void set_user(std::u16string user) { user_ = std::move(user); }
    void set_password(std::u16string password) { password_ = std::move(password); }

    uint32_t State() override { return state_; }
    int Connect(const char16_t* address, int64_t) override { return connect(address, false); }
    int ConnectAsync(const char16_t* address, int64_t) override { return connect(address, true); }
    int IsConnectedAsync() override { return 0; }
    void Close() override;
    // The module logs in by itself.
    int IsLogining() override { return 0; }
    int IsLogined() override { return 1; }

 private:
    int OnConnectResult(int result) override;
    int OnConnectionEvent(int code) override;
    int OnNotify(intptr_t, intptr_t) override { return 0; }
    int OnNotifyMore(intptr_t, intptr_t) override { return 0; }

    bool connect(const char16_t* address, bool with_events);

    IModuleBase* module_ = nullptr;
    IModuleConnection* connection_ = nullptr;
    std::u16string user_, password_;
    std::atomic<uint32_t> state_ = kNotConnected;
};

}  // namespace zn
