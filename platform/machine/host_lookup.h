// Asks the name servers for a host. The system's own call waits half a minute for a silent one, and
// nothing can end that. So each call has a thread of its own, which owns nothing else: a caller who
// cannot wait any longer leaves it behind.
#pragma once

#include <netdb.h>

#include <functional>
#include <future>
#include <memory>
#include <string>

namespace platform {

struct HostAnswer {
    int error = EAI_AGAIN;  // of getaddrinfo(); EAI_AGAIN: no name server answers
    std::shared_ptr<const addrinfo> addresses = {};
};

// "192.168.1.64" for "192.168.001.064", as some devices show theirs: the system takes a part that
// begins with a zero for an octal number, which is another address.
std::string plain_host(const std::string& host);

// Returns at once, unless the system has no thread to spare. When `host` is an address in numbers,
// the answer is ready then.
std::future<HostAnswer> ask_for_host(const std::string& host, int family = AF_UNSPEC,
                                     const char* port = nullptr);

// Waits for the answer, at most 12 s and only until `is_left` returns true, which is asked all the
// time.
HostAnswer look_up_host(const std::string& host, const std::function<bool()>& is_left,
                        int family = AF_UNSPEC, const char* port = nullptr);

}  // namespace platform
