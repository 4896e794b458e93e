#include "net/ddns/update_client.h"

#include <string.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

#include "common/text/copy_text.h"
#include "net/ddns/program.h"
#include "net/sockets/address.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

enum Request { kOnline = 100, kOffline = 101, kIdle = 102 };
enum Status { kNothingSent = 0, kIsOnline = 200, kIsOffline = 201 };

#pragma pack(push, 1)
struct UpdatePacket {
    int32_t one = 1;
    char id[16] = {};
    int32_t zero = 0;
    int32_t one_too = 1;
    int32_t zero_too = 0;
    int32_t one_again = 1;
    int32_t offline = 0;
    uint32_t address = 0;  // 1.2.3.4 is 0x01020304
    char password[16] = {};
    char rest[52] = {};
};
#pragma pack(pop)
static_assert(sizeof(UpdatePacket) == 112);

template <size_t N>
std::u16string_view text_of(const char16_t (&field)[N]) {
    const std::u16string_view all(field, N);
    return all.substr(0, all.find(u'\0'));
}

template <size_t N>
void put_narrow(char (&field)[N], std::u16string_view text, size_t room) {
    const std::string narrow = platform::to_utf8(text);
    platform::cut_utf8(narrow, room).copy(field, room);
}

class UpdateClient {
 public:
    static UpdateClient& instance() {
        static UpdateClient client;
        return client;
    }

    ~UpdateClient() { disconnect(); }

    void forget() {
        const std::lock_guard guard(mutex_);
        setting_ = {};
        last_address_ = 0;
        online_updates_ = 0;
    }

    DDnsSetting_tag setting() {
        const std::lock_guard guard(mutex_);
        return setting_;
    }

    int setup(const DDnsSetting_tag& given) {
        disconnect();  // the goodbye goes to the server that knows us, under the old id
        {
            const std::lock_guard guard(mutex_);
            if (given.id[0]) put_text(setting_.id, text_of(given.id));
            if (given.password[0]) put_text(setting_.password, text_of(given.password));
            if (given.server[0]) put_text(setting_.server, text_of(given.server));
            const bool all = given.id[0] && given.password[0] && given.server[0] &&
                             given.server_port && given.client_port && given.refresh_seconds;
            take_number(setting_.server_port, given.server_port, all, kDdnsServerPort);
            take_number(setting_.client_port, given.client_port, all, kDdnsClientPort);
            take_number(setting_.refresh_seconds, given.refresh_seconds, all, kDdnsRefreshSeconds);
        }
        return connect();
    }

    int connect() {
        const std::lock_guard guard(mutex_);
        if (!is_complete()) return 0;
        if (thread_.joinable()) return 1;
        request_ = kIdle;
        running_ = platform::make_thread(thread_, [this] { run(); });
        return running_;
    }

    void disconnect() {
        std::thread ending;
        {
            const std::lock_guard guard(mutex_);
            if (!thread_.joinable()) return;
            request_ = kOffline;
            running_ = false;
            changed_.notify_all();
            ending.swap(thread_);
        }
        ending.join();
    }

    // Returns when the client's thread has seen the request.
    void ask(Request request) {
        std::unique_lock lock(mutex_);
        request_ = request;
        if (!running_) return;
        const uint64_t before = passes_;
        asked_ = true;
        changed_.notify_all();
        changed_.wait(lock, [&] { return passes_ != before || !running_; });
    }

    int status() {
        const std::lock_guard guard(mutex_);
        return status_;
    }

 private:
    using Clock = std::chrono::steady_clock;  // steady, because the PC's clock may be set back

    static void take_number(uint32_t& field, uint32_t given, bool all, uint32_t default_value) {
        field = given ? given : all ? field : default_value;
    }

    bool is_complete() const {
        return setting_.id[0] && setting_.password[0] && setting_.server[0] &&
               setting_.server_port && setting_.client_port && setting_.refresh_seconds;
    }

    void run() {
        const int sock = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        std::unique_lock lock(mutex_);
        for (;;) {
            changed_.wait_for(lock, std::chrono::milliseconds(100),
                              [&] { return asked_ || !running_; });
            asked_ = false;
            update(sock);
            ++passes_;
            changed_.notify_all();
            // Ends only now, because the last update tells the server that the PC goes offline.
            if (!running_) break;
        }
        close(sock);
    }

    void update(int sock) {
        if ((request_ != kOnline && request_ != kOffline) || !is_due()) return;
        const bool sent = send_packet(sock);
        if (sent && request_ == kOnline) {
            ++online_updates_;
            last_update_ = Clock::now();
            status_ = kIsOnline;
        } else if (status_ == kIsOnline) {
            status_ = kIsOffline;
        }
    }

    bool send_packet(int sock) const {
        SockAddr server;
        if (!sock_addr_from_str(server, setting_.server)) return false;
        sock_setport(server, static_cast<uint16_t>(setting_.server_port));
        UpdatePacket packet;
        put_narrow(packet.id, text_of(setting_.id), sizeof packet.id - 1);
        put_narrow(packet.password, text_of(setting_.password), sizeof packet.password);
        packet.offline = request_ == kOffline;
        packet.address = ntohl(sock_hostaddr());
        return sendto(sock, &packet, sizeof packet, MSG_NOSIGNAL,
                      reinterpret_cast<sockaddr*>(&server), sizeof server) == sizeof packet;
    }

    // The first three updates after ddns_init are sent one right after the other. Later, one is
    // sent when the client goes online, after each interval, and for each new address.
    bool is_due() {
        if (request_ == kOffline) return status_ == kIsOnline;
        const std::chrono::seconds interval(setting_.refresh_seconds);
        if (status_ != kIsOnline || Clock::now() - last_update_ >= interval) return true;
        const uint32_t address = sock_hostaddr();
        if (address == last_address_) return online_updates_ <= 2;
        last_address_ = address;
        return true;
    }

    std::mutex mutex_;  // guards everything below
    std::condition_variable changed_;
    DDnsSetting_tag setting_{};
    std::thread thread_;
    bool running_ = false;
    bool asked_ = false;
    uint64_t passes_ = 0;
    Request request_ = kIdle;
    Status status_ = kNothingSent;
    Clock::time_point last_update_;
    uint32_t last_address_ = 0;
    int online_updates_ = 0;
};

int copy_text(std::u16string_view from, char16_t* to) {
    to[from.copy(to, from.size())] = 0;
    return static_cast<int>(from.size());
}

}  // namespace

int ddns_init(const char16_t* application) {
    UpdateClient::instance().forget();
    if (application && *application) ddns_set_application(application);
    return 1;
}

int ddns_setup(const DDnsSetting_tag* setting) {
    return setting && UpdateClient::instance().setup(*setting);
}

int ddns_setup(const char16_t* id, const char16_t* password, const char16_t* server,
               uint32_t server_port, uint32_t client_port, uint32_t refresh_seconds) {
    DDnsSetting_tag setting{};
    put_text(setting.id, id ? id : u"");
    put_text(setting.password, password ? password : u"");
    put_text(setting.server, server ? server : u"");
    setting.server_port = server_port;
    setting.client_port = client_port;
    setting.refresh_seconds = refresh_seconds;
    return ddns_setup(&setting);
}

int ddns_connect() { return UpdateClient::instance().connect(); }

int ddns_disconnect() {
    UpdateClient::instance().disconnect();
    return 1;
}

int ddns_req_online() {
    UpdateClient::instance().ask(kOnline);
    return 1;
}

int ddns_req_offline() {
    UpdateClient::instance().ask(kOffline);
    return 1;
}

int ddns_get_current_status() { return UpdateClient::instance().status(); }

int ddns_get_id(char16_t* text) {
    return copy_text(text_of(UpdateClient::instance().setting().id), text);
}
int ddns_get_pass(char16_t* text) {
    return copy_text(text_of(UpdateClient::instance().setting().password), text);
}
int ddns_get_srv_ip(char16_t* text) {
    return copy_text(text_of(UpdateClient::instance().setting().server), text);
}
uint32_t ddns_get_srv_port() { return UpdateClient::instance().setting().server_port; }
uint32_t ddns_get_clt_port() { return UpdateClient::instance().setting().client_port; }
uint32_t ddns_get_refresh_time() { return UpdateClient::instance().setting().refresh_seconds; }

int ddns_get_setup(DDnsSetting_tag* setting) {
    if (!setting) return -1;
    *setting = UpdateClient::instance().setting();
    return sizeof *setting;
}

}  // namespace zn
