// Inside of the window core: the windows and queues of this program, and the one lock over them.
//
// The lock is held for a few lines at a time, never while a procedure, a hook or a clean-up
// function runs, or a file is used. What must not happen under it (answers, clean-ups) is collected
// in objects that are declared before the lock is taken, and so end after it is released.
#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/windows/message.h"

namespace platform::windows {

struct Window;

// What another thread or program wants done on a window's thread: a message that was sent, or a
// change. A request that is dropped without having run answers 0.
struct Request {
    HWND window;
    std::function<Param(const std::shared_ptr<Window>&)> run;
    std::function<void(Param)> answer;
    Param result = 0;

    ~Request() { answer(result); }
};

struct Timer {
    HWND window;
    uint32_t id;
    int64_t period;
    int64_t due;
};

// What waits for one thread.
struct Queue {
    explicit Queue(uint32_t thread) : thread(thread) {}

    const uint32_t thread;
    std::atomic<uint32_t> word{0};  // a futex; changes after each arrival

    // Guarded by State::lock.
    std::deque<std::unique_ptr<Request>> requests;
    std::deque<MSG> posted;
    std::deque<MSG> input;
    std::optional<int> quit;
    std::deque<HWND> to_paint;
    std::vector<Timer> timers;
    HWND focus = nullptr;
    HWND capture = nullptr;
};

struct WindowClass {
    uint32_t style;
    WindowProc procedure;
};

struct Window {
    HWND number;
    std::shared_ptr<Queue> queue;

    // Guarded by State::lock.
    std::u16string class_name;
    uint32_t class_style;
    std::u16string title;
    uint32_t style;
    uint32_t ex_style;
    uint32_t id;
    WindowProc procedure;
    HWND parent = nullptr;
    HWND owner = nullptr;
    std::vector<HWND> children;
    Param data = 0;
    std::map<std::u16string, Param> properties;
    bool dying = false;

    // Used by the window's thread alone.
    int running = 0;  // procedures on the stack
    bool dead = false;
    std::vector<std::function<void()>> last_hooks;
};

struct Answers;

struct State {
    std::mutex lock;
    std::map<std::u16string, WindowClass> classes;
    std::unordered_map<HWND, std::shared_ptr<Window>> windows;
    std::vector<HWND> top_level;
    std::map<uint32_t, std::shared_ptr<Queue>> queues;   // by thread
    uint32_t last_index = 0;                             // of window numbers
    std::map<uint32_t, std::shared_ptr<Answers>> asked;  // what other programs owe, by ticket
    uint32_t last_ticket = 0;
};

// Never destroyed: threads may still run while the program ends.
State& state();

// The calling thread's queue; made by the first call.
const std::shared_ptr<Queue>& own_queue();

// Wakes the queue's thread, so that it looks into the queue again. Not under the lock.
void wake(Queue& queue);
void wake_all_queues();

std::shared_ptr<Window> find(HWND window);

// Calls `f` with the window, under the lock, and returns its answer. When this program has no such
// window, returns an empty value of the same type.
template <class F>
auto ask(HWND window, F f) {
    State& s = state();
    std::lock_guard hold(s.lock);
    const auto found = s.windows.find(window);
    using Answer = decltype(f(*found->second));
    return found == s.windows.end() ? Answer() : f(*found->second);
}

// What is left of windows that are gone. The destructor calls the clean-up functions of messages
// that nobody has taken, answers the requests with 0, and removes the nameplates by which other
// programs find the windows in `named`.
struct Leftovers {
    std::vector<MSG> messages;
    std::vector<std::unique_ptr<Request>> requests;
    std::vector<HWND> named;

    ~Leftovers();
};

// Takes a window out of all lists. Under the lock.
void forget(const Window& window, Leftovers& leftovers);

// Stands for a procedure of the window that is running. Once the window is dead, the last one to
// end runs the window's last hooks.
class Running {
 public:
    explicit Running(std::shared_ptr<Window> window) : window_(std::move(window)) {
        ++window_->running;
    }
    ~Running();
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;

 private:
    std::shared_ptr<Window> window_;
};

// Calls the window's procedure. On the window's thread.
Param call_procedure(const std::shared_ptr<Window>& window, uint32_t message, Param wParam,
                     Param lParam);

// Like call_procedure, but also asks the hooks that watch sent messages.
Param handle_sent(const std::shared_ptr<Window>& window, uint32_t message, Param wParam,
                  Param lParam);

// Carries out what other threads and programs wait for.
void run_requests();

// Answers that a thread waits for. Guarded by State::lock.
struct Answers {
    const std::shared_ptr<Queue> asker = own_queue();
    int missing = 0;
    std::vector<uint32_t> programs;  // other programs that owe one of the missing answers
    Param last = 0;
};
void give_answer(Answers& answers, Param answer);

// Waits until no answer is missing, or the clock of messages shows `deadline`, and carries out
// requests meanwhile. Returns the last answer; 0 when one is missing.
constexpr int64_t kNoDeadline = INT64_MAX;
Param wait_for(const std::shared_ptr<Answers>& answers, int64_t deadline);

// Queues the request for the thread of its window.
void push_request(std::unique_ptr<Request> request);

// Runs f(window) on the window's thread and returns its answer: at once when the caller is on that
// thread, otherwise like a message that was sent. 0 when the window ends first.
template <class F>
Param on_window_thread(HWND window, F f) {
    const std::shared_ptr<Window> found = find(window);
    if (!found) return 0;
    if (found->queue == own_queue()) return f(found);

    const auto answers = std::make_shared<Answers>();
    answers->missing = 1;
    push_request(std::make_unique<Request>(
        window, f, [answers](Param answer) { give_answer(*answers, answer); }));
    return wait_for(answers, kNoDeadline);
}

}  // namespace platform::windows
