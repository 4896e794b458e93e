#include "net/sockets/socket.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/if_tun.h>
#include <net/if.h>
#include <sched.h>
#include <stdlib.h>
#include <string.h>
#include <sys/ioctl.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>

#include "net/sockets/address.h"
#include "net/sockets/send_cap.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

SockAddr local(uint16_t port, const char16_t* host = u"127.0.0.1") {
    SockAddr address;
    sock_addr_from_str(address, host);
    sock_setport(address, port);
    return address;
}

// Receives exactly `size` bytes, or fewer when the connection ends.
std::string receive(int sock, size_t size) {
    std::string got;
    char block[65536];
    while (got.size() < size) {
        const int n =
            sock_recv(sock, block, static_cast<int>(std::min(size - got.size(), sizeof block)));
        if (n < 0) break;
        got.append(block, n);
    }
    return got;
}

int connect_to(uint16_t port) {
    const int sock = sock_open(0, kSockTcp, 2);
    EXPECT_EQ(sock_connect(sock, local(port)), 1);
    return sock;
}

struct Listener {
    Listener() : sock(sock_open(0, kSockTcp, 2)) { EXPECT_EQ(sock_listen(sock, 0), 1); }
    ~Listener() { sock_close(sock); }
    const int sock;
};

const zntest::Part echo("echo", [](zntest::Channel&) {
    const int sock = connect_to(static_cast<uint16_t>(std::stoi(zntest::part_arguments()[0])));
    const std::string text = receive(sock, 300'000);
    size_t sent = 0;
    while (sent < text.size()) {
        const int n = sock_send(sock, text.data() + sent, static_cast<int>(text.size() - sent));
        if (n < 0) return 1;
        sent += n;
    }
    receive(sock, 1);
    return 0;
});

TEST(Tcp, CarriesPacketsToAnotherProcessAndNoticesItsDeath) {
    const Listener listener;
    zntest::Process peer("echo", {std::to_string(sock_port(listener.sock))});
    const int sock = sock_accept(listener.sock, 3);
    ASSERT_GE(sock, 0);
    char byte;
    EXPECT_EQ(sock_recv(sock, &byte, 1), 0) << "nothing has come yet";

    std::string text(300'000, 0);
    for (size_t i = 0; i < text.size(); ++i) text[i] = static_cast<char>(i * 31 >> 3);
    size_t sent = 0;
    while (sent < text.size()) {  // non-blocking: the peer may be slow
        const int n = sock_send(sock, text.data() + sent, static_cast<int>(text.size() - sent));
        ASSERT_GE(n, 0);
        sent += n;
    }
    EXPECT_EQ(receive(sock, text.size()), text);

    peer.kill();
    EXPECT_EQ(receive(sock, 1), "") << "the connection is over";
    // The first send may still be taken by the system; none may raise a signal.
    int result = 0;
    for (int i = 0; i < 100 && result >= 0; ++i) result = sock_send(sock, "x", 1);
    EXPECT_EQ(result, -1);
    sock_close(sock);
    EXPECT_EQ(sock_recv(sock, &byte, 1), -1);
    EXPECT_EQ(sock_async_stat(sock), 2);
}

TEST(Tcp, FollowsConnectsThatAreUnderWay) {
    uint16_t port;
    {
        const Listener listener;
        port = sock_port(listener.sock);
        const int sock = sock_open(0, kSockTcp, 3);
        EXPECT_EQ(sock_connect_async(sock, local(port), 60'000), 1);
        while (sock_async_stat(sock) == 0) std::this_thread::yield();
        EXPECT_EQ(sock_async_stat(sock), 1);
        sock_close(sock);
    }
    const int sock = sock_open(0, kSockTcp, 3);
    if (sock_connect_async(sock, local(port), 60'000)) {  // loopback may refuse at once
        while (sock_async_stat(sock) == 0) std::this_thread::yield();
    }
    EXPECT_EQ(sock_async_stat(sock), 2) << "nobody listens there any more";
    sock_close(sock);
}

// A host that answers nobody, because its queue of connections is full.
struct BusyHost {
    BusyHost() : sock(socket(AF_INET, SOCK_STREAM, 0)) {
        const SockAddr any = local(0);
        bind(sock, reinterpret_cast<const sockaddr*>(&any), sizeof any);
        listen(sock, 0);
        waiting = connect_to(port());
    }
    ~BusyHost() {
        sock_close(waiting);
        close(sock);
    }
    uint16_t port() const { return sock_port(sock); }
    const int sock;
    int waiting;
};

TEST(Tcp, AnAsynchronousConnectDoesNotWaitAndFailsAfterItsTimeout) {
    const BusyHost host;
    const int sock = sock_open(0, kSockTcp, 2);  // blocking
    EXPECT_EQ(sock_connect_async(sock, local(host.port()), 300), 1);
    while (sock_async_stat(sock) == 0) std::this_thread::yield();
    EXPECT_EQ(sock_async_stat(sock), 2);
    sock_close(sock);
}

TEST(Tcp, AcceptWaitsForALateClient) {
    const Listener listener;
    std::thread late([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        sock_close(connect_to(sock_port(listener.sock)));
    });
    const int sock = sock_accept(listener.sock, 2);
    EXPECT_GE(sock, 0);
    late.join();
    sock_close(sock);
}

TEST(Tcp, ANumberIsNotReusedSoonAfterItsSocketCloses) {
    const int sock = sock_open(0, kSockTcp, 2);
    sock_close(sock);
    const int other = sock_open(0, kSockTcp, 2);
    EXPECT_NE(other, sock);
    EXPECT_EQ(sock_send(sock, "x", 1), -1);
    sock_close(other);
}

TEST(Tcp, ClosingFromAnotherThreadEndsACallOnTheSocket) {
    const Listener listener;
    const int sock = connect_to(sock_port(listener.sock));
    std::thread reader([=] {
        char byte;
        while (sock_recv(sock, &byte, 1) >= 0) {
        }
    });
    sock_close(sock);
    reader.join();
}

TEST(SockOpen, RefusesWhatItCannotServe) {
    EXPECT_EQ(sock_open(0, 5, 0), -1);
    const int sock = sock_open(0, kSockBroadcast, 0);
    EXPECT_EQ(sock_connect(sock, local(4000)), 0);
    EXPECT_EQ(sock_accept(sock, 0), -1);
    sock_close(sock);
}

TEST(SockSelect, LeavesOnlyTheReadyOnesOfThousandsOfSockets) {
    // Raises the limit of open files, because poll() takes no more sockets than that.
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    const Listener listener;
    const int sock = connect_to(sock_port(listener.sock));
    const int accepted = sock_accept(listener.sock, 3);
    sock_send(sock, "x", 1);
    SockSet read, write;
    read.add(sock);
    for (int i = 0; i < 2000; ++i) read.add(listener.sock);  // select() with an fd_set ends at 1024
    read.add(accepted);
    write.add(sock);
    EXPECT_EQ(sock_select(&read, &write, nullptr, 60'000), 2);
    EXPECT_TRUE(read.has(accepted) && !read.has(sock) && write.has(sock));
    sock_close(sock);
    sock_close(accepted);
}

TEST(SendCap, ChargesWhatWasSentAndForgetsQuietTimeAfterASecond) {
    SendCap cap;
    cap.set(8);  // 1024 bytes a second
    EXPECT_EQ(cap.in_force(), -1);
    cap.begin_send(5000);
    EXPECT_EQ(cap.in_force(), 8);
    EXPECT_EQ(cap.charge(10'240, 5000), 10'000);
    EXPECT_EQ(cap.charge(-1, 15'000), 0);
    EXPECT_EQ(cap.charge(2048, 100'000), 1000) << "one second of the quiet time counts";
    int64_t now = 200'000, start = now, sent = 0;
    for (; sent < 3'000'000'000; sent += 100'000'000) now += cap.charge(100'000'000, now);
    EXPECT_NEAR(static_cast<double>(sent) / (now - start), 1.024, 0.001);
    for (const int none : {0, -1, -2}) {
        cap.set(8);
        cap.begin_send(now);
        cap.set(none);
        cap.begin_send(now);
        EXPECT_EQ(cap.charge(1 << 30, now), 0) << none;
    }
}

// The other end of a datagram connection. It is a plain socket, so that the test sees and chooses
// every byte of the datagrams.
struct RawPeer {
    RawPeer() : sock(socket(AF_INET, SOCK_DGRAM, 0)) {
        const SockAddr any = local(0);
        bind(sock, reinterpret_cast<const sockaddr*>(&any), sizeof any);
        const timeval limit{60, 0};
        setsockopt(sock, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    }
    ~RawPeer() { close(sock); }
    uint16_t port() const { return sock_port(sock); }
    std::string hear() {
        char text[256];
        socklen_t size = sizeof from;
        const ssize_t n =
            recvfrom(sock, text, sizeof text, 0, reinterpret_cast<sockaddr*>(&from), &size);
        return n < 0 ? "nothing" : std::string(text, n);
    }
    void say(const std::string& text) {
        sendto(sock, text.data(), text.size(), 0, reinterpret_cast<sockaddr*>(&from), sizeof from);
    }
    const int sock;
    SockAddr from{};
};

const std::string kRequest("znsock:conn_req", 16);
const std::string kAnswerText("znsock:conn_ok", 15);

TEST(ReliableUdp, DeliversOnceOrTellsItsSender) {
    RawPeer peer;
    const int sock = sock_open(0, kSockReliableUdp, 3);
    int connected = 0;
    std::thread client([&] { connected = sock_connect(sock, local(peer.port())); });
    EXPECT_EQ(peer.hear(), kRequest);
    const uint16_t port = htons(peer.port());
    peer.say("znsock:conn_ok");  // too short: ignored
    peer.say(std::string(reinterpret_cast<const char*>(&port), 2) + kAnswerText);
    EXPECT_EQ(peer.hear(), "");
    client.join();
    ASSERT_EQ(connected, 1);

    int result = 0;
    std::thread sender([&] { result = sock_send(sock, "hello", 5); });
    const std::string lost = peer.hear();
    const std::string again = peer.hear();  // two seconds later
    EXPECT_EQ(lost, again);
    EXPECT_EQ(again.substr(4), "hello");
    peer.say(again.substr(0, 4));
    sender.join();
    EXPECT_EQ(result, 5);

    // "hello" may have been sent once more before its echo came.
    const auto hear_next = [&] {
        std::string heard = again;
        while (heard == again) heard = peer.hear();
        return heard;
    };
    char text[16];
    peer.say("tag1once");
    EXPECT_EQ(sock_recv(sock, text, sizeof text), 4);
    EXPECT_EQ(hear_next(), "tag1");
    peer.say("tag1once");  // the echo was lost
    peer.say("tag2next");
    EXPECT_EQ(sock_recv(sock, text, sizeof text), 4);
    EXPECT_EQ(std::string(text, 4), "next");
    peer.say("tag1once");  // a copy that took a longer way
    peer.say("tag3last");
    EXPECT_EQ(sock_recv(sock, text, sizeof text), 4);
    EXPECT_EQ(std::string(text, 4), "last");
    for (const char* tag : {"tag1", "tag2", "tag1", "tag3"}) EXPECT_EQ(peer.hear(), tag);
    sock_close(sock);
}

TEST(Udp, TheHandshakeJoinsTwoSockets) {
    const int server = sock_open(0, kSockUdp, 2);
    ASSERT_EQ(sock_listen(server, 0), 1);
    const int client = sock_open(0, kSockUdp, 2);
    int accepted = -1;
    std::thread listener([&] { accepted = sock_accept(server, 2); });
    EXPECT_EQ(sock_connect(client, local(sock_port(server))), 1);
    listener.join();
    ASSERT_GE(accepted, 0);
    EXPECT_EQ(sock_send(client, "hello", 5), 5);
    char text[16];
    int n = 0;
    // Skips the empty datagram with which the handshake ends.
    while (n == 0) n = sock_recv(accepted, text, sizeof text);
    EXPECT_EQ(std::string(text, n), "hello");
    for (const int sock : {server, client, accepted}) sock_close(sock);
}

TEST(Address, TextsAndNames) {
    struct Case {
        const char16_t* text;
        int result;
        uint32_t ip;
        uint16_t port;
    };
    for (const Case& c :
         {Case{u"10.1.2.3", 1, 0x0A010203, 0}, Case{u"10.1.2.3:8000", 1, 0x0A010203, 8000},
          Case{u"10.1.2.300:80", 0, 0xFFFFFFFF, 0}, Case{u"10.1.2", 0, 0xFFFFFFFF, 0},
          Case{u"10.1.2.3:70000", 0, 0xFFFFFFFF, 0}}) {
        SockAddr address;
        EXPECT_EQ(sock_addr_from_str(address, c.text), c.result);
        EXPECT_EQ(get_sock_addr_uint(address), c.ip);
        EXPECT_EQ(sock_getport(address), c.port);
    }
    SockAddr address;
    EXPECT_EQ(sock_addrbyname(address, u"127.0.0.1:8000"), 1);
    EXPECT_EQ(get_sock_addr_uint(address), 0x7F000001u);
    EXPECT_EQ(sock_getport(address), 8000);
}

// Returns the last part of the address that a PC with two network cards and a tunnel names.
const zntest::Part two_cards("two_cards", [](zntest::Channel&) {
    const int own_network = geteuid() == 0 ? CLONE_NEWNET : CLONE_NEWNET | CLONE_NEWUSER;
    bool made = unshare(own_network) == 0 &&
                system(
                    "ip link add lan type veth peer name cameras && ip link set cameras up &&"
                    "ip addr add 10.0.0.1/24 dev cameras && ip addr add 10.0.1.2/24 dev lan &&"
                    "ip link set lan up && ip route add default via 10.0.1.9 metric 9") == 0;
    // The way out leads through the tunnel. Where none can be made, the cards are left to test.
    const int tunnel = open("/dev/net/tun", O_RDWR | O_CLOEXEC);
    ifreq wanted{.ifr_ifrn = {"vpn"}, .ifr_ifru = {.ifru_flags = IFF_TUN}};
    if (made && ioctl(tunnel, TUNSETIFF, &wanted) == 0) {
        made = system(
                   "ip addr add 10.0.2.3/24 dev vpn && ip link set vpn up &&"
                   "ip route add default via 10.0.2.9") == 0;
    }
    return made ? static_cast<int>(ntohl(sock_hostaddr()) & 0xFF) : 0;
});

TEST(Address, IsThatOnTheSideOfTheRouter) {
    const int named = zntest::Process("two_cards").wait();
    if (named == 0) GTEST_SKIP() << "this machine lets nobody make a network";
    EXPECT_EQ(named, 2);
}

TEST(Address, KnowsWhichPortsARecorderCannotTake) {
    EXPECT_EQ(sock_is_port_used(80) + sock_is_port_used(50000), 2);
    for (uint16_t port = 20'000; port < 30'000; ++port) {
        const int sock = sock_open(port, kSockTcp, 2);
        if (sock_listen(sock, 0)) {
            EXPECT_EQ(sock_is_port_used(port), 1);
            return sock_close(sock);
        }
        sock_close(sock);
    }
    FAIL() << "no port is free";
}

}  // namespace
}  // namespace zn
