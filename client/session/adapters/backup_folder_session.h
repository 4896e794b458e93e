// The transport to a native backup. Answers are made on the caller's thread and delivered from a
// thread of the session, so that a console cannot tell them from a recorder's.
#pragma once

#include <condition_variable>
#include <deque>
#include <thread>

#include "client/session/transport.h"

namespace zn {

class ZnbSvrAdapter;

class BackupFolderSession final : public ZnSessionImpl {
 public:
    using ZnSessionImpl::ZnSessionImpl;

    uint32_t State() override { return adapter() ? kConnected : kNotConnected; }
    int Connect(const char16_t* address, int64_t) override;
    int ConnectAsync(const char16_t* address, int64_t) override { return Connect(address, 0); }
    void Close() override;
    int GetLayoutCount() override;

    bool SendRequest(uint32_t code, PacketView body) override;
    std::optional<SessionAnswer> Call(uint32_t code, PacketView body,
                                      std::chrono::milliseconds) override;

 private:
    std::shared_ptr<ZnbSvrAdapter> adapter();
    void deliver_answers();

    std::thread deliverer_;
    std::mutex mutex_;  // guards the rest
    std::condition_variable changed_;
    std::shared_ptr<ZnbSvrAdapter> adapter_;  // null while not connected
    std::deque<std::pair<uint32_t, PacketBytes>> answers_;
};

}  // namespace zn
