// The transport to a recorder of ours: its control connection.
#pragma once

#include "client/session/line/dial_up.h"
#include "client/session/line/expected_answers.h"
#include "client/session/line/line.h"

namespace zn {

class ZnSockSession final : public ZnSessionImpl, public LineUser {
 public:
    using ZnSessionImpl::ZnSessionImpl;

    uint32_t State() override;
    int Connect(const char16_t* address, int64_t) override;
    int ConnectAsync(const char16_t* address, int64_t timeout_ms) override;
    int IsConnected() override { return line() != nullptr; }
    int SetSocket(int socket) override;
    void Close() override;

    bool SendRequest(uint32_t code, PacketView body) override;
    std::optional<SessionAnswer> Call(uint32_t code, PacketView body,
                                      std::chrono::milliseconds limit) override;

 private:
    size_t header_size() const override { return sizeof(PK_HDR); }
    std::optional<size_t> body_length(PacketView header) const override;
    void on_packet(PacketView header, PacketView body) override;
    void on_idle() override { SendRequest(kPkPing, {}); }
    void on_end(LineEnd) override;

    std::shared_ptr<Line> line();
    void set_line(std::shared_ptr<Line> line);
    std::optional<SockAddr> prepare(const char16_t* address);
    bool use(std::shared_ptr<Line> line, bool has_state);
    bool queue(uint32_t code, PacketView body);

    std::optional<DialUp> dial_up_;
    ExpectedAnswers answers_;
    // Whether ConnectAsync has made the line. State() ignores other lines.
    std::atomic<bool> has_state_ = false;
    std::mutex line_mutex_;  // guards the pointer
    std::shared_ptr<Line> line_;
};

}  // namespace zn
