// What every request to a web server begins with. For this folder only.
#pragma once

#include <curl/curl.h>

#include <functional>
#include <memory>
#include <string>

namespace platform {

using WebRequest = std::unique_ptr<CURL, decltype(&curl_easy_cleanup)>;

// A request that follows redirections, but only to one of `protocols` ("http,https"). It ends when
// `is_stopped`, which must live as long and is asked every second at least, returns true. Null when
// there is no memory.
WebRequest new_web_request(const std::string& address, const char* protocols,
                           const std::function<bool()>& is_stopped);

}  // namespace platform
