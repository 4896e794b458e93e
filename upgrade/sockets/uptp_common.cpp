#include "upgrade/sockets/uptp_common.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "common/sync/threads.h"
#include "net/sockets/address.h"
#include "upgrade/messages/window_messages.h"

namespace zn {
namespace {

using Clock = UptpSocket::Clock;

constexpr int kStep = 4096;  // read or written at a time, so that the sockets of a group take turns
constexpr auto kLeaveTime = std::chrono::seconds(5);
constexpr size_t kMostToSend = 16;  // packets that may wait for a peer; one more disconnects it

short events_of(const UptpSocket& socket) {
    if (socket.state == UptpSocket::kConnecting) return POLLOUT;
    return socket.to_send.empty() ? POLLIN : POLLIN | POLLOUT;
}

int milliseconds_until(Clock::time_point due) {
    if (due == UptpSocket::kNever) return -1;
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(due - Clock::now()).count();
    return std::clamp<int64_t>(left, 0, INT32_MAX);
}

}  // namespace

const UptpMsgEntry UptpCommon::m_cMsgEntry[] = {
    {kUptpStartUp, &UptpCommon::OnStartUp},           {kUptpCleanUp, &UptpCommon::OnCleanUp},
    {kUptpConnected, &UptpCommon::OnConnected},       {kUptpDisconnect, &UptpCommon::OnDisconnect},
    {kUptpDisconnected, &UptpCommon::OnDisconnected}, {kUptpAccepted, &UptpCommon::OnAccepted},
    {kUptpCompleted, &UptpCommon::OnCompleted},
};
const UptpMsgMap UptpCommon::m_cMsgMap{nullptr, m_cMsgEntry};

UptpCommon::~UptpCommon() {
    StopQueue();
    UptpCommon::OnCleanUp(0, 0);
}

uint32_t UptpCommon::StartUp(platform::HWND window) {
    if (IsStarted()) return 0;
    if (!platform::is_window(window)) return 1;
    window_ = window;
    if (UptpSndMsg(this, kUptpStartUp) != 0) window_ = nullptr;
    return IsStarted() ? 0 : 1;
}

uint32_t UptpCommon::CleanUp() {
    const uint32_t result = IsStarted() ? UptpSndMsg(this, kUptpCleanUp) : 0;
    window_ = nullptr;
    return result;
}

Param UptpCommon::OnStartUp(Param, Param) {
    const CsGuard guard(lock_);
    stopping_ = false;
    return 0;
}

Param UptpCommon::OnCleanUp(Param, Param) {
    {
        const CsGuard guard(lock_);
        stopping_ = true;
        WakeGroups();
    }
    // Needs no lock, because from now on no thread is started, and nothing else closes these
    // handles.
    for (const tagUptpStates& group : groups_) {
        if (group.thread) thr_wait_close(group.thread);
    }
    const CsGuard guard(lock_);
    for (tagUptpStates& group : groups_) {
        if (group.wake_event >= 0) close(group.wake_event);
        for (const auto& socket : group.sockets) sock_close(socket->number);
        group = {};
    }
    return 0;
}

uint32_t UptpCommon::GetIndex(const ipkey& key, uint32_t& location) const {
    const CsGuard guard(lock_);
    for (size_t group = 0; group < groups_.size(); ++group) {
        const auto& sockets = groups_[group].sockets;
        const auto found = std::ranges::find(sockets, key, [](const auto& s) { return s->key; });
        if (found == sockets.end()) continue;
        location = (found - sockets.begin()) << 16 | group;
        return 0;
    }
    return 1;
}

UptpSocket* UptpCommon::FindSocket(const ipkey& key) const {
    uint32_t location;
    if (GetIndex(key, location) != 0) return nullptr;
    return groups_[location & 0xFFFF].sockets[location >> 16].get();
}

bool UptpCommon::SetUptpEvent(int number, const ipkey& key, UptpSocket::State state,
                              bool own_group) {
    const CsGuard guard(lock_);
    const size_t most = own_group ? 0 : kUptpGroupSize - 1;
    const auto group = std::ranges::find_if(
        groups_, [&](const tagUptpStates& other) { return other.sockets.size() <= most; });
    if (stopping_ || group == groups_.end() || !Run(*group)) {
        sock_close(number);
        return false;
    }
    group->sockets.push_back(std::make_unique<UptpSocket>(number, key, state));
    WakeGroups();
    return true;
}

// Starts the group's thread unless it runs. The caller holds the lock until it has added the
// socket, because a thread that finds no socket ends.
bool UptpCommon::Run(tagUptpStates& group) {
    if (group.runs) return true;
    if (group.thread) thr_wait_close(group.thread);
    if (group.wake_event < 0) group.wake_event = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    group.owner = this;
    group.thread = thr_create(
        [](void* served) -> uint32_t {
            auto& own = *static_cast<tagUptpStates*>(served);
            own.owner->Serve(own);
            return 0;
        },
        &group);
    return group.runs = group.thread != 0;
}

void UptpCommon::Serve(tagUptpStates& group) {
    std::array<pollfd, kUptpGroupSize + 1> watched;
    // These stay valid without the lock, because only this thread removes sockets.
    std::array<UptpSocket*, kUptpGroupSize> sockets;
    for (;;) {
        size_t count = 0;
        Clock::time_point due = UptpSocket::kNever;
        {
            const CsGuard guard(lock_);
            group.runs = !stopping_ && !group.sockets.empty();
            if (!group.runs) return;
            for (const auto& socket : group.sockets) {
                watched[count] = {socket->number, events_of(*socket), 0};
                sockets[count++] = socket.get();
                due = std::min(due, socket->due);
            }
            watched[count] = {group.wake_event, POLLIN, 0};
        }
        poll(watched.data(), count + 1, milliseconds_until(due));
        uint64_t times;
        if (watched[count].revents && read(group.wake_event, &times, sizeof times) < 0) continue;
        for (size_t i = 0; i < count; ++i) Handle(*sockets[i], watched[i].revents);
    }
}

void UptpCommon::Handle(UptpSocket& socket, short events) {
    UptpSocket::State state;
    bool due;
    {
        const CsGuard guard(lock_);
        state = socket.state;
        due = Clock::now() >= socket.due;
        if (due) socket.due = UptpSocket::kNever;
    }
    bool stays = state != UptpSocket::kClosing;
    if (state == UptpSocket::kListening) {
        if (events & POLLIN) EventAccpt(socket);
    } else if (state == UptpSocket::kConnecting) {
        const int found = sock_async_stat(socket.number);
        if (found == 1) EventConnt(socket);
        stays = found == 1 || (found == 0 && !due);
    } else if (stays) {
        if (events & (POLLIN | POLLHUP | POLLERR)) stays = EventRead0(socket);
        if (stays && events & POLLOUT) stays = EventWrite(socket);
        if (stays && due) stays = EventTime(socket);
    }
    if (!stays) EventClose(socket);
}

std::optional<ipkey> UptpCommon::Accept(UptpSocket& listener) {
    const int accepted = sock_accept(listener.number, 1);
    if (accepted < 0) return {};
    SockAddr peer;
    if (!sock_peer(accepted, peer)) {  // the client has disconnected already
        sock_close(accepted);
        return {};
    }
    const ipkey key{get_sock_addr_uint(peer), sock_getport(peer)};
    if (!SetUptpEvent(accepted, key, UptpSocket::kConnected, false)) return {};
    return key;
}

void UptpCommon::EventAccpt(UptpSocket& listener) {
    if (const std::optional<ipkey> key = Accept(listener))
        UptpSndMsg(this, kUptpAccepted, key->address(), key->port());
}

void UptpCommon::EventConnt(UptpSocket& socket) {
    {
        const CsGuard guard(lock_);
        if (socket.state == UptpSocket::kConnecting) socket.state = UptpSocket::kConnected;
        socket.due = UptpSocket::kNever;
    }
    UptpSndMsg(this, kUptpConnected, socket.key.address(), socket.key.port());
}

bool UptpCommon::EventRead0(UptpSocket& socket) {
    if (IsIn(socket, UptpSocket::kLeaving)) {
        uint8_t dropped[kStep];
        return sock_recv(socket.number, dropped, kStep) >= 0;
    }
    LBuf& received = socket.received;
    if (!received.ensure_max(socket.wanted)) return false;
    const int got = sock_recv(socket.number, received.get_ptr() + received.get_len(),
                              std::min(socket.wanted - received.get_len(), kStep));
    if (got < 0) return false;
    received.add_len(got);
    if (received.get_len() < socket.wanted) return true;
    const PK_HDR& header = socket.header();
    Parsed parsed = kRefused;
    if (header.magic == kControlMagic) {
        switch (packet_kind(header.code)) {
            case kUptpRequest:
                parsed = ParseReq(socket);
                break;
            case kUptpResponse:
                parsed = ParseRsp(socket);
                break;
            case kUptpNotification:
                parsed = ParseNtf(socket);
                break;
        }
    }
    if (parsed == kMore) return true;
    received.clear();
    socket.wanted = sizeof(PK_HDR);
    if (parsed == kRefused) Leave(socket);
    return true;
}

UptpCommon::Parsed UptpCommon::IsWhole(UptpSocket& socket, uint32_t most) {
    const uint32_t body = socket.header().body_length;
    if (body > most) return kRefused;
    socket.wanted = sizeof(PK_HDR) + body;
    return socket.received.get_len() >= socket.wanted ? kDone : kMore;
}

void UptpCommon::SendPacket(UptpSocket& socket, UptpPacket packet) {
    const CsGuard guard(lock_);
    if (socket.state != UptpSocket::kConnected) return;
    if (socket.to_send.size() >= kMostToSend) return Leave(socket);
    socket.to_send.push_back(std::move(packet));
    WakeGroups();
}

bool UptpCommon::EventWrite(UptpSocket& socket) {
    UptpPacket packet;
    {
        const CsGuard guard(lock_);
        if (socket.to_send.empty()) return true;
        packet = socket.to_send.front();
    }
    const size_t left = packet->size() - socket.sent;
    const int sent = sock_send(socket.number, packet->data() + socket.sent,
                               static_cast<int>(std::min<size_t>(left, kStep)));
    if (sent < 0) return false;
    socket.sent += sent;
    if (socket.sent < packet->size()) return true;
    socket.sent = 0;
    const CsGuard guard(lock_);
    socket.to_send.pop_front();
    if (socket.to_send.empty() && socket.state == UptpSocket::kLeaving)
        shutdown(socket.number, SHUT_WR);
    return true;
}

void UptpCommon::Leave(UptpSocket& socket) {
    const CsGuard guard(lock_);
    if (socket.state == UptpSocket::kConnected) {
        socket.state = UptpSocket::kLeaving;
        socket.due = Clock::now() + kLeaveTime;
        if (socket.to_send.empty()) shutdown(socket.number, SHUT_WR);
    } else if (socket.state != UptpSocket::kLeaving) {
        socket.state = UptpSocket::kClosing;
        socket.due = Clock::now();
    }
    WakeGroups();
}

bool UptpCommon::EventTime(UptpSocket& socket) {
    if (IsIn(socket, UptpSocket::kLeaving)) return false;
    Leave(socket);
    return true;
}

bool UptpCommon::IsIn(const UptpSocket& socket, UptpSocket::State state) const {
    const CsGuard guard(lock_);
    return socket.state == state;
}

void UptpCommon::EventClose(UptpSocket& socket) {
    const ipkey key = socket.key;
    const bool listened = key == ipkey();
    {
        const CsGuard guard(lock_);
        sock_close(socket.number);
        for (tagUptpStates& group : groups_) {
            std::erase_if(group.sockets, [&](const auto& other) { return other.get() == &socket; });
        }
    }
    if (!listened) UptpSndMsg(this, kUptpDisconnected, key.address(), key.port());
}

void UptpCommon::WakeGroups() const {
    const CsGuard guard(lock_);
    for (const tagUptpStates& group : groups_) {
        if (group.runs) eventfd_write(group.wake_event, 1);
    }
}

bool UptpCommon::TellWindow(uint32_t message, Param wparam, Param lparam,
                            platform::RecordCleanup cleanup) const {
    return platform::post_message(window_, message, wparam, lparam, cleanup);
}

Param UptpCommon::OnAccepted(Param address, Param port) {
    TellWindow(WM_ZNUPGREMOTE_ACCEPTED, address, port);
    return 0;
}

Param UptpCommon::OnConnected(Param address, Param port) {
    TellWindow(WM_ZNUPGREMOTE_CONNECTED, address, port);
    return 0;
}

Param UptpCommon::OnDisconnected(Param address, Param port) {
    TellWindow(WM_ZNUPGREMOTE_DISCONNECTED, address, port);
    return 0;
}

Param UptpCommon::OnCompleted(Param address, Param port) {
    TellWindow(WM_ZNUPGREMOTE_COMPLETED, address, port);
    return 0;
}

Param UptpCommon::OnDisconnect(Param address, Param port) {
    const CsGuard guard(lock_);
    UptpSocket* const socket = FindSocket(ipkey(address, port));
    if (!socket) return 1;
    Leave(*socket);
    return 0;
}

}  // namespace zn
