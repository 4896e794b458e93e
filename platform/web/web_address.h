// Asking a web server, as a browser would.
#pragma once

#include <functional>
#include <string>

namespace platform {

struct WebAnswer {
    int status = 0;       // 200 to 299 are good; 0 when no whole answer came
    std::string text;     // the first KiB of the answer's body
    std::string failure;  // why no whole answer came; never holds the login
    bool is_good() const { return status >= 200 && status < 300; }
};

// `address` begins with http:// or https://, whose certificates are checked. Name and password are
// sent to that host only; empty ones are not sent. It takes 30 seconds at most, or until
// `is_stopped` says so.
WebAnswer ask_web_address(const std::string& address, const std::string& user,
                          const std::string& password, const std::function<bool()>& is_stopped);

}  // namespace platform
