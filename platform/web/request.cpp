#include "platform/web/request.h"

namespace platform {

WebRequest new_web_request(const std::string& address, const char* protocols) {
    static const bool ready = curl_global_init(CURL_GLOBAL_DEFAULT) == 0;
    WebRequest request(ready ? curl_easy_init() : nullptr, curl_easy_cleanup);
    if (!request) return request;
    CURL* const curl = request.get();
    curl_easy_setopt(curl, CURLOPT_URL, address.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, protocols);
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, protocols);
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_USERAGENT, "Zorvane");  // some services refuse nameless ones
    return request;
}

}  // namespace platform
