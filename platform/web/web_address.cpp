#include "platform/web/web_address.h"

#include <algorithm>

#include "platform/web/request.h"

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
                          const std::string& password, const std::function<bool()>& is_stopped) {
    const WebRequest owned = new_web_request(address, "http,https", is_stopped);
    WebAnswer answer;
    if (!owned) return answer.failure = "out of memory", answer;
    CURL* const request = owned.get();
    curl_easy_setopt(request, CURLOPT_TIMEOUT, kSeconds);
    // A dynamic DNS service notes the address that asks it, and this must be an IPv4 address, since
    // that is how recorders are reached.
    curl_easy_setopt(request, CURLOPT_IPRESOLVE, CURL_IPRESOLVE_V4);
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
