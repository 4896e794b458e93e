#include "platform/web/download.h"

#include <fcntl.h>
#include <unistd.h>

#include "platform/files/replace.h"
#include "platform/web/request.h"

namespace platform {
namespace {

constexpr long kSilence = 30;  // seconds

// The file that is written. It is deleted again unless keep() was called.
class Target {
 public:
    Target(const std::string& path, int64_t room)
        : path_(path),
          fd_(open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600)),
          room_(room) {}
    ~Target() {
        if (fd_ < 0) return;
        close(fd_);
        if (!is_kept_) unlink(path_.c_str());
    }
    Target(const Target&) = delete;
    Target& operator=(const Target&) = delete;

    bool is_open() const { return fd_ >= 0; }
    bool write(std::string_view bytes) {
        room_ -= bytes.size();
        return room_ >= 0 && write_all(fd_, bytes);
    }
    bool keep() { return is_kept_ = true; }

 private:
    const std::string path_;
    const int fd_;
    int64_t room_;
    bool is_kept_ = false;
};

size_t write_to(char* bytes, size_t, size_t count, void* to) {
    return static_cast<Target*>(to)->write({bytes, count}) ? count : 0;
}

}  // namespace

bool download(const std::string& address, const std::string& file, int64_t most,
              const std::function<bool()>& is_stopped) {
    Target target(file, most);
    const WebRequest owned = new_web_request(address, "http", is_stopped);
    const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers(
        curl_slist_append(nullptr, "Cache-Control: no-cache"), curl_slist_free_all);
    if (!target.is_open() || !owned || !headers) return false;
    CURL* const request = owned.get();
    curl_easy_setopt(request, CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(request, CURLOPT_CONNECTTIMEOUT, kSilence);
    curl_easy_setopt(request, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(request, CURLOPT_LOW_SPEED_TIME, kSilence);
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, write_to);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &target);
    long status = 0;
    return curl_easy_perform(request) == CURLE_OK &&
           curl_easy_getinfo(request, CURLINFO_RESPONSE_CODE, &status) == CURLE_OK &&
           status == 200 && target.keep();
}

}  // namespace platform
