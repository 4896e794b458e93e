// What the tests of the web page and its program share.
#pragma once

#include <cstdint>
#include <string>

namespace zntest {

// Sends a request to a port of this PC. Returns the whole answer, or "" when nothing listens there.
std::string ask_web(uint16_t port, const std::string& method_and_path,
                    const std::string& body = "");

// `file` is a native path.
std::string content_of(const std::string& file);

}  // namespace zntest
