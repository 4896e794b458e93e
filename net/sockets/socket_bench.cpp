// Compares the speed of the library with that of bare send and recv, on loopback.
#include <benchmark/benchmark.h>
#include <sys/socket.h>

#include <algorithm>
#include <string>
#include <thread>
#include <vector>

#include "common/time/clocks.h"
#include "net/sockets/address.h"
#include "net/sockets/socket.h"

namespace zn {
namespace {

using SendCall = int (*)(int sock, const char* data, int size);
using ReceiveCall = int (*)(int sock, char* data, int size);

// A connection on which a thread sends packets until the connection is closed.
class Line {
 public:
    Line(int packet_size, SendCall send_some, ReceiveCall receive_some)
        : receive_some_(receive_some), packet_(packet_size, 'x') {
        const int listener = sock_open(0, kSockTcp, 2);
        sock_listen(listener, 0);
        SockAddr address;
        sock_addr_from_str(address, u"127.0.0.1");
        sock_setport(address, sock_port(listener));
        to_ = sock_open(0, kSockTcp, 2);
        sock_connect(to_, address);
        from_ = sock_accept(listener, 2);
        sock_close(listener);
        sender_ = std::thread([this, send_some, packet = packet_] {
            while (send_some(to_, packet.data(), static_cast<int>(packet.size())) >= 0) {
            }
        });
    }
    ~Line() {
        sock_close(from_);
        sender_.join();
        sock_close(to_);
    }

    // Receives `bytes` and returns how many nanoseconds that took.
    int64_t take(int64_t bytes) {
        const int64_t start = hqtime_now_ns();
        const int size = static_cast<int>(packet_.size());
        for (int64_t left = bytes; left > 0; left -= size) {
            for (int got = 0; got < size;)
                got += receive_some_(from_, packet_.data() + got, size - got);
        }
        return hqtime_now_ns() - start;
    }

 private:
    const ReceiveCall receive_some_;
    std::string packet_;
    int to_, from_;
    std::thread sender_;
};

// Measures the library and the bare calls in turns, so that other load on the machine slows both.
void Transfer(benchmark::State& state) {
    constexpr int64_t kBytes = 32 << 20;
    const int size = static_cast<int>(state.range(0));
    Line library(
        size, [](int s, const char* p, int n) { return sock_send(s, p, n); },
        [](int s, char* p, int n) { return sock_recv(s, p, n); });
    Line bare(
        size,
        [](int s, const char* p, int n) { return static_cast<int>(send(s, p, n, MSG_NOSIGNAL)); },
        [](int s, char* p, int n) { return std::max(0, static_cast<int>(recv(s, p, n, 0))); });
    std::vector<double> ratios;
    for (auto _ : state) {
        const int64_t ns = library.take(kBytes);
        state.SetIterationTime(ns / 1e9);
        ratios.push_back(static_cast<double>(bare.take(kBytes)) / ns);
    }
    std::ranges::sort(ratios);
    state.SetBytesProcessed(state.iterations() * kBytes);
    state.counters["of_bare_throughput"] = ratios[ratios.size() / 2];
}
BENCHMARK(Transfer)->Arg(1024)->Arg(65536)->Iterations(150)->UseManualTime();

}  // namespace
}  // namespace zn

BENCHMARK_MAIN();
