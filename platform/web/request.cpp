#include "platform/web/request.h"

namespace platform {

static int ask_whether_stopped(void* is_stopped, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return (*static_cast<const std::function<bool()>*>(is_stopped))();
}

WebRequest new_web_request(const std::string& address, const char* protocols,
                           const std::function<bool()>& is_stopped) {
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
    curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, ask_whether_stopped);
    curl_easy_setopt(curl, CURLOPT_XFERINFODATA, &is_stopped);
    // Otherwise the end of a request would wait for a silent name server.
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(curl, CURLOPT_USERAGENT, "Zorvane");  // some services refuse nameless ones
    return request;
}

}  // namespace platform
