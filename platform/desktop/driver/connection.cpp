// Passes the requests of the driver for tests to the windows' thread. They are queued there with
// the keys and the mouse, so each is answered after all earlier input. If that input has opened a
// modal dialog or a menu, the message loop of that one answers.
#include <errno.h>
#include <fcntl.h>
#include <poll.h>
#include <stdlib.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <thread>

#include "platform/desktop/driver/requests.h"
#include "platform/desktop/numbers.h"

namespace platform::desktop {
namespace {

constexpr char16_t kDriverClass[] = u"ZN driver";
constexpr uint32_t kMostWords = 64, kLongestWord = 64 << 20;

std::atomic<int> connection{-1};

bool read_bytes(int socket, void* bytes, size_t size, int timeout_ms) {
    for (size_t done = 0; done < size;) {
        pollfd ready{socket, POLLIN, 0};
        const int found = poll(&ready, 1, timeout_ms);
        if (found < 0 && errno == EINTR) continue;
        const ssize_t n =
            found > 0 ? recv(socket, static_cast<char*>(bytes) + done, size - done, 0) : 0;
        if (n <= 0) return false;
        done += n;
    }
    return true;
}

// Returns the driver's socket, which this program's parent must have made. Returns -1 when there is
// none, or when another program has made it.
int handed_socket() {
    const char* setting = getenv(kDriverSetting);
    if (!setting) return -1;
    const int socket = atoi(setting);
    ucred maker{};
    socklen_t size = sizeof maker;
    if (getsockopt(socket, SOL_SOCKET, SO_PEERCRED, &maker, &size) != 0 || maker.pid != getppid())
        return -1;
    fcntl(socket, F_SETFD, FD_CLOEXEC);
    return socket;
}

Param driver_proc(void*, HWND, uint32_t message, Param, Param lParam) {
    if (message != WM_USER) return 0;
    const std::unique_ptr<Words> request(&record_of<Words>(lParam));
    write_words(connection, answer_request(*request));
    return 0;
}

void pass_requests(HWND window) {
    constexpr RecordCleanup kDrop = [](Param, Param lParam) { delete &record_of<Words>(lParam); };
    for (Words words; read_words(connection, words, -1);) {
        const Param request = as_param(new Words(words));
        if (!post_input({window, WM_USER, 0, request, kDrop})) return kDrop(0, request);
    }
}

}  // namespace

void listen_to_driver() {
    static std::once_flag once;
    std::call_once(once, [] {
        connection = handed_socket();
        if (connection < 0) return;
        register_class(kDriverClass, 0, {driver_proc, nullptr});
        // The thread ends with the connection or the process, and owns nothing that must be given
        // back.
        std::thread(pass_requests,
                    create_window({kDriverClass, u"", 0, 0, {}, nullptr, 0, nullptr}))
            .detach();
    });
}

bool is_driven() { return connection >= 0; }

bool write_words(int socket, const Words& words) {
    std::string bytes;
    const auto add_number = [&](uint32_t n) {
        bytes.append(reinterpret_cast<const char*>(&n), sizeof n);
    };
    add_number(words.size());
    for (const std::string& word : words) add_number(word.size()), bytes += word;
    for (size_t done = 0; done < bytes.size();) {
        const ssize_t n = send(socket, bytes.data() + done, bytes.size() - done, MSG_NOSIGNAL);
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        done += n;
    }
    return true;
}

bool read_words(int socket, Words& words, int timeout_ms) {
    uint32_t count, length;
    if (!read_bytes(socket, &count, sizeof count, timeout_ms) || count > kMostWords) return false;
    words.assign(count, {});
    for (std::string& word : words) {
        if (!read_bytes(socket, &length, sizeof length, timeout_ms) || length > kLongestWord)
            return false;
        word.resize(length);
        if (!read_bytes(socket, word.data(), length, timeout_ms)) return false;
    }
    return true;
}

}  // namespace platform::desktop
