// Carries speech from one PC to others, and shows how a program uses audio/stream.
//
//     zntalk speak PORT                          offers this PC's microphone
//     zntalk listen HOST PORT [HOST PORT]...     plays the microphones of other PCs
//
// Both say once a second how many frames have come and gone, and how loud it is.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "audio/stream/capture_manager.h"
#include "audio/stream/play_manager.h"
#include "net/sockets/address.h"
#include "platform/text/utf.h"

namespace {

constexpr int kMostListeners = 200;

void print_each_second(const zn::CStreamManagerBase& manager, const auto& loudness) {
    for (;;) {
        sleep(1);
        const auto [come, gone] = manager.GetFrameCount();
        printf("come %u, gone %u, loud", come, gone);
        for (const int peak : loudness()) printf(" %d", std::abs(peak));
        printf("\n");
        fflush(stdout);
    }
}

int speak(int port) {
    zn::CAudioStreamCaptureManager talker;
    if (port <= 0 || !talker.Create(kMostListeners, port)) {
        fprintf(stderr, "Port %d can't be had.\n", port);
        return 1;
    }
    if (!talker.CaptureStart()) {
        fprintf(stderr, "There is no microphone.\n");
        return 1;
    }
    print_each_second(talker, [&] { return std::vector{talker.GetAPValue()}; });
    return 0;
}

// The listener knows each talker by his address.
std::string address_of(const char* host) {
    zn::SockAddr address;
    char16_t text[16];
    zn::sock_addrbyname(address, platform::to_utf16(host).c_str());
    zn::sock_addr_to_str(address, text);
    return platform::to_utf8(text);
}

int listen(int count, char** hosts_and_ports) {
    zn::CAudioStreamPlayManager listener;
    if (!listener.Create(count / 2, nullptr)) {
        fprintf(stderr, "There is no sound card.\n");
        return 1;
    }
    std::vector<std::string> peers;
    for (int i = 0; i < count; i += 2) {
        if (!listener.CreatePlayer(hosts_and_ports[i], atoi(hosts_and_ports[i + 1]))) {
            fprintf(stderr, "%s %s does not answer.\n", hosts_and_ports[i], hosts_and_ports[i + 1]);
            return 1;
        }
        peers.push_back(address_of(hosts_and_ports[i]));
    }
    print_each_second(listener, [&] {
        std::vector<int> peaks;
        for (const std::string& peer : peers) peaks.push_back(listener.GetAPValue(peer));
        return peaks;
    });
    return 0;
}

}  // namespace

int main(int argc, char** argv) {
    const std::string what = argc > 1 ? argv[1] : "";
    if (!zn::CStreamManagerBase::CreateAudioDll("TwAudio")) {
        fprintf(stderr, "The sound library is missing.\n");
        return 1;
    }
    if (what == "speak" && argc == 3) return speak(atoi(argv[2]));
    if (what == "listen" && argc >= 4 && argc % 2 == 0) return listen(argc - 2, argv + 2);
    fprintf(stderr, "zntalk speak PORT\nzntalk listen HOST PORT [HOST PORT]...\n");
    return 2;
}
