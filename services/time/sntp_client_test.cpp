#include "services/time/sntp_client.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <functional>
#include <thread>

namespace zn {
namespace {

using Bytes = std::vector<uint8_t>;

constexpr SYSTEMTIME kNewYear = {2000, 1, 6, 1, 0, 0, 0, 500};

TEST(NtpTime, Conversions) {
    const CNtpTime time(kNewYear);
    EXPECT_EQ(time.Seconds(), 3155673600u);
    EXPECT_EQ(time.Fraction(), 2147483648u);
    EXPECT_EQ(SYSTEMTIME(time), kNewYear);
    EXPECT_EQ(uint64_t(CNtpTime(SYSTEMTIME{1900, 1, 1, 1, 0, 0, 0, 0})), 0u);
    EXPECT_EQ(CNtpTime::MsToNtpFraction(1), 4294967u);
    EXPECT_EQ(CNtpTime::NtpFractionToMs(0xFFFFFFFF), 999);
    EXPECT_EQ((time + -1.25) - time, -1.25);

    constexpr SYSTEMTIME kNextEra = {2040, 1, 0, 1, 0, 0, 0, 0};
    EXPECT_EQ(SYSTEMTIME(CNtpTime(kNextEra)), kNextEra);
    EXPECT_GT(CNtpTime(kNextEra) - time, 0);
}

// Asks a server that says it is new year. `spoil` changes the server's reply before it is sent.
// Returns errno.
int ask(const std::function<void(Bytes&)>& spoil, SYSTEMTIME& utc, uint32_t timeout_ms = 60'000) {
    const int sock = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in address = {AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    auto* const generic = reinterpret_cast<sockaddr*>(&address);
    EXPECT_EQ(bind(sock, generic, size), 0);
    getsockname(sock, generic, &size);
    const int port = ntohs(address.sin_port);
    std::thread server([&] {
        Bytes packet(100);
        packet.resize(recvfrom(sock, packet.data(), packet.size(), 0, generic, &size));
        ASSERT_EQ(packet.size(), 48u);
        EXPECT_EQ(packet[0], 0x1B);
        packet[0] = 0x1C;
        packet[1] = 2;
        std::copy_n(&packet[40], 8, &packet[24]);
        const auto stamp = tagNtpTimePacket(CNtpTime(kNewYear));
        for (const int at : {32, 40}) memcpy(&packet[at], &stamp, sizeof stamp);
        spoil(packet);
        if (!packet.empty()) sendto(sock, packet.data(), packet.size(), 0, generic, size);
    });
    CSNTPClient client;
    client.SetTimeout(timeout_ms);
    const int error = client.GetNTPServerTime(&utc, nullptr, u"127.0.0.1", port) ? 0 : errno;
    server.join();
    close(sock);
    return error;
}

TEST(SntpClient, OnlyTheAnswerOfASynchronisedServerToOurRequestCounts) {
    SYSTEMTIME utc = {};
    const std::function<void(Bytes&)> faults[] = {
        [](Bytes& reply) { reply[0] = 0x1B; },
        [](Bytes& reply) { reply[1] = 0; },
        [](Bytes& reply) { reply[1] = 16; },
        [](Bytes& reply) { reply[31] ^= 1; },
        [](Bytes& reply) { std::fill_n(&reply[40], 8, 0); },
        [](Bytes& reply) { reply.pop_back(); },
    };
    for (const auto& fault : faults) EXPECT_EQ(ask(fault, utc), EBADMSG) << &fault - faults;
    EXPECT_EQ(ask([](Bytes& reply) { reply.clear(); }, utc, 20), ETIMEDOUT);
    EXPECT_EQ(utc.wYear, 0);
    EXPECT_EQ(ask([](Bytes& reply) { reply.resize(68); }, utc), 0);
    EXPECT_EQ(utc, kNewYear);
}

}  // namespace
}  // namespace zn
