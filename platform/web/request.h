// What every request to a web server begins with. For this folder only.
#pragma once

#include <curl/curl.h>

#include <memory>
#include <string>

namespace platform {

using WebRequest = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;

// Follows a server that sends it elsewhere, by the same protocols ("http,https") only. Null when
// there is no memory.
WebRequest new_web_request(const std::string& address, const char* protocols);

}  // namespace platform
