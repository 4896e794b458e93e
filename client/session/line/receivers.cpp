#include "client/session/line/receivers.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <climits>

#include "client/session/line/line.h"

namespace zn {
namespace {

constexpr size_t kLinesPerThread = 10;

struct Pool {
    std::mutex mutex;  // guards the list, and the lines of each receiver
    std::vector<std::shared_ptr<Receiver>> receivers;
};

// Never destroyed: a program may end with sessions that are still connected.
Pool& pool() {
    static auto* const pool = new Pool;
    return *pool;
}

thread_local const Receiver* running_here = nullptr;

int ms_until(Line::Clock::time_point moment) {
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(moment - Line::Clock::now());
    return static_cast<int>(std::clamp<int64_t>(left.count(), 0, INT_MAX));
}

}  // namespace

Receiver::Receiver() : wake_fd_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

Receiver::~Receiver() {
    if (wake_fd_ >= 0) close(wake_fd_);
}

std::shared_ptr<Receiver> Receiver::serve(std::shared_ptr<Line> line) {
    const std::lock_guard guard(pool().mutex);
    for (const auto& receiver : pool().receivers) {
        if (receiver->lines_.empty() || receiver->lines_.size() == kLinesPerThread) continue;
        receiver->lines_.push_back(std::move(line));
        receiver->wake();
        return receiver;
    }
    auto receiver = std::make_shared<Receiver>();
    if (receiver->wake_fd_ < 0) return nullptr;
    try {
        receiver->thread_ = std::thread(&Receiver::run, receiver.get());
    } catch (const std::system_error&) {
        return nullptr;
    }
    receiver->lines_.push_back(std::move(line));
    pool().receivers.push_back(receiver);
    return receiver;
}

void Receiver::join_finished() {
    std::vector<std::shared_ptr<Receiver>> finished;
    {
        const std::lock_guard guard(pool().mutex);
        std::erase_if(pool().receivers, [&](const std::shared_ptr<Receiver>& receiver) {
            if (receiver->lines_.empty()) finished.push_back(receiver);
            return receiver->lines_.empty();
        });
    }
    for (const auto& receiver : finished) receiver->thread_.join();
}

void Receiver::wake() const { eventfd_write(wake_fd_, 1); }

bool Receiver::is_this_thread() const { return running_here == this; }

void Receiver::run() {
    running_here = this;
    for (;;) {
        std::unique_lock lock(pool().mutex);
        const auto lines = lines_;
        lock.unlock();
        if (lines.empty()) return;
        serve_once(lines);
    }
}

void Receiver::serve_once(const std::vector<std::shared_ptr<Line>>& lines) {
    std::vector<pollfd> waits;
    auto deadline = Line::Clock::time_point::max();
    for (const auto& line : lines) {
        waits.push_back(line->wanted());
        deadline = std::min(deadline, line->deadline());
    }
    waits.push_back({wake_fd_, POLLIN, 0});
    if (poll(waits.data(), waits.size(), ms_until(deadline)) < 0) return;
    if (eventfd_t count; waits.back().revents) eventfd_read(wake_fd_, &count);
    for (size_t i = 0; i < lines.size(); ++i) {
        if (!lines[i]->serve(waits[i].revents)) drop(lines[i]);
    }
}

void Receiver::drop(const std::shared_ptr<Line>& line) {
    line->end();
    {
        const std::lock_guard guard(pool().mutex);
        std::erase(lines_, line);
    }
    line->let_go();
}

}  // namespace zn
