#include "client/session/line/line.h"

#include <linux/sockios.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>

#include <algorithm>

#include "client/session/line/limits.h"
#include "client/session/line/receivers.h"

namespace zn {
namespace {

using namespace std::chrono_literals;

enum ConnectState { kUnderWay, kDone };  // of sock_async_stat

constexpr auto kLongestConnect = 24h;
// How often a closing line looks whether all that was sent is acknowledged, because the system has
// no signal for it.
constexpr auto kFlushLook = 2ms;
constexpr size_t kReadBlock = 64 * 1024;

bool has_unread_bytes(int socket) {
    int count = 0;
    return ioctl(socket, SIOCINQ, &count) == 0 && count > 0;
}

bool is_acknowledged(int socket) {
    int count = 0;
    return ioctl(socket, SIOCOUTQ, &count) != 0 || count == 0;
}

}  // namespace

LineLimits line_limits;

std::shared_ptr<Line> Line::connect(const SockAddr& address, int64_t timeout_ms, LineUser& user) {
    const int socket = sock_open(0, kSockTcp, 0);
    if (socket < 0) return nullptr;
    auto line = std::make_shared<Line>(socket, user, timeout_ms);
    return sock_connect_async(socket, address, timeout_ms) ? line : nullptr;
}

Line::Line(int socket, LineUser& user, std::optional<int64_t> connect_ms)
    : socket_(socket), user_(user) {
    const std::chrono::milliseconds limit(connect_ms.value_or(-1));
    const bool unlimited = limit < 0ms || limit > kLongestConnect;
    connect_deadline_ = Clock::now() + (unlimited ? kLongestConnect : limit);
    sock_set_nonblock(socket_, 1);
    if (!connect_ms) opened();
}

Line::~Line() { sock_close(socket_); }

bool Line::start() {
    const std::lock_guard guard(mutex_);
    receiver_ = Receiver::serve(shared_from_this());
    if (!receiver_) stage_ = Stage::kFailed;
    return receiver_ != nullptr;
}

bool Line::send(PacketBytes packet, bool must_arrive) {
    const std::lock_guard guard(mutex_);
    if (close_deadline_ || stage_ == Stage::kFailed || stage_ == Stage::kEnded) return false;
    queue_.push_back({std::move(packet), 0, must_arrive});
    if (receiver_) receiver_->wake();
    return true;
}

bool Line::close() {
    std::unique_lock lock(mutex_);
    if (!receiver_) return true;
    if (!close_deadline_) close_deadline_ = Clock::now() + line_limits.close;
    receiver_->wake();
    if (receiver_->is_this_thread()) return released_;
    released_changed_.wait(lock, [&] { return released_; });
    lock.unlock();
    Receiver::join_finished();
    return true;
}

// --- On the receiver thread ---------------------------------------------------------------------

pollfd Line::wanted() {
    if (stage_ == Stage::kConnecting) return {socket_, POLLOUT, 0};
    const std::lock_guard guard(mutex_);
    return {socket_, static_cast<short>(queue_.empty() ? POLLIN : POLLIN | POLLOUT), 0};
}

Line::Clock::time_point Line::deadline() {
    if (is_closing()) return Clock::now() + kFlushLook;
    if (stage_ == Stage::kConnecting) return connect_deadline_;
    const auto idle = last_activity_ + line_limits.idle;
    return inbox_.empty() ? idle : std::min(idle, last_byte_ + line_limits.stall);
}

bool Line::serve(short events) {
    if (stage_ == Stage::kConnecting) return !is_closing() && follow_connect();
    const bool readable = events & (POLLIN | POLLHUP | POLLERR | POLLNVAL);
    if (readable && !read()) return false;
    // Checks before each write whether the peer has acknowledged the packets that must arrive. The
    // system only tells whether everything is acknowledged, so a close would otherwise also wait
    // for packets that were written after them.
    if (owes_delivery_ && is_acknowledged(socket_)) owes_delivery_ = false;
    if (!write()) return false;
    if (is_closing()) return !is_flushed();

    const auto now = Clock::now();
    if (!readable && !inbox_.empty() && now >= last_byte_ + line_limits.stall) return false;
    if (now >= last_activity_ + line_limits.idle) {
        last_activity_ = now;
        user_.on_idle();
    }
    return true;
}

bool Line::follow_connect() {
    const int state = sock_async_stat(socket_);
    if (state == kDone) opened();
    return state == kDone || (state == kUnderWay && Clock::now() < connect_deadline_);
}

void Line::opened() {
    // Without this, pings to a host that has vanished would be repeated for a quarter of an hour.
    const unsigned limit = line_limits.stall.count();
    setsockopt(socket_, IPPROTO_TCP, TCP_USER_TIMEOUT, &limit, sizeof limit);
    last_activity_ = last_byte_ = Clock::now();
    stage_ = Stage::kOpen;
}

// The next packet to write. The pointer stays valid after the lock is released, because only this
// thread removes packets from the queue.
Line::Outgoing* Line::next_packet() {
    const std::lock_guard guard(mutex_);
    for (; !queue_.empty(); queue_.pop_front()) {
        Outgoing& first = queue_.front();
        const bool dropped = close_deadline_ && !first.must_arrive && first.sent == 0;
        if (!dropped && first.sent < first.bytes.size()) return &first;
    }
    return nullptr;
}

bool Line::write() {
    while (Outgoing* packet = next_packet()) {
        const PacketView rest = PacketView(packet->bytes).subspan(packet->sent);
        const int sent = sock_send(socket_, rest.data(), static_cast<int>(rest.size()));
        // A peer that has closed may have sent the reason before, so the line lives until that is
        // read.
        if (sent <= 0) return sent == 0 || has_unread_bytes(socket_);
        packet->sent += sent;
        owes_delivery_ |= packet->must_arrive;
        last_activity_ = Clock::now();
    }
    return true;
}

// The inbox grows with the bytes that come, not with those that a header announces.
bool Line::read() {
    uint8_t block[kReadBlock];
    const int got = sock_recv(socket_, block, sizeof block);
    if (got <= 0) return got == 0;
    inbox_.insert(inbox_.end(), block, block + got);
    last_activity_ = last_byte_ = Clock::now();
    return hand_out_packets();
}

bool Line::hand_out_packets() {
    const size_t header_size = user_.header_size();
    PacketView rest = inbox_;
    while (rest.size() >= header_size) {
        const PacketView header = rest.first(header_size);
        const std::optional<size_t> length = user_.body_length(header);
        if (!length) return false;
        if (rest.size() - header_size < *length) break;
        user_.on_packet(header, rest.subspan(header_size, *length));
        rest = rest.subspan(header_size + *length);
    }
    inbox_.erase(inbox_.begin(), inbox_.end() - rest.size());
    return true;
}

bool Line::is_closing() {
    const std::lock_guard guard(mutex_);
    return close_deadline_.has_value();
}

// Whether the line can end: all packets that must arrive were acknowledged, or time is up. Written
// is not enough, because the system resets a socket that is closed while the peer still sends, and
// then drops what it had yet to send.
bool Line::is_flushed() {
    const std::lock_guard guard(mutex_);
    if (Clock::now() >= *close_deadline_) return true;
    if (std::ranges::any_of(queue_, &Outgoing::must_arrive)) return false;
    return !owes_delivery_ || is_acknowledged(socket_);
}

void Line::end() {
    const bool was_open = stage_ == Stage::kOpen;
    stage_ = was_open ? Stage::kEnded : Stage::kFailed;
    shutdown(socket_, SHUT_RDWR);
    user_.on_end(is_closing() ? LineEnd::kClosed
                 : was_open   ? LineEnd::kLost
                              : LineEnd::kNeverConnected);
}

void Line::let_go() {
    const std::lock_guard guard(mutex_);
    released_ = true;
    released_changed_.notify_all();
}

}  // namespace zn
