#include "upgrade/client/uptp_client.h"

#include <algorithm>

#include "common/text/address_text.h"
#include "net/sockets/address.h"
#include "platform/windows/message.h"
#include "upgrade/messages/window_messages.h"

namespace zn {
namespace {

constexpr auto kConnectTime = std::chrono::seconds(20);
constexpr uint32_t kMostFailures = 3;
constexpr uint32_t kLargestAnswer = 0x10000;

SockAddr address_of(const ipkey& key) {
    char16_t text[24];
    ipv4toaddrport(text, std::size(text), key.address(), key.port());
    SockAddr address;
    sock_addr_from_str(address, text);
    return address;
}

}  // namespace

const UptpMsgEntry UptpClient::m_cMsgEntry[] = {
    {kUptpSendPkgData, &UptpClient::OnSendPkgData},
    {kUptpSendPackage, &UptpClient::OnSendPackage},
    {kUptpSendPackageTo, &UptpClient::OnSendPackageTo},
};
const UptpMsgMap UptpClient::m_cMsgMap{&UptpCommon::m_cMsgMap, m_cMsgEntry};

UptpClient::~UptpClient() {
    StopQueue();
    CleanUp();
}

uint32_t UptpClient::AddServer(const char16_t* host, uint16_t port) {
    SockAddr address;
    if (!sock_addrbyname(address, host)) return 1;
    const ipkey key(get_sock_addr_uint(address), port);
    const CsGuard guard(lock_);
    UptpSvrInfo& server = servers_[key];
    server.key = key;
    server.selected = true;
    return 0;
}

uint32_t UptpClient::DelServer(const ipkey& server) {
    const CsGuard guard(lock_);
    if (servers_.erase(server) == 0) return 1;
    return UptpPstMsg(this, kUptpDisconnect, server.address(), server.port()) ? 0 : 1;
}

uint32_t UptpClient::DelAllServer() {
    for (const UptpSvrInfo& server : GetSvrList()) DelServer(server.key);
    return 0;
}

std::vector<UptpSvrInfo> UptpClient::GetSvrList() const {
    const CsGuard guard(lock_);
    std::vector<UptpSvrInfo> list;
    for (const auto& [key, server] : servers_) list.push_back(server);
    return list;
}

std::optional<UptpSvrInfo> UptpClient::GetSvrInfo(const ipkey& server) const {
    const CsGuard guard(lock_);
    const auto found = servers_.find(server);
    return found == servers_.end() ? std::nullopt : std::optional(found->second);
}

uint32_t UptpClient::GetConnectCount() const {
    const CsGuard guard(lock_);
    return std::ranges::count_if(servers_, [](const auto& s) { return s.second.in_progress; });
}

void UptpClient::SetNetState(const ipkey& server, UptpSvrInfo::State state, uint32_t sent,
                             uint32_t total) {
    const CsGuard guard(lock_);
    const auto found = servers_.find(server);
    if (found == servers_.end()) return;
    found->second.state = state;
    found->second.bytes_sent = sent;
    found->second.bytes_total = total;
}

uint32_t UptpClient::SetPackage(const UptpPackage* package) {
    const CsGuard guard(lock_);
    if (!package || !package->IsLoaded() || GetConnectCount() > 0) return 1;
    package_ = package;
    packet_ = nullptr;
    return 0;
}

uint32_t UptpClient::SendPackage() {
    const CsGuard guard(lock_);
    if (!package_) return 1;
    return servers_.empty() || UptpPstMsg(this, kUptpSendPackage) ? 0 : 1;
}

uint32_t UptpClient::SendPackageTo() {
    const CsGuard guard(lock_);
    return package_ && UptpPstMsg(this, kUptpSendPackageTo) ? 0 : 1;
}

bool UptpClient::SetPkgData() {
    const CsGuard guard(lock_);
    if (packet_) return true;
    if (!package_) return false;
    const uint32_t size = package_->GetFileSize();
    std::vector<uint8_t> body = package_head(package_->GetFileName(), size);
    const size_t head = body.size();
    body.resize(head + size);
    if (package_->GetBuffer(0, body.data() + head, size) != size) {
        TellWindow(WM_ZNUPGREMOTE_NOTENOUGHMEMORY, 0, 0);
        return false;
    }
    packet_ = uptp_packet(kUptpPackage, 0, body);
    return true;
}

Param UptpClient::OnSendPackage(Param, Param) {
    if (!SetPkgData()) return 1;
    const CsGuard guard(lock_);
    for (auto& [key, server] : servers_) {
        if (server.selected && !server.in_progress) ConnectTo(server);
    }
    return 0;
}

Param UptpClient::OnSendPackageTo(Param wparam, Param lparam) {
    const CsGuard guard(lock_);
    for (auto& [key, server] : servers_) server.selected = true;
    return OnSendPackage(wparam, lparam);
}

// Gives each connection a group of its own, and so a thread, so that a recorder that stalls keeps
// no other waiting.
void UptpClient::ConnectTo(UptpSvrInfo& server) {
    server = {server.key, UptpSvrInfo::kConnecting, true, true};
    const int64_t limit = std::chrono::milliseconds(kConnectTime).count();
    const int socket = sock_open(0, kSockTcp, 1);
    if (socket >= 0 && sock_connect_async(socket, address_of(server.key), limit)) {
        if (SetUptpEvent(socket, server.key, UptpSocket::kConnecting, true)) {
            FindSocket(server.key)->due = UptpSocket::Clock::now() + kConnectTime;
            return;
        }
    } else if (socket >= 0) {
        sock_close(socket);
    }
    UptpPstMsg(this, kUptpDisconnected, server.key.address(), server.key.port());
}

void UptpClient::EventConnt(UptpSocket& socket) {
    UptpCommon::EventConnt(socket);
    AskForVersion(socket);
}

void UptpClient::AskForVersion(UptpSocket& socket) {
    SetNetState(socket.key, UptpSvrInfo::kAsked);
    SendPacket(socket, uptp_packet(kUptpVersionRequest));
}

bool UptpClient::EventWrite(UptpSocket& socket) {
    const auto sends_package = [&] {
        const CsGuard guard(lock_);
        return packet_ && !socket.to_send.empty() && socket.to_send.front() == packet_;
    };
    const bool package = sends_package();
    if (!UptpCommon::EventWrite(socket)) return false;
    if (package && IsIn(socket, UptpSocket::kConnected)) {
        const CsGuard guard(lock_);
        const uint32_t total = packet_->size();
        const bool goes_on = sends_package();
        SetNetState(socket.key, goes_on ? UptpSvrInfo::kSending : UptpSvrInfo::kSent,
                    goes_on ? socket.sent : total, total);
    }
    return true;
}

UptpCommon::Parsed UptpClient::ParseRsp(UptpSocket& socket) {
    if (uptp_code(socket.header().code) != uptp_code(kUptpVersionAnswer)) return kRefused;
    const Parsed parsed = IsWhole(socket, kLargestAnswer);
    if (parsed != kDone) return parsed;
    const std::optional<tagUptpSysInfo> info = read_version_block(socket.body());
    if (!info) return kRefused;
    auto key = std::make_unique<ipkey>(socket.key);
    auto answer = std::make_unique<tagUptpSysInfo>(*info);
    const auto forget = [](Param server, Param version) {
        delete reinterpret_cast<ipkey*>(server);
        delete reinterpret_cast<tagUptpSysInfo*>(version);
    };
    if (!TellWindow(WM_ZNUPGREMOTE_VERSION, reinterpret_cast<Param>(key.get()),
                    reinterpret_cast<Param>(answer.get()), forget)) {
        return kRefused;
    }
    key.release();
    answer.release();
    return kDone;
}

Param UptpClient::OnSendPkgData(Param wparam, Param lparam) {
    const std::unique_ptr<ipkey> key(reinterpret_cast<ipkey*>(wparam));
    const std::unique_ptr<uint32_t> decision(reinterpret_cast<uint32_t*>(lparam));
    const CsGuard guard(lock_);
    UptpSocket* const socket = FindSocket(*key);
    if (!socket || !packet_) return 1;
    switch (*decision) {
        case kUptpSend:
        case kUptpSendToo:
            SendPacket(*socket, packet_);
            return 0;
        case 0:
            SetNetState(*key, UptpSvrInfo::kNotSent0);
            break;
        case 1:
            SetNetState(*key, UptpSvrInfo::kNotSent1);
            break;
        case 4:
            SetNetState(*key, UptpSvrInfo::kNotSent4);
            break;
    }
    Leave(*socket);
    return 0;
}

UptpCommon::Parsed UptpClient::ParseNtf(UptpSocket& socket) {
    const Parsed parsed = IsWhole(socket, 0);
    if (parsed != kDone) return parsed;
    const uint32_t code = uptp_code(socket.header().code), result = socket.header().result;
    if (code == uptp_code(kUptpInstallResult)) {
        if (result != kUptpInstalled) return TakeFailure(socket);
        SetNetState(socket.key, UptpSvrInfo::kInstalled);
        UptpSndMsg(this, kUptpCompleted, socket.key.address(), socket.key.port());
    } else if (code == uptp_code(kUptpBusyNotice) && result == kUptpBusy) {
        SetNetState(socket.key, UptpSvrInfo::kBusy);
    } else {
        return kRefused;
    }
    Leave(socket);
    return kDone;
}

// The recorder has not installed the package. Offers it again after a pause, but no more than three
// times in all. A recorder that refuses the package before all of it has been sent gets no further
// offer.
UptpCommon::Parsed UptpClient::TakeFailure(UptpSocket& socket) {
    const CsGuard guard(lock_);
    SetNetState(socket.key, UptpSvrInfo::kFailed);
    const auto server = servers_.find(socket.key);
    if (server == servers_.end()) return kRefused;
    if (!socket.to_send.empty()) return kRefused;
    if (++server->second.failures == kMostFailures) {
        server->second.failures = 0;
        return kRefused;
    }
    socket.due = UptpSocket::Clock::now() + retry_pause_;
    return kDone;
}

bool UptpClient::EventTime(UptpSocket& socket) {
    if (!IsIn(socket, UptpSocket::kConnected)) return UptpCommon::EventTime(socket);
    AskForVersion(socket);
    return true;
}

Param UptpClient::OnDisconnected(Param address, Param port) {
    const CsGuard guard(lock_);
    const auto found = servers_.find(ipkey(address, port));
    if (found != servers_.end()) {
        UptpSvrInfo& server = found->second;
        server.selected = server.in_progress = false;
        switch (server.state) {
            case UptpSvrInfo::kConnecting:
            case UptpSvrInfo::kAsked:
            case UptpSvrInfo::kSending:
            case UptpSvrInfo::kSent:
                server.state = UptpSvrInfo::kLost;
                UptpCommon::OnDisconnected(address, port);
                break;
            default:
                break;
        }
    }
    if (GetConnectCount() == 0) {
        packet_ = nullptr;
        package_ = nullptr;
    }
    return 0;
}

}  // namespace zn
