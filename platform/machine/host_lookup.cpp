#include "platform/machine/host_lookup.h"

#include <arpa/inet.h>

#include "platform/kernel/make_thread.h"

namespace platform {
namespace {

HostAnswer answer_for(const std::string& host, int family, const std::string& port) {
    addrinfo wanted{};
    wanted.ai_family = family;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const int error =
        getaddrinfo(host.c_str(), port.empty() ? nullptr : port.c_str(), &wanted, &found);
    if (error != 0) return {error};
    return {0, {found, freeaddrinfo}};
}

bool is_number(const std::string& host) {
    in6_addr address;
    return inet_pton(AF_INET, host.c_str(), &address) == 1 ||
           inet_pton(AF_INET6, host.c_str(), &address) == 1;
}

}  // namespace

std::string plain_host(const std::string& host) {
    if (host.find_first_not_of("0123456789.") != host.npos) return host;
    std::string plain;
    for (size_t at = 0; at < host.size(); ++at) {
        const bool begins = plain.empty() || plain.back() == '.';
        const bool goes_on = at + 1 < host.size() && host[at + 1] != '.';
        if (host[at] != '0' || !begins || !goes_on) plain += host[at];
    }
    return plain;
}

std::future<HostAnswer> ask_for_host(const std::string& name, int family, const char* port) {
    const std::string host = plain_host(name);
    const auto answer = std::make_shared<std::promise<HostAnswer>>();
    const auto ask = [=, port = std::string(port ? port : "")] {
        answer->set_value(answer_for(host, family, port));
    };
    std::thread thread;
    if (is_number(host) || !make_thread(thread, ask)) {
        ask();
    } else {
        thread.detach();
    }
    return answer->get_future();
}

HostAnswer look_up_host(const std::string& host, const std::function<bool()>& is_left, int family,
                        const char* port) {
    constexpr int kMostLooks = 240,
                  kBetweenLooks = 50;  // ms; 12 s in all, in which the system asks three servers
    std::future<HostAnswer> answer = ask_for_host(host, family, port);
    for (int look = 0; look < kMostLooks; ++look) {
        if (answer.wait_for(std::chrono::milliseconds(kBetweenLooks)) == std::future_status::ready)
            return answer.get();
        if (is_left()) break;
    }
    return {};
}

}  // namespace platform
