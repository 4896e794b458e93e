// The link on the recorder's web page says which recorder is meant: "zorvane:" and the page's own
// origin. Any page of the world can send such a text, so nothing but a plain origin is taken.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace zn {

struct PageAddress {
    std::string host;
    std::string base;  // "http://192.168.0.10:12003", to which paths are added
};

std::optional<PageAddress> read_page_address(std::string_view link);

}  // namespace zn
