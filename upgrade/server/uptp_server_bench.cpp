// Compares how fast an agent takes a package of 100 MB over loopback with how fast a bare socket's
// bytes go into a file.
#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "platform/files/paths.h"
#include "platform/windows/message.h"
#include "upgrade/messages/window_messages.h"
#include "upgrade/server/uptp_server.h"

namespace zn {
namespace {

constexpr size_t kSize = 100'000'000;

const std::vector<uint8_t>& package() {
    static const UptpPacket packet = [] {
        std::vector<uint8_t> body = package_head(u"a.zip", kSize);
        body.resize(body.size() + kSize, 'x');
        return uptp_packet(kUptpPackage, 0, body);
    }();
    return *packet;
}

int send_package(uint16_t port) {
    const int sock = socket(AF_INET, SOCK_STREAM, 0);
    const sockaddr_in address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
    connect(sock, reinterpret_cast<const sockaddr*>(&address), sizeof address);
    for (size_t sent = 0; sent < package().size();)
        sent += send(sock, package().data() + sent, package().size() - sent, 0);
    return sock;
}

void BM_Agent(benchmark::State& state) {
    platform::register_class(u"agent", 0, platform::kDefaultProc);
    const platform::HWND window =
        platform::create_window({u"agent", u"", 0, 0, {}, nullptr, 0, nullptr});
    UptpServer server;
    server.StartUp(window);
    server.SetSavePath(u"C:\\Downloaded");
    server.ChangePort(0);
    package();
    for (auto _ : state) {
        const int sock = send_package(server.GetPort());
        platform::MSG told;
        while (platform::get_message(told) && told.message != WM_ZNUPGREMOTE_COMPLETED) continue;
        server.EndUpgrade();
        close(sock);
        while (platform::get_message(told) && told.message != WM_ZNUPGREMOTE_DISCONNECTED) continue;
    }
}
BENCHMARK(BM_Agent)->Unit(benchmark::kMillisecond)->UseRealTime();

void BM_BareSocket(benchmark::State& state) {
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 1);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    package();
    for (auto _ : state) {
        std::thread sender([&] { close(send_package(ntohs(address.sin_port))); });
        const int sock = accept(listener, nullptr, nullptr);
        platform::FileBeside file(platform::native_path(u"C:\\bare"));
        char bytes[65536];
        for (ssize_t got; (got = recv(sock, bytes, sizeof bytes, 0)) > 0;)
            platform::write_all(file.fd(), {bytes, static_cast<size_t>(got)});
        file.put(true);
        close(sock);
        sender.join();
    }
    close(listener);
}
BENCHMARK(BM_BareSocket)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace zn
