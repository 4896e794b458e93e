// Asks the name servers for a host. The system's own call can wait half a minute when the name
// servers are silent, and nothing can end that wait. So each call runs on a thread of its own, and
// a caller who cannot wait any longer leaves that thread behind.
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

// Returns "192.168.1.64" for "192.168.001.064". Some devices show their address with such zeros,
// but the system reads a part that begins with a zero as an octal number, and finds another
// address.
std::string plain_host(const std::string& host);

// Returns at once, unless the system has no thread to spare. When `host` is an address in numbers,
// the answer is ready when this returns.
std::future<HostAnswer> ask_for_host(const std::string& host, int family = AF_UNSPEC,
                                     const char* port = nullptr);

// Waits up to 12 s for the answer. Calls `is_left` many times a second meanwhile, and gives up when
// that returns true.
HostAnswer look_up_host(const std::string& host, const std::function<bool()>& is_left,
                        int family = AF_UNSPEC, const char* port = nullptr);

}  // namespace platform
