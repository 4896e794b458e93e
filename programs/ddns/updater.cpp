#include "programs/ddns/updater.h"

#include <linux/netlink.h>
#include <linux/rtnetlink.h>
#include <poll.h>
#include <string.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

#include "common/log/log_folder.h"
#include "common/time/clocks.h"
#include "net/ddns/update_client.h"
#include "net/sockets/address.h"
#include "platform/text/utf.h"
#include "platform/web/web_address.h"

namespace zn {
namespace {

constexpr int kOnline = 200;  // of ddns_get_current_status

int listen_for_addresses() {
    const int socket = ::socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE);
    sockaddr_nl groups{};
    groups.nl_family = AF_NETLINK;
    groups.nl_groups = RTMGRP_IPV4_IFADDR;
    if (socket >= 0) bind(socket, reinterpret_cast<const sockaddr*>(&groups), sizeof groups);
    return socket;
}

void empty(int fd) {
    char news[4096];
    while (read(fd, news, sizeof news) > 0) {
    }
}

// "example.org:81" of "https://name:password@example.org:81/update?key=…"
std::string host_of(const std::string& address) {
    const size_t begin = address.find("//") + 2;
    const std::string site = address.substr(begin, address.find_first_of("/?#", begin) - begin);
    return site.substr(site.rfind('@') + 1);
}

std::string first_line(std::string text) {
    text.resize(std::min({text.size(), text.find_first_of("\r\n"), size_t{100}}));
    std::erase_if(text, [](unsigned char c) { return c < ' ' || c == 0x7F; });
    return text;
}

}  // namespace

Updater::Updater(std::function<cfgSET_DDNS()> settings)
    : settings_(std::move(settings)),
      asked_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)),
      addresses_(listen_for_addresses()),
      thread_(&Updater::Run, this) {}

Updater::~Updater() {
    ending_ = true;
    Refresh();
    thread_.join();
    ddns_disconnect();
    close(asked_);
    if (addresses_ >= 0) close(addresses_);
}

void Updater::Refresh() { eventfd_write(asked_, 1); }

void Updater::Run() {
    while (!ending_) {
        const cfgSET_DDNS settings = settings_();
        const uint32_t address = sock_hostaddr();
        uint32_t pause = settings.uRefreshTime ? settings.uRefreshTime : kDdnsRefreshSeconds;
        // After a power cut, the PC may be up before its internet connection, so it tries again
        // soon.
        if (!Update(settings)) pause = std::min(pause, kDdnsRefreshSeconds);
        const int64_t due = hqtime_now_ms() + pause * int64_t{1000};
        pollfd news[] = {{asked_, POLLIN, 0}, {addresses_, POLLIN, 0}};
        for (;;) {
            const int64_t left = std::min<int64_t>(due - hqtime_now_ms(), INT32_MAX);
            if (left <= 0 || poll(news, 2, static_cast<int>(left)) < 0) break;
            eventfd_t asked;
            if (eventfd_read(asked_, &asked) == 0) break;
            if (addresses_ >= 0) empty(addresses_);
            if (sock_hostaddr() != address) break;
        }
    }
}

bool Updater::Update(const cfgSET_DDNS& settings) {
    // Settings that can't be read look switched off, too. So this doesn't sign the PC off: the
    // service keeps what it was told last.
    if (!settings.bsyncStart) return true;
    const std::string address = platform::to_utf8(settings.szHostAddr.c_str());
    const bool is_web = address.starts_with("http://") || address.starts_with("https://");
    if (!is_web && !address.empty()) return AskServer(settings, address);
    ddns_disconnect();
    return !is_web || AskWebService(settings, address);
}

bool Updater::AskWebService(const cfgSET_DDNS& settings, const std::string& address) {
    const platform::WebAnswer answer =
        platform::ask_web_address(address, platform::to_utf8(settings.szAccountId.c_str()),
                                  platform::to_utf8(settings.szPassword.c_str()), is_ending_);
    const std::string host = host_of(address);
    // Reports the answer's text, too: with the status 200, a service says "good", but also
    // "badauth".
    const std::string said = first_line(answer.text);
    if (!answer.status) {
        Tell(kLogCritical, host + " does not answer: " + answer.failure);
    } else if (answer.is_good()) {
        Tell(kLogNormal, host + " answers: " + said);
    } else {
        Tell(kLogCritical,
             host + " refuses the update (" + std::to_string(answer.status) + "): " + said);
    }
    constexpr int kServerFails = 500;
    return answer.status && answer.status < kServerFails;
}

// Once it has its settings, the built-in client tells the server by itself: at intervals, and when
// the PC's address changes.
bool Updater::AskServer(const cfgSET_DDNS& settings, const std::string& host) {
    DDnsSetting_tag setting{};
    const std::u16string id = settings.szAccountId.c_str(), password = settings.szPassword.c_str();
    SockAddr server;
    if (!sock_addrbyname(server, settings.szHostAddr.c_str(), is_ending_)) {
        Tell(kLogCritical, host + " has no address.");
        return false;
    }
    if (platform::to_utf8(id).size() >= std::size(setting.id) ||
        password.size() >= std::size(setting.password)) {
        Tell(kLogCritical, "Accounts at " + host +
                               " have at most 15 characters, and passwords 9. Nothing was sent.");
        return true;
    }
    DDnsSetting_tag now{};
    ddns_get_setup(&now);
    id.copy(setting.id, id.size());
    password.copy(setting.password, password.size());
    sock_addr_to_str(server, setting.server);
    setting.server_port = settings.uServerPort ? settings.uServerPort : kDdnsServerPort;
    setting.client_port = settings.uClientPort ? settings.uClientPort : kDdnsClientPort;
    setting.refresh_seconds = settings.uRefreshTime ? settings.uRefreshTime : kDdnsRefreshSeconds;
    const std::string goes_on = "This PC's address goes to " + host + ".";
    if (memcmp(&now, &setting, sizeof now) == 0 && ddns_get_current_status() == kOnline)
        return Tell(kLogNormal, goes_on), true;
    // Signs off with the old account first, and then clears it, so that nothing of it stays in the
    // new one.
    ddns_disconnect();
    ddns_init(nullptr);
    if (ddns_setup(&setting)) {
        ddns_req_online();
        Tell(kLogNormal, goes_on);
    } else {
        Tell(kLogCritical, "The account for " + host + " is not complete.");
    }
    return true;
}

void Updater::Tell(LogLevel level, const std::string& news) {
    if (news == told_ || ending_) return;  // ending has broken off the request: that is no failure
    told_ = news;
    fprintf(stderr, "Dynamic DNS: %s\n", news.c_str());
    log_.SetDir(event_log_folder().c_str());
    log_.out(level, kLogNetwork, u"[Dynamic DNS] %s", platform::to_utf16(news));
}

}  // namespace zn
