#include "programs/webctl/page_address.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

namespace zn {
namespace {

bool is_host(std::string_view text) {
    constexpr std::string_view kAllowed =
        "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789.-_";
    constexpr size_t kLongest = 253;  // no host name can be longer
    return !text.empty() && text.size() <= kLongest &&
           text.find_first_not_of(kAllowed) == text.npos;
}

bool is_port(std::string_view text) {
    uint16_t port = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), port);
    return error == std::errc() && end == text.end() && port != 0;
}

}  // namespace

std::optional<PageAddress> read_page_address(std::string_view link) {
    constexpr std::string_view kScheme = "zorvane:", kProtocol = "http://";
    if (!link.starts_with(kScheme)) return std::nullopt;
    const std::string_view base = link.substr(kScheme.size());
    if (!base.starts_with(kProtocol)) return std::nullopt;
    const std::string_view origin = base.substr(kProtocol.size());
    const size_t colon = std::min(origin.find(':'), origin.size());
    const std::string_view host = origin.substr(0, colon);
    if (!is_host(host) || (colon < origin.size() && !is_port(origin.substr(colon + 1))))
        return std::nullopt;
    return PageAddress{std::string(host), std::string(base)};
}

}  // namespace zn
