#include "platform/web/web_address.h"

#include <curl/curl.h>

#include <memory>

namespace platform {
namespace {

constexpr size_t kLongestText = 1024;
constexpr long kSeconds = 30;

size_t keep(char* bytes, size_t, size_t count, void* text) {
    auto& kept = *static_cast<std::string*>(text);
    kept.append(bytes, std::min(count, kLongestText - kept.size()));
    return count;
}

}  // namespace

WebAnswer ask_web_address(const std::string& address, const std::string& user,
                          const std::string& password) {
    static const bool ready = curl_global_init(CURL_GLOBAL_DEFAULT) == 0;
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(
        ready ? curl_easy_init() : nullptr, curl_easy_cleanup);
    WebAnswer answer;
    if (!curl) return answer.failure = "out of memory", answer;
    CURL* const request = curl.get();
    curl_easy_setopt(request, CURLOPT_URL, address.c_str());
    curl_easy_setopt(request, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(request, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(request, CURLOPT_TIMEOUT, kSeconds);
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_USERAGENT, "Zorvane");  // some services refuse nameless ones
    if (!user.empty() || !password.empty()) {
        curl_easy_setopt(request, CURLOPT_HTTPAUTH, CURLAUTH_BASIC);
        curl_easy_setopt(request, CURLOPT_USERNAME, user.c_str());
        curl_easy_setopt(request, CURLOPT_PASSWORD, password.c_str());
    }
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, keep);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &answer.text);
    const CURLcode result = curl_easy_perform(request);
    if (result != CURLE_OK) {
        answer.failure = curl_easy_strerror(result);
        return answer;
    }
    long status = 0;
    curl_easy_getinfo(request, CURLINFO_RESPONSE_CODE, &status);
    answer.status = static_cast<int>(status);
    return answer;
}

}  // namespace platform
