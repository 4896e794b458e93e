// How a thread takes what waits in its queue, and how it waits for more.
#include <linux/futex.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>

#include "platform/windows/clock.h"
#include "platform/windows/state.h"

namespace platform {
namespace {

using windows::Queue;
using windows::state;
using windows::Timer;

constexpr int64_t kShortestPeriod = 10;  // ms

// Until *word differs from `seen`. Below 0 there is no time limit.
void sleep(const Queue& queue, uint32_t seen, int64_t ms) {
    const timespec limit{ms / 1000, ms % 1000 * 1'000'000};
    syscall(SYS_futex, &queue.word, FUTEX_WAIT, seen, ms < 0 ? nullptr : &limit, nullptr, 0);
}

MSG take_front(std::deque<MSG>& messages) {
    const MSG first = messages.front();
    messages.pop_front();
    return first;
}

bool due_earlier(const Timer& a, const Timer& b) { return a.due < b.due; }

std::vector<Timer>::iterator next_timer(Queue& queue) {
    return std::min_element(queue.timers.begin(), queue.timers.end(), due_earlier);
}

// Keeps the beat, but what was missed is not made up for.
void move_on(Timer& timer, int64_t now) {
    timer.due += timer.period;
    if (timer.due < now + kShortestPeriod) timer.due = now + timer.period;
}

std::optional<MSG> take_next(Queue& queue) {
    std::lock_guard hold(state().lock);
    if (!queue.posted.empty()) return take_front(queue.posted);
    if (queue.quit) {
        const int code = *queue.quit;
        queue.quit.reset();
        return MSG{nullptr, WM_QUIT, code, 0, nullptr};
    }
    if (!queue.input.empty()) return take_front(queue.input);
    if (!queue.to_paint.empty()) {
        // To the end, so that a window which never gets painted doesn't keep the others from it.
        const HWND window = queue.to_paint.front();
        queue.to_paint.pop_front();
        queue.to_paint.push_back(window);
        return MSG{window, WM_PAINT, 0, 0, nullptr};
    }
    const int64_t now = message_clock();
    const auto timer = next_timer(queue);
    if (timer == queue.timers.end() || timer->due > now) return std::nullopt;
    move_on(*timer, now);
    return MSG{timer->window, WM_TIMER, static_cast<Param>(timer->id), 0, nullptr};
}

}  // namespace

bool take_message(MSG& message) {
    const std::shared_ptr<Queue> queue = windows::own_queue();
    windows::run_requests();
    const std::optional<MSG> next = take_next(*queue);
    if (next) message = *next;
    return next.has_value();
}

bool get_message(MSG& message) {
    while (!take_message(message)) {
        const QueueWatch watch = watch_queue();
        if (watch.ms != 0) sleep(*windows::own_queue(), watch.seen, watch.ms);
    }
    return message.message != WM_QUIT;
}

QueueWatch watch_queue() {
    Queue& queue = *windows::own_queue();
    std::lock_guard hold(state().lock);
    QueueWatch watch{&queue.word, queue.word, -1};
    if (!queue.requests.empty() || !queue.posted.empty() || queue.quit || !queue.input.empty() ||
        !queue.to_paint.empty()) {
        watch.ms = 0;
    } else if (const auto timer = next_timer(queue); timer != queue.timers.end()) {
        const int64_t left = std::max<int64_t>(timer->due - message_clock(), 0);
        watch.ms = left > 0 && TestClock::rules() ? -1 : left;
    }
    return watch;
}

bool start_timer(HWND window, uint32_t id, uint32_t period_ms) {
    const int64_t period = std::max<int64_t>(period_ms, kShortestPeriod);
    const auto queue = windows::ask(window, [&](windows::Window& found) {
        std::vector<Timer>& timers = found.queue->timers;
        std::erase_if(timers, [&](const Timer& t) { return t.window == window && t.id == id; });
        timers.push_back({window, id, period, message_clock() + period});
        return found.queue;
    });
    if (queue) windows::wake(*queue);
    return queue != nullptr;
}

bool stop_timer(HWND window, uint32_t id) {
    return windows::ask(window, [&](windows::Window& found) {
        return std::erase_if(found.queue->timers, [&](const Timer& timer) {
                   return timer.window == window && timer.id == id;
               }) > 0;
    });
}

void mark_for_paint(HWND window, bool marked) {
    const auto queue = windows::ask(window, [&](windows::Window& found) {
        std::deque<HWND>& marks = found.queue->to_paint;
        if (!marked) std::erase(marks, window);
        if (marked && std::find(marks.begin(), marks.end(), window) == marks.end()) {
            marks.push_back(window);
        }
        return found.queue;
    });
    if (queue && marked) windows::wake(*queue);
}

void post_quit_message(int code) {
    Queue& queue = *windows::own_queue();
    std::lock_guard hold(state().lock);
    queue.quit = code;
}

namespace windows {

void run_requests() {
    const std::shared_ptr<Queue> queue = own_queue();
    for (;;) {
        std::unique_ptr<Request> request;
        {
            std::lock_guard hold(state().lock);
            if (queue->requests.empty()) return;
            request = std::move(queue->requests.front());
            queue->requests.pop_front();
        }
        if (const auto window = find(request->window)) request->result = request->run(window);
    }
}

void wait_for(Answers& answers, int64_t deadline) {
    Queue& queue = *answers.asker;
    for (;;) {
        run_requests();
        uint32_t seen;
        {
            std::lock_guard hold(state().lock);
            if (answers.missing == 0) return;
            if (!queue.requests.empty()) continue;
            seen = queue.word;
        }
        int64_t left = -1;
        if (deadline != kNoDeadline) {
            left = deadline - message_clock();
            if (left <= 0) return;
            if (TestClock::rules()) left = -1;
        }
        sleep(queue, seen, left);
    }
}

}  // namespace windows
}  // namespace platform
