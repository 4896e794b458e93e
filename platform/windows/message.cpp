#include "platform/windows/message.h"

#include "platform/windows/hooks.h"
#include "platform/windows/keys.h"
#include "platform/windows/programs/far_messages.h"

namespace platform {
namespace {

using windows::Queue;
using windows::state;
using windows::Window;

// The most messages in a queue, so that a thread which no longer takes any can't fill the memory.
constexpr size_t kMostWaiting = 10'000;

constexpr uint32_t kLastOfMouse = 0x020A;  // the wheel

bool post(HWND window, std::deque<MSG> Queue::* list, const MSG& message) {
    const auto queue = windows::ask(window, [&](Window& found) -> std::shared_ptr<Queue> {
        std::deque<MSG>& messages = (*found.queue).*list;
        if (messages.size() >= kMostWaiting) return nullptr;
        messages.push_back(message);
        return found.queue;
    });
    if (queue) windows::wake(*queue);
    return queue != nullptr;
}

}  // namespace

Param send_message(HWND window, uint32_t message, Param wParam, Param lParam) {
    const bool far = windows::is_far(window);
    if (far || window == HWND_BROADCAST) {
        if (!windows::may_travel(message)) return 0;
        if (far) return windows::send_far(window, message, wParam, lParam);
        return windows::send_to_all(message, wParam, lParam), 1;
    }
    return windows::on_window_thread(window, [=](const std::shared_ptr<Window>& found) {
        return windows::handle_sent(found, message, wParam, lParam);
    });
}

bool post_message(HWND window, uint32_t message, Param wParam, Param lParam,
                  RecordCleanup cleanup) {
    const bool far = windows::is_far(window);
    if (far || window == HWND_BROADCAST) {
        if (cleanup || !windows::may_travel(message)) return false;
        if (far) return windows::post_far(window, message, wParam, lParam);
        return windows::post_to_all(message, wParam, lParam), true;
    }
    return post(window, &Queue::posted, {window, message, wParam, lParam, cleanup});
}

bool post_input(const MSG& input) {
    const auto replaces_last = [&input](Window& found) {
        std::deque<MSG>& waiting = found.queue->input;
        if (waiting.empty() || waiting.back().message != WM_MOUSEMOVE) return false;
        waiting.back() = input;
        return true;
    };
    const bool is_users = is_press(input) || is_release(input) ||
                          (input.message >= WM_MOUSEMOVE && input.message <= kLastOfMouse);
    if (is_users && windows::is_hooked(WH_JOURNALPLAYBACK)) return true;
    if (input.message == WM_MOUSEMOVE && windows::ask(input.hwnd, replaces_last)) return true;
    return post(input.hwnd, &Queue::input, input);
}

bool bring_to_front(HWND window) {
    return post_message(window, register_message(kToFrontMessage), 0, 0);
}

bool post_thread_message(uint32_t thread, uint32_t message, Param wParam, Param lParam,
                         RecordCleanup cleanup) {
    std::shared_ptr<Queue> queue;
    {
        std::lock_guard hold(state().lock);
        const auto found = state().queues.find(thread);
        if (found == state().queues.end()) return false;
        queue = found->second;
        if (queue->posted.size() >= kMostWaiting) return false;
        queue->posted.push_back({nullptr, message, wParam, lParam, cleanup});
    }
    windows::wake(*queue);
    return true;
}

Param dispatch_message(const MSG& message) {
    if (const auto window = windows::find(message.hwnd)) {
        return windows::call_procedure(window, message.message, message.wParam, message.lParam);
    }
    if (message.cleanup) message.cleanup(message.wParam, message.lParam);
    return 0;
}

namespace windows {

Param handle_sent(const std::shared_ptr<Window>& window, uint32_t message, Param wParam,
                  Param lParam) {
    const HWND number = window->number;
    const CWPSTRUCT call{lParam, wParam, message, number};
    ask_hooks(WH_CALLWNDPROC, 0, 0, reinterpret_cast<Param>(&call));
    const Param answer = call_procedure(window, message, wParam, lParam);
    const CWPRETSTRUCT done{answer, lParam, wParam, message, number};
    ask_hooks(WH_CALLWNDPROCRET, 0, 0, reinterpret_cast<Param>(&done));
    return answer;
}

void push_request(std::unique_ptr<Request> request) {
    const auto queue = ask(request->window, [&](Window& found) {
        found.queue->requests.push_back(std::move(request));
        return found.queue;
    });
    if (queue) wake(*queue);
}

void give_answer(Answers& answers, Param answer) {
    {
        std::lock_guard hold(state().lock);
        --answers.missing;
        answers.last = answer;
    }
    wake(*answers.asker);
}

}  // namespace windows
}  // namespace platform
