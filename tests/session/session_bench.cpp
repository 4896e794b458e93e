// A call that waits for the real recorder, compared with a bare exchange of as many bytes; and what
// a session costs while nothing happens.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "tests/session/logged_in.h"

namespace zntest {
namespace {

void call_to_recorder(benchmark::State& state) {
    RealRecorder recorder;
    ZnSession session;
    session.SetType(kSessionRecorder);
    if (!recorder.Start() || !log_in(session, recorder)) return state.SkipWithError("no recorder");
    ZNVER version;
    for (auto _ : state) {
        if (!session.GetSyncSvrVer(&version)) return state.SkipWithError("no answer");
    }
}
BENCHMARK(call_to_recorder)->UseRealTime()->Iterations(20'000)->Unit(benchmark::kMicrosecond);

void bare_exchange(benchmark::State& state) {
    Peer peer;
    const int socket = sock_open(0, kSockTcp, 0);
    sock_connect(socket, peer.address().c_str());
    peer.accept();
    std::thread answering([&] {
        while (peer.request().code == kPkGetSvrVer) peer.answer(kPkGetSvrVer, write_body(ZNVER{}));
    });
    const PacketBytes request = make_packet(kPkGetSvrVer);
    uint8_t answer[sizeof(PK_HDR) + sizeof(ZNVER)];
    for (auto _ : state) {
        sock_send(socket, request.data(), request.size());
        while (sock_recv(socket, answer, sizeof answer) == 0) {
        }
    }
    sock_close(socket);
    answering.join();
}
BENCHMARK(bare_exchange)->UseRealTime()->Iterations(20'000)->Unit(benchmark::kMicrosecond);

// Counts how often the session's threads wake up. In this time the session sends two pings. The
// sleep of the measuring thread itself is not counted.
void idle_for_25_seconds(benchmark::State& state) {
    const auto sleeps = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_nvcsw;
    };
    Peer peer;
    ZnSession session;
    session.SetType(kSessionRecorder);
    peer.connect(session);
    for (auto _ : state) {
        const long before = sleeps();
        std::this_thread::sleep_for(std::chrono::seconds(25));
        state.counters["wake-ups"] = sleeps() - before - 1;
    }
}
BENCHMARK(idle_for_25_seconds)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace zntest
