#include "platform/text/login_text.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

namespace platform {
namespace {

bool is_port(std::string_view text) {
    uint16_t port = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), port);
    return error == std::errc() && end == text.end();
}

// `text` is the part of an address in front of its first "#", "/" or "?", and `next` is that
// character. True if `text` contains the host, like "cam:80" in "http://cam:80/?to=a@b". False if
// `text` ends within the password, like "ann:a" in "http://ann:a/b@cam".
bool is_host(std::string_view text, char next) {
    const size_t colon = text.find(':', text.starts_with('[') ? text.find(']') : 0);
    if (colon == text.npos) return true;
    // Nobody ends a camera's address with a "#" and more text, because that text is never sent to
    // the camera. So a "#" after a colon belongs to the password.
    return next != '#' && (is_port(text.substr(colon + 1)) || text.find('@') != text.npos);
}

}  // namespace

std::string with_escaped_login(std::string address) {
    const size_t mark = address.find("://");
    const size_t start = mark == address.npos ? 0 : mark + 3, at = address.rfind('@');
    const size_t first = address.find_first_of("#/?", start);
    if (at == address.npos || first > at) return address;
    if (is_host(std::string_view(address).substr(start, first - start), address[first])) {
        return address;
    }
    std::string login;
    for (const char c : address.substr(start, at - start)) {
        login += c == '#' ? "%23" : c == '/' ? "%2F" : c == '?' ? "%3F" : std::string(1, c);
    }
    return address.replace(start, at - start, login);
}

}  // namespace platform
