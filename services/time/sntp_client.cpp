#include "services/time/sntp_client.h"

#include <errno.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "common/time/utime.h"
#include "net/sockets/address.h"
#include "platform/machine/control.h"

namespace zn {
namespace {

struct NtpPacket {
    uint8_t flags;  // leap indicator (2 bits), version (3), mode (3)
    uint8_t stratum;
    uint8_t of_the_server[22];
    tagNtpTimePacket originate, receive, transmit;
};
static_assert(sizeof(NtpPacket) == 48);

constexpr uint8_t kVersion3Client = 0x1B;
constexpr int kServerMode = 4, kLastStratum = 15;

// These return 0 or the number of the error.
int exchange(int sock, const SockAddr& server, const NtpPacket& request, NtpPacket& reply, int ms) {
    if (connect(sock, reinterpret_cast<const sockaddr*>(&server), sizeof server) != 0 ||
        send(sock, &request, sizeof request, 0) < 0) {
        return errno;
    }
    pollfd wait = {sock, POLLIN, 0};
    if (TEMP_FAILURE_RETRY(poll(&wait, 1, ms)) <= 0) return ETIMEDOUT;
    const ssize_t size = recv(sock, &reply, sizeof reply, MSG_DONTWAIT);
    return size < 0 ? errno : size == sizeof reply ? 0 : EBADMSG;
}

int ask(const SockAddr& server, int timeout_ms, tagNtpServerResponse& response) {
    const int sock = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (sock < 0) return errno;
    const CNtpTime t1 = CNtpTime::GetTickCount();
    const NtpPacket request = {kVersion3Client, 0, {}, {}, {}, tagNtpTimePacket(t1)};
    NtpPacket reply;
    const int error = exchange(sock, server, request, reply, timeout_ms);
    const CNtpTime t4 = CNtpTime::GetTickCount();
    close(sock);
    if (error) return error;

    const CNtpTime t2(reply.receive), t3(reply.transmit);
    if ((reply.flags & 7) != kServerMode || reply.stratum < 1 || reply.stratum > kLastStratum ||
        CNtpTime(reply.originate) != t1 || t3 == CNtpTime()) {
        return EBADMSG;
    }
    response = {reply.flags >> 6,           reply.stratum, t1, t2, t3, t4, (t4 - t1) - (t3 - t2),
                ((t2 - t1) + (t3 - t4)) / 2};
    return 0;
}

}  // namespace

int CSNTPClient::GetServerTime(const char16_t* host, tagNtpServerResponse& response, int port) {
    SockAddr server;
    if (!host || !sock_addrbyname(server, host)) {
        errno = EHOSTUNREACH;
        return 0;
    }
    sock_setport(server, port);
    errno = ask(server, std::min<uint32_t>(timeout_ms_, INT32_MAX), response);
    return errno == 0;
}

int CSNTPClient::GetNTPServerTime(SYSTEMTIME* utc, SYSTEMTIME* local, const char16_t* host,
                                  int port) {
    tagNtpServerResponse response;
    if ((!utc && !local) || !GetServerTime(host, response, port)) return 0;
    if (utc) *utc = SYSTEMTIME(response.transmit);
    if (local) utime_to_localstm(response.transmit.to_utime(), *local);
    return 1;
}

int CSNTPClient::SetClientTime(const CNtpTime& time) {
    return platform::set_clock(time.to_utime() - kUnixEpoch);
}

}  // namespace zn
