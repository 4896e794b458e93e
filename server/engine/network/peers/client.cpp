#include "server/engine/network/peers/client.h"

#include <errno.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "common/text/address_text.h"
#include "common/time/clocks.h"
#include "net/sockets/address.h"
#include "net/sockets/lost_line.h"
#include "net/sockets/peer_user.h"

namespace zn {
namespace {

// Bytes: room for minutes of notifications, or for half a minute of the live sound of sixteen
// cameras.
constexpr size_t kMostPushed = 1 << 20;
// The bytes that may wait in the system for a slow line. With more, live pictures would be shown
// late, and a player would get seconds of pictures after it has asked for others.
constexpr int kMostUnsent = 128 << 10;
// How long to wait for a peer that takes nothing before sock_send is called again, which also
// notices when the line is lost.
constexpr int kLookAtLineMs = 5000;

bool is_owner(int socket) {
    const std::optional<uid_t> user = sock_peer_user(socket);
    return user && (*user == geteuid() || *user == 0);
}

// The bytes to send at once. With a limit on the bandwidth, the sender sleeps after each piece, so
// a piece must be small enough for it to stop soon.
size_t largest_piece() {
    constexpr size_t kLeast = 512, kMost = 256 << 10, kBytesAnEighthOfASecond = 1024 / 8 / 8;
    const int cap = sock_get_max_bandwidth();
    return cap > 0 ? std::clamp(cap * kBytesAnEighthOfASecond, kLeast, kMost) : kMost;
}

}  // namespace

ZnClient::ZnClient(int socket, bool outgoing)
    : socket_(socket), wake_event_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), outgoing_(outgoing) {
    SockAddr peer{};
    ended_ = wake_event_ < 0 || !sock_peer(socket, peer) || !sock_set_nonblock(socket, 1);
    address_ = get_sock_addr_uint(peer);
    peer_port_ = sock_getport(peer);
    local_ = address_ == IPV4(127, 0, 0, 1) && is_owner(socket);
    setsockopt(socket, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &kMostUnsent, sizeof kMostUnsent);
}

ZnClient::~ZnClient() {
    sock_close(socket_);
    if (wake_event_ >= 0) close(wake_event_);
}

std::u16string ZnClient::address_text() const {
    char16_t text[16];
    ipv4toaddr(text, std::size(text), address_);
    return local_ ? u"Local" : text;
}

PeerLogin ZnClient::login() const {
    const std::lock_guard guard(mutex_);
    return login_;
}

void ZnClient::set_login(const PeerLogin& login) {
    const std::lock_guard guard(mutex_);
    login_ = login;
}

std::optional<ShownPassport> ZnClient::shown() const {
    const std::lock_guard guard(mutex_);
    return shown_;
}

void ZnClient::set_shown(const ShownPassport& shown) {
    const std::lock_guard guard(mutex_);
    shown_ = shown;
}

void ZnClient::wake() { eventfd_write(wake_event_, 1); }

void ZnClient::Push(std::span<const uint8_t> packet) {
    size_t waiting;
    {
        const std::lock_guard guard(mutex_);
        waiting = pushed_.size();
        if (waiting < kMostPushed) pushed_.insert(pushed_.end(), packet.begin(), packet.end());
    }
    if (waiting == 0) wake();
    if (waiting >= kMostPushed) End();
}

void ZnClient::AnnounceLivePicture(int camera) {
    const uint32_t bit = 1u << camera;
    if (watched & bit && new_pictures_.fetch_or(bit) == 0) wake();
}

void ZnClient::End() {
    if (!ended_.exchange(true)) shutdown(socket_, SHUT_RDWR);
}

void ZnClient::Wait(int ms) {
    pollfd awaited[] = {{socket_, POLLIN, 0}, {wake_event_, POLLIN, 0}};
    eventfd_t count;
    if (poll(awaited, 2, ms) > 0 && awaited[1].revents) eventfd_read(wake_event_, &count);
}

void ZnClient::Pause(int64_t ms) {
    pollfd hang_up{socket_, 0, 0};
    poll(&hang_up, 1, static_cast<int>(ms));
}

bool ZnClient::has_left() const {
    pollfd peer{socket_, POLLRDHUP, 0};
    return poll(&peer, 1, 0) == 1;
}

bool ZnClient::is_deaf(int64_t ms) const {
    const int64_t since = stuck_since_;
    return since && hqtime_now_ms() - since > ms;
}

bool ZnClient::is_line_lost() const {
    constexpr uint32_t kSilenceMs = 30'000;
    return !local_ && sock_is_lost(socket_, kSilenceMs);
}

// Not sock_recv, which waits.
int ZnClient::Receive(uint8_t* buffer, int size) {
    const ssize_t got = recv(socket_, buffer, size, MSG_DONTWAIT);
    if (got < 0 && (errno == EAGAIN || errno == EINTR)) return 0;
    return got > 0 ? static_cast<int>(got) : -1;
}

bool ZnClient::SendPacket(std::span<const uint8_t> packet) {
    while (!packet.empty() && !ended_) {
        const size_t piece = std::min(packet.size(), largest_piece());
        const int sent = sock_send(socket_, packet.data(), static_cast<int>(piece));
        if (sent > 0) {
            packet = packet.subspan(sent);
            stuck_since_ = 0;
        } else if (sent < 0) {
            End();
        } else {
            if (!stuck_since_) stuck_since_ = hqtime_now_ms();
            pollfd room{socket_, POLLOUT, 0};
            poll(&room, 1, kLookAtLineMs);
        }
    }
    return !ended_;
}

bool ZnClient::SendPushed() {
    std::vector<uint8_t> packets;
    {
        const std::lock_guard guard(mutex_);
        packets.swap(pushed_);
    }
    return SendPacket(packets);
}

}  // namespace zn
