// What every request to a web server begins with. For this folder only.
#pragma once

#include <curl/curl.h>

#include <functional>
#include <memory>
#include <string>

namespace platform {

using WebRequest = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;

// Follows a server that sends it elsewhere, by the same protocols ("http,https") only. It ends as
// soon as `is_stopped` says so, which lives as long and is asked every second at least. Null when
// there is no memory.
WebRequest new_web_request(const std::string& address, const char* protocols,
                           const std::function<bool()>& is_stopped);

}  // namespace platform
