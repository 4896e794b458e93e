// How a thread takes what waits in its queue, and how it waits for more.
#include <algorithm>

#include "platform/kernel/futex.h"
#include "platform/windows/clock.h"
#include "platform/windows/hooks.h"
#include "platform/windows/keys.h"
#include "platform/windows/programs/far_messages.h"

namespace platform {
namespace {

using windows::ask_hooks;
using windows::is_hooked;
using windows::Queue;
using windows::state;
using windows::Timer;

constexpr int64_t kShortestPeriod = 10;  // ms

// How often a thread that waits for another program's answer looks whether that program still
// lives.
constexpr int64_t kLifeSign = 100;  // ms

// Sleeps until the queue's word differs from `seen`, or for `ms` at most; -1 is no time limit.
void sleep(const Queue& queue, uint32_t seen, int64_t ms) {
    Deadline deadline;
    if (ms >= 0) deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(ms);
    futex_wait(queue.word, seen, deadline);
}

// How long to sleep until the clock of messages has gone on by `ms`: without limit while a test has
// stopped that clock, because the test wakes the sleepers when it moves the clock.
int64_t real_time(int64_t ms) { return ms > 0 && TestClock::rules() ? -1 : ms; }

MSG take_front(std::deque<MSG>& messages) {
    const MSG first = messages.front();
    messages.pop_front();
    return first;
}

bool due_earlier(const Timer& a, const Timer& b) { return a.due < b.due; }

std::vector<Timer>::iterator next_timer(Queue& queue) {
    return std::min_element(queue.timers.begin(), queue.timers.end(), due_earlier);
}

// Sets when the timer fires next. A late timer keeps its rhythm, unless its next time is over, too,
// or about to come: then it goes on from now, and doesn't make up for what it missed.
void move_on(Timer& timer, int64_t now) {
    timer.due += timer.period;
    if (timer.due < now + kShortestPeriod) timer.due = now + timer.period;
}

std::atomic<InputRouter> input_router{nullptr};

// When the hook that plays input wants to be asked again.
thread_local int64_t play_on_at = 0;

// Queues input that a hook plays in place of the user's.
void play_input(Queue& queue) {
    if (message_clock() < play_on_at) return;
    {
        std::lock_guard hold(state().lock);
        if (!queue.input.empty()) return;
    }
    MSG input{};
    Param wait = ask_hooks(WH_JOURNALPLAYBACK, HC_GETNEXT, 0, reinterpret_cast<Param>(&input));
    if (!input.message) wait = std::max<Param>(wait, kShortestPeriod);
    play_on_at = message_clock() + wait;
    if (wait > 0) return;
    ask_hooks(WH_JOURNALPLAYBACK, HC_SKIP, 0, 0);
    std::lock_guard hold(state().lock);
    queue.input.push_back(input);
}

// The next message, if any. Sets `raw` for input and WM_PAINT, because the input router sees these
// before a window does.
std::optional<MSG> take_next(Queue& queue, bool& raw) {
    std::lock_guard hold(state().lock);
    if (!queue.posted.empty()) return take_front(queue.posted);
    if (queue.quit) {
        const int code = *queue.quit;
        queue.quit.reset();
        return MSG{nullptr, WM_QUIT, code, 0, nullptr};
    }
    raw = !queue.input.empty() || !queue.to_paint.empty();
    if (!queue.input.empty()) return take_front(queue.input);
    if (!queue.to_paint.empty()) {
        // The window goes to the end of the list, so that one which never gets painted doesn't hold
        // up the others.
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

// Milliseconds until there is something to take; -1 when nothing is in sight.
int64_t time_to_next(Queue& queue) {
    std::lock_guard hold(state().lock);
    if (!queue.requests.empty() || !queue.posted.empty() || queue.quit || !queue.input.empty() ||
        !queue.to_paint.empty()) {
        return 0;
    }
    const auto timer = next_timer(queue);
    int64_t due = timer == queue.timers.end() ? INT64_MAX : timer->due;
    if (is_hooked(WH_JOURNALPLAYBACK)) due = std::min(due, play_on_at);
    return due == INT64_MAX ? -1 : real_time(std::max<int64_t>(due - message_clock(), 0));
}

bool hooks_claim_raw_key(const MSG& key) {
    const uint32_t flags =
        (key.keys & MK_ALT ? LLKHF_ALTDOWN : 0) | (is_release(key) ? LLKHF_UP : 0);
    const KBDLLHOOKSTRUCT event{static_cast<uint32_t>(key.wParam), flags};
    return ask_hooks(WH_KEYBOARD_LL, HC_ACTION, key.message, reinterpret_cast<Param>(&event));
}

// Shows the message to the hooks and the input router. False when one of them keeps it.
bool passes(MSG& message, bool raw) {
    const bool key = is_press(message) || is_release(message);
    if (raw) {
        if (message.message != WM_PAINT)
            ask_hooks(WH_JOURNALRECORD, HC_ACTION, 0, reinterpret_cast<Param>(&message));
        windows::note_keys(message);
        if (key && hooks_claim_raw_key(message)) return false;
        const InputRouter router = input_router;
        if (router && !router(message)) return false;
    }
    return !key || !ask_hooks(WH_KEYBOARD, HC_ACTION, message.wParam, message.lParam);
}

}  // namespace

void set_input_router(InputRouter router) { input_router = router; }

void handle_sent_messages() { windows::run_requests(); }

bool take_message(MSG& message) {
    const std::shared_ptr<Queue> queue = windows::own_queue();
    for (;;) {
        windows::run_requests();
        if (is_hooked(WH_JOURNALPLAYBACK)) play_input(*queue);
        bool raw = false;
        const std::optional<MSG> next = take_next(*queue, raw);
        if (!next) return false;
        message = *next;
        if (passes(message, raw)) break;
    }
    ask_hooks(WH_GETMESSAGE, 0, 1, reinterpret_cast<Param>(&message));
    return true;
}

bool get_message(MSG& message) {
    while (!take_message(message)) wait_for_message();
    return message.message != WM_QUIT;
}

WaitResult wait_for_message(std::span<const ObjectHandle> objects) {
    Queue& queue = *windows::own_queue();
    for (;;) {
        const WatchedWord word{&queue.word, queue.word};
        const int64_t ms = time_to_next(queue);
        if (ms != 0) ask_hooks(WH_FOREGROUNDIDLE, 0, 0, 0);
        const uint32_t limit = ms < 0 ? kForever : std::min<int64_t>(ms, kForever - 1);
        const WaitResult result = wait_for_objects(objects, false, limit, &word);
        const bool object =
            result.outcome != WaitResult::kTimeout && result.outcome != WaitResult::kWordChanged;
        if (object) return result;
        if (ms == 0) return {WaitResult::kWordChanged};
    }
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

Param wait_for(const std::shared_ptr<Answers>& answers, int64_t deadline) {
    const Queue& queue = *answers->asker;
    for (;;) {
        uint32_t seen;
        bool asked, far;
        {
            std::lock_guard hold(state().lock);
            if (answers->missing == 0) return answers->last;
            seen = queue.word;
            asked = !queue.requests.empty();
            far = !answers->programs.empty();
        }
        const int64_t left = deadline == kNoDeadline ? -1 : deadline - message_clock();
        if (deadline != kNoDeadline && left <= 0) return 0;
        if (asked) {
            run_requests();
            continue;
        }
        int64_t ms = real_time(left);
        if (far && (ms < 0 || ms > kLifeSign)) ms = kLifeSign;
        sleep(queue, seen, ms);
        if (far) answer_for_the_dead(*answers);
    }
}

}  // namespace windows
}  // namespace platform
