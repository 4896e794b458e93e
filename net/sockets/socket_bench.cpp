// The library beside bare send and recv on loopback.
#include <benchmark/benchmark.h>
#include <sys/socket.h>

#include <thread>

#include "net/sockets/address.h"
#include "net/sockets/socket.h"

namespace zn {
namespace {

// One thread sends packets of range(0) bytes, the benchmark's receives them.
template <class Send, class Receive>
void transfer(benchmark::State& state, Send send_some, Receive receive_some) {
    const int listener = sock_open(0, kSockTcp, 2);
    sock_listen(listener, 0);
    SockAddr address;
    sock_addr_from_str(address, u"127.0.0.1");
    sock_setport(address, sock_port(listener));
    const int to = sock_open(0, kSockTcp, 2);
    sock_connect(to, address);
    const int from = sock_accept(listener, 2);
    const int size = static_cast<int>(state.range(0));
    std::thread sender([&] {
        const std::string packet(size, 'x');
        while (send_some(to, packet.data(), size) > 0) {
        }
    });
    std::string packet(size, 0);
    int64_t bytes = 0;
    for (auto _ : state) {
        for (int got = 0; got < size;) got += receive_some(from, packet.data() + got, size - got);
        bytes += size;
    }
    state.SetBytesProcessed(bytes);
    sock_close(from);
    sender.join();
    sock_close(to);
    sock_close(listener);
}

void Library(benchmark::State& state) {
    transfer(
        state, [](int s, const char* p, int n) { return sock_send(s, p, n); },
        [](int s, char* p, int n) { return sock_recv(s, p, n); });
}
BENCHMARK(Library)->Arg(1024)->Arg(65536)->UseRealTime();

void Bare(benchmark::State& state) {
    transfer(
        state, [](int s, const char* p, int n) { return send(s, p, n, MSG_NOSIGNAL); },
        [](int s, char* p, int n) { return recv(s, p, n, 0); });
}
BENCHMARK(Bare)->Arg(1024)->Arg(65536)->UseRealTime();

}  // namespace
}  // namespace zn

BENCHMARK_MAIN();
