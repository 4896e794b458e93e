#include "upgrade/server/uptp_server.h"

#include <string.h>

#include <algorithm>
#include <utility>

#include "common/files/fs.h"
#include "net/sockets/socket.h"
#include "upgrade/messages/window_messages.h"

namespace zn {
namespace {

// The longest that a package may take to arrive. That is enough for ours even at 8 KB a second.
constexpr auto kMostForPackage = std::chrono::hours(1);
constexpr uint32_t kPiece = 0x10000;   // bytes of a package that are written at once
constexpr uint32_t kFixedHead = 6;     // bytes that a package begins with: sizes of file and name
constexpr size_t kMostQuestions = 16;  // clients that may wait for the version

}  // namespace

const UptpMsgEntry UptpServer::m_cMsgEntry[] = {
    {kUptpCreateServer, &UptpServer::OnCreateServer},
    {kUptpCloseServer, &UptpServer::OnCloseServer},
    {kUptpInstallFailed, &UptpServer::OnInstallFailed},
    {kUptpInstallCompleted, &UptpServer::OnInstallCompleted},
};
const UptpMsgMap UptpServer::m_cMsgMap{&UptpCommon::m_cMsgMap, m_cMsgEntry};

UptpServer::~UptpServer() {
    StopQueue();
    CleanUp();
}

uint32_t UptpServer::CreateServer(uint16_t port) {
    return UptpPstMsg(this, kUptpCreateServer, 0, port) ? 0 : 1;
}

uint32_t UptpServer::CloseServer() { return UptpPstMsg(this, kUptpCloseServer) ? 0 : 1; }

uint32_t UptpServer::DelClient(const ipkey& client) {
    return UptpPstMsg(this, kUptpDisconnect, client.address(), client.port()) ? 0 : 1;
}

uint32_t UptpServer::DelAllClient() {
    const CsGuard guard(lock_);
    for (const tagUptpStates& group : groups_) {
        for (const auto& socket : group.sockets) {
            if (socket->state == UptpSocket::kConnected) DelClient(socket->key);
        }
    }
    return 0;
}

uint32_t UptpServer::ChangePort(uint16_t port) {
    if (port && port == GetPort()) return 0;
    const int listener = sock_open(port, kSockTcp, 1);
    if (listener < 0) return 1;
    if (!sock_listen(listener, 0)) {
        sock_close(listener);
        return 1;
    }
    if (!SetUptpEvent(listener, {}, UptpSocket::kListening, false)) return 1;
    LeaveOldPorts();
    return 0;
}

Param UptpServer::OnCreateServer(Param, Param port) { return ChangePort(port); }

// The port of the newest listener, which is the last in the group.
uint16_t UptpServer::GetPort() const {
    const CsGuard guard(lock_);
    uint16_t port = 0;
    for (const auto& socket : groups_[0].sockets) {
        if (socket->state == UptpSocket::kListening) port = sock_port(socket->number);
    }
    return port;
}

void UptpServer::LeaveOldPorts() {
    const CsGuard guard(lock_);
    if (IsServing()) return;
    UptpSocket* newest = nullptr;
    for (const auto& socket : groups_[0].sockets) {
        if (socket->state != UptpSocket::kListening) continue;
        if (newest) Leave(*newest);
        newest = socket.get();
    }
}

Param UptpServer::OnCloseServer(Param, Param) {
    const CsGuard guard(lock_);
    for (const tagUptpStates& group : groups_) {
        for (const auto& socket : group.sockets) Leave(*socket);
    }
    return 0;
}

uint32_t UptpServer::SetSavePath(const std::u16string& folder) {
    const CsGuard guard(lock_);
    save_path_ = folder;
    if (!save_path_.ends_with(u'\\')) save_path_ += u'\\';
    return fs_is_dir(folder.c_str()) || fs_mak_dir(folder.c_str()) ? 0 : 1;
}

std::u16string UptpServer::GetSavePath() const {
    const CsGuard guard(lock_);
    return save_path_;
}

std::u16string UptpServer::GetPkgPath() const {
    const CsGuard guard(lock_);
    return package_path_;
}

bool UptpServer::IsServing() const {
    const CsGuard guard(lock_);
    return std::ranges::any_of(groups_[0].sockets, [](const auto& socket) {
        return socket->state == UptpSocket::kConnected;
    });
}

// Serves one client, and tells each further one to come later. All of them are in the first group,
// because IsServing looks only there. A client that finds this group full is disconnected at once.
void UptpServer::EventAccpt(UptpSocket& listener) {
    {
        const CsGuard guard(lock_);
        if (groups_[0].sockets.size() == kUptpGroupSize)
            return sock_close(sock_accept(listener.number, 1));
    }
    if (!IsServing()) return UptpCommon::EventAccpt(listener);
    const std::optional<ipkey> key = Accept(listener);
    const CsGuard guard(lock_);
    UptpSocket* const socket = key ? FindSocket(*key) : nullptr;
    if (!socket) return;
    SendPacket(*socket, uptp_packet(kUptpBusyNotice, kUptpBusy));
    Leave(*socket);
}

void UptpServer::ExpectMore(UptpSocket& socket) {
    const CsGuard guard(lock_);
    if (socket.state != UptpSocket::kConnected) return;
    socket.due = UptpSocket::Clock::now() + patience_;
    if (package_.from == &socket) socket.due = std::min(socket.due, package_.due);
}

Param UptpServer::OnAccepted(Param address, Param port) {
    {
        const CsGuard guard(lock_);
        if (UptpSocket* const socket = FindSocket(ipkey(address, port))) ExpectMore(*socket);
    }
    return UptpCommon::OnAccepted(address, port);
}

bool UptpServer::EventRead0(UptpSocket& socket) {
    ExpectMore(socket);
    return UptpCommon::EventRead0(socket);
}

bool UptpServer::EventWrite(UptpSocket& socket) {
    ExpectMore(socket);
    return UptpCommon::EventWrite(socket);
}

void UptpServer::EventClose(UptpSocket& socket) {
    if (package_.from == &socket) package_ = {};
    UptpCommon::EventClose(socket);
    LeaveOldPorts();
}

Param UptpServer::OnCleanUp(Param wparam, Param lparam) {
    const Param result = UptpCommon::OnCleanUp(wparam, lparam);
    package_ = {};
    return result;
}

UptpCommon::Parsed UptpServer::ParseReq(UptpSocket& socket) {
    if (uptp_code(socket.header().code) != uptp_code(kUptpVersionRequest)) return kRefused;
    const Parsed parsed = IsWhole(socket, 0);
    if (parsed != kDone) return parsed;
    const CsGuard guard(lock_);
    if (asked_.size() >= kMostQuestions) return kRefused;
    asked_.push_back(socket.key);
    TellWindow(WM_ZNUPGREMOTE_VERSION, 0, 0);
    return kDone;
}

uint32_t UptpServer::SetVersion(const uint8_t* data, uint32_t length) {
    const UptpPacket answer = uptp_packet(kUptpVersionAnswer, 0, {data, length});
    const CsGuard guard(lock_);
    for (const ipkey& key : std::exchange(asked_, {})) {
        if (UptpSocket* const socket = FindSocket(key)) SendPacket(*socket, answer);
    }
    return 0;
}

UptpCommon::Parsed UptpServer::ParseRsp(UptpSocket& socket) {
    if (uptp_code(socket.header().code) != uptp_code(kUptpPackage)) return kRefused;
    return package_.from == &socket ? GoOnWithPackage(socket) : BeginPackage(socket);
}

UptpCommon::Parsed UptpServer::BeginPackage(UptpSocket& socket) {
    const std::span<const uint8_t> body = socket.body();
    const uint32_t length = socket.header().body_length;
    if (length > kLargestPackage) return kRefused;
    socket.wanted = sizeof(PK_HDR) + kFixedHead;
    if (body.size() < kFixedHead) return kMore;
    uint32_t size;
    uint16_t name_bytes;
    memcpy(&size, body.data(), sizeof size);
    memcpy(&name_bytes, body.data() + sizeof size, sizeof name_bytes);
    const uint32_t head = kFixedHead + name_bytes + sizeof(char16_t);
    if (name_bytes % 2 != 0 || head > length || size != length - head) return kRefused;
    socket.wanted = sizeof(PK_HDR) + head;
    if (body.size() < head) return kMore;

    std::u16string name(name_bytes / 2 + 1, 0);
    memcpy(name.data(), body.data() + kFixedHead, name_bytes + sizeof(char16_t));
    if (name.back() != 0) return kRefused;
    name.pop_back();
    if (!is_plain_name(name)) return kRefused;
    if (takes_packages && !takes_packages()) {
        SendPacket(socket, uptp_packet(kUptpInstallResult, kUptpFailed));
        return kRefused;
    }
    package_ = {&socket, GetSavePath() + name, nullptr, size,
                UptpSocket::Clock::now() + kMostForPackage};
    if (!upgrading_) {
        package_.file = std::make_unique<PackageFile>(package_.path, size, room_);
        if (!package_.file->is_open()) return RefuseUnwritten(socket);
    }
    socket.received.add_len(-static_cast<int>(head));
    return GoOnWithPackage(socket);
}

// Writes the piece of the file that stands after the packet's header.
UptpCommon::Parsed UptpServer::GoOnWithPackage(UptpSocket& socket) {
    const std::span<const uint8_t> piece = socket.body();
    if (package_.file && !package_.file->write(piece)) return RefuseUnwritten(socket);
    package_.left -= piece.size();
    if (package_.left == 0) return FinishPackage(socket);
    socket.received.add_len(-static_cast<int>(piece.size()));
    socket.wanted = sizeof(PK_HDR) + std::min(package_.left, kPiece);
    return kMore;
}

UptpCommon::Parsed UptpServer::FinishPackage(UptpSocket& socket) {
    auto package = std::exchange(package_, {});
    // An upgrade at the PC itself may have begun while the package came in.
    if (!package.file || !BeginUpgrade()) {
        SendPacket(socket, uptp_packet(kUptpInstallResult, kUptpFailed));
        return kDone;
    }
    if (!package.file->finish()) {
        EndUpgrade();
        return RefuseUnwritten(socket);
    }
    // Closes the file. The agent soon deletes it, which gives no room back while it is open.
    package.file.reset();
    {
        const CsGuard guard(lock_);
        package_path_ = package.path;
    }
    UptpSndMsg(this, kUptpCompleted, socket.key.address(), socket.key.port());
    return kDone;
}

UptpCommon::Parsed UptpServer::RefuseUnwritten(UptpSocket& socket) {
    package_ = {};
    if (on_unwritten) on_unwritten();
    SendPacket(socket, uptp_packet(kUptpInstallResult, kUptpFailed));
    return kRefused;
}

Param UptpServer::SendResult(const ipkey& client, uint32_t result) {
    room_.TakeBack();
    EndUpgrade();
    const CsGuard guard(lock_);
    UptpSocket* const socket = FindSocket(client);
    if (!socket) return 1;
    SendPacket(*socket, uptp_packet(kUptpInstallResult, result));
    return 0;
}

Param UptpServer::OnInstallFailed(Param address, Param port) {
    return SendResult(ipkey(address, port), kUptpFailed);
}

Param UptpServer::OnInstallCompleted(Param address, Param port) {
    return SendResult(ipkey(address, port), kUptpInstalled);
}

}  // namespace zn
