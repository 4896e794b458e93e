#include "client/session/line/sock_session.h"

#include "net/sockets/address.h"

namespace zn {
namespace {

// Whether the request is sent even when the console closes a moment later, so that nothing is lost
// that a user has saved.
bool must_arrive(uint32_t code) {
    return code == kPkSaveSetup || code == kPkSetAccount || code == kPkChgVidAdj;
}

}  // namespace

std::shared_ptr<Line> ZnSockSession::line() {
    const std::lock_guard guard(line_mutex_);
    return line_;
}

void ZnSockSession::set_line(std::shared_ptr<Line> line) {
    const std::lock_guard guard(line_mutex_);
    line_.swap(line);
}

uint32_t ZnSockSession::State() {
    const auto current = line();
    if (!current || !has_state_) return kNotConnected;
    const Line::Stage stage = current->stage();
    if (stage == Line::Stage::kFailed) Close();
    if (stage == Line::Stage::kConnecting) return kConnecting;
    return stage == Line::Stage::kOpen ? kConnected : kNotConnected;
}

std::optional<SockAddr> ZnSockSession::prepare(const char16_t* address) {
    if (facts()->net_type == kNetDialUp) {
        const std::u16string number = facts()->telephone;
        if (!dial_up_) dial_up_.emplace();
        if (!dial_up_->bring_up(number)) return std::nullopt;
    }
    Close();
    SockAddr found;
    if (IsConnected() || !sock_addrbyname(found, address)) return std::nullopt;
    set_peer(address, get_sock_addr_uint(found), sock_getport(found));
    return found;
}

bool ZnSockSession::use(std::shared_ptr<Line> line, bool has_state) {
    if (!line) return false;
    has_state_ = has_state;
    set_line(line);
    if (line->start()) return true;
    set_line(nullptr);
    return false;
}

int ZnSockSession::Connect(const char16_t* address, int64_t) {
    const auto found = prepare(address);
    const int socket = found ? sock_open(0, kSockTcp, 0) : -1;
    if (socket < 0) return 0;
    if (sock_connect(socket, *found)) {
        return use(std::make_shared<Line>(socket, *this, std::nullopt), false);
    }
    sock_close(socket);
    return 0;
}

int ZnSockSession::ConnectAsync(const char16_t* address, int64_t timeout_ms) {
    const auto found = prepare(address);
    return found && use(Line::connect(*found, timeout_ms, *this), true);
}

int ZnSockSession::SetSocket(int socket) {
    Close();
    SockAddr peer;
    if (IsConnected() || !sock_peer(socket, peer)) return 0;
    const uint32_t address = get_sock_addr_uint(peer), port = sock_getport(peer);
    set_peer(host_text(address, port), address, port);
    return use(std::make_shared<Line>(socket, *this, std::nullopt), false);
}

void ZnSockSession::Close() {
    const auto current = line();
    if (current && current->close()) set_line(nullptr);
}

bool ZnSockSession::queue(uint32_t code, PacketView body) {
    const auto current = line();
    return current && current->send(make_packet(code, body), must_arrive(code));
}

bool ZnSockSession::SendRequest(uint32_t code, PacketView body) {
    return answers_.send(code, [&] { return queue(code, body); });
}

std::optional<SessionAnswer> ZnSockSession::Call(uint32_t code, PacketView body,
                                                 std::chrono::milliseconds limit) {
    const auto send = [&] { return queue(code, body); };
    return answers_.call(code, send, limit);
}

std::optional<size_t> ZnSockSession::body_length(PacketView bytes) const {
    const PK_HDR header = *read_body<PK_HDR>(bytes);
    if (header.magic != kControlMagic || header.header_length != sizeof header ||
        header.body_length > kLargestAnswer) {
        return std::nullopt;
    }
    return size_t{header.body_length};
}

void ZnSockSession::on_packet(PacketView bytes, PacketView body) {
    const PK_HDR header = *read_body<PK_HDR>(bytes);
    const uint32_t kind = packet_kind(header.code);
    if (kind == kPacketResponse && answers_.take(header.code, header.result, body)) return;
    if (kind == kPacketResponse || kind == kPacketNotification) {
        deliver(header.code, body, header.result);
    }
}

void ZnSockSession::on_end(LineEnd) {
    answers_.fail_all();
    tell_end();
}

}  // namespace zn
