#include "net/discovery/host_seeker.h"

#include <stdlib.h>
#include <string.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <string_view>
#include <thread>

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "net/sockets/address.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/format.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr char16_t kGroup[] = u"234.235.236.237";
constexpr std::string_view kFound = "hsp_rsp_ok,";
constexpr std::string_view kOtherSize = "hsp_rsp_fail";
constexpr int kLargestRecord = 65'000;  // an answer is one datagram

// A socket that is closed with the object.
class Socket {
 public:
    Socket(uint16_t port, uint32_t kind, uint32_t flags) : sock_(sock_open(port, kind, flags)) {}
    ~Socket() { sock_close(sock_); }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;
    operator int() const { return sock_; }

 private:
    const int sock_;
};

bool join_group(int sock, uint16_t port) {
    SockAddr group;
    if (!sock_addr_from_str(group, kGroup)) return false;
    sock_setport(group, port);
    return sock_connect(sock, group);
}

bool ask(uint16_t site_port, uint16_t reply_port, int record_size) {
    const Socket sock(0, kSockMulticast, 0);
    if (sock < 0 || !join_group(sock, site_port)) return false;
    SockAddr own{};
    own.sin_addr.s_addr = sock_hostaddr();
    char16_t address[16];
    sock_addr_to_str(own, address);
    const std::string request =
        platform::format("hsp_req,%ls:%d,%d", address, reply_port, record_size);
    return sock_send(sock, request.data(), static_cast<int>(request.size())) > 0;
}

struct Site {
    Site(uint16_t port, const void* record, int size)
        : sock(port, kSockMulticast, 1), record(static_cast<const char*>(record), size) {}

    void run() {
        while (!stop) {
            SockSet readable;
            readable.add(sock);
            if (sock_select(&readable, nullptr, nullptr, 200) <= 0) continue;
            char request[1024];
            const int got = sock_recv(sock, request, sizeof request - 1);
            if (got <= 0) continue;
            request[got] = 0;
            answer(request);
            // Answers at most five times a second, so that nobody can flood another host by naming
            // that host's address in requests.
            thr_sleep_ms(200);
        }
    }

    void answer(const char* request) const {
        char host[256];
        int size = 0;
        if (platform::scan(request, "hsp_req,%[^,],%d", &host, &size) != 2) return;
        SockAddr searcher;
        if (!sock_addrbyname(searcher, platform::to_utf16(host).c_str(),
                             [this] { return stop.load(); }))
            return;
        std::string text(size == static_cast<int>(record.size()) ? kFound : kOtherSize);
        if (text == kFound) text += record;
        const int reply = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        if (reply < 0) return;
        sendto(reply, text.data(), text.size(), MSG_NOSIGNAL,
               reinterpret_cast<sockaddr*>(&searcher), sizeof searcher);
        close(reply);
    }

    const Socket sock;
    const std::string record;
    std::atomic<bool> stop = false;
    std::thread thread;
};

}  // namespace

void* hostseeker_scan(uint16_t site_port, uint16_t reply_port, int record_size, int& count,
                      int64_t timeout_ms) {
    count = 0;
    if (record_size < 0 || record_size > kLargestRecord) return nullptr;
    // Binds the port before asking, because the first answer may come at once.
    const Socket replies(reply_port, kSockUdp, 1);
    if (replies < 0 || !ask(site_port, reply_port ? reply_port : sock_port(replies), record_size)) {
        return nullptr;
    }
    std::string records;
    int64_t last = hqtime_now_ms();
    for (;;) {
        const int64_t left = last + timeout_ms - hqtime_now_ms();
        SockSet readable;
        readable.add(replies);
        if (left < 0 || sock_select(&readable, nullptr, nullptr, left) <= 0) break;
        std::string answer(kFound.size() + record_size + 1024, 0);
        const int got = sock_recv(replies, answer.data(), static_cast<int>(answer.size()));
        if (got < static_cast<int>(kFound.size()) + record_size || !answer.starts_with(kFound))
            continue;
        last = hqtime_now_ms();
        records.append(answer, kFound.size(), record_size);
        ++count;
    }
    void* const block = count ? malloc(records.size() + 1) : nullptr;
    if (!block) return count = 0, nullptr;
    return memcpy(block, records.data(), records.size());
}

Param hostsite_open(uint16_t site_port, const void* record, int record_size) {
    if (!record || record_size < 0 || record_size > kLargestRecord) return 0;
    auto site = std::make_unique<Site>(site_port, record, record_size);
    if (site->sock < 0 || !join_group(site->sock, site_port)) return 0;
    if (!platform::make_thread(site->thread, [own = site.get()] { own->run(); })) return 0;
    return reinterpret_cast<Param>(site.release());
}

void hostsite_close(Param handle) {
    const std::unique_ptr<Site> site(reinterpret_cast<Site*>(handle));
    if (!site) return;
    site->stop = true;
    site->thread.join();
}

}  // namespace zn
