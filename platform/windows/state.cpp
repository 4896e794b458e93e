#include "platform/windows/state.h"

#include <unistd.h>

#include <algorithm>

#include "platform/kernel/futex.h"
#include "platform/windows/programs/mailboxes.h"

namespace platform::windows {
namespace {

// Removes the windows of a thread that ends. Their procedures are no longer called, because the
// objects behind them may have lain on the thread's stack.
void close_queue(const std::shared_ptr<Queue>& queue) {
    State& s = state();
    Leftovers leftovers;
    std::vector<std::shared_ptr<Window>> windows;
    {
        std::lock_guard hold(s.lock);
        for (const auto& [number, window] : s.windows) {
            if (window->queue == queue) windows.push_back(window);
        }
        for (const auto& window : windows) forget(*window, leftovers);
        leftovers.messages.insert(leftovers.messages.end(), queue->posted.begin(),
                                  queue->posted.end());
        queue->posted.clear();
        s.queues.erase(queue->thread);
    }
}

// A plain pointer, because objects of the thread that are destroyed after ThreadEnd may still call
// own_queue(). It finds null here then, and makes a new queue.
thread_local std::shared_ptr<Queue>* queue_of_thread = nullptr;

struct ThreadEnd {
    ~ThreadEnd() {
        close_queue(*queue_of_thread);
        delete queue_of_thread;
        queue_of_thread = nullptr;
    }
};

}  // namespace

State& state() {
    static State& the = *new State;
    return the;
}

const std::shared_ptr<Queue>& own_queue() {
    if (!queue_of_thread) {
        queue_of_thread = new std::shared_ptr<Queue>(std::make_shared<Queue>(gettid()));
        {
            std::lock_guard hold(state().lock);
            state().queues[(*queue_of_thread)->thread] = *queue_of_thread;
        }
        thread_local ThreadEnd end;
    }
    return *queue_of_thread;
}

void wake(Queue& queue) {
    ++queue.word;
    futex_wake_all(queue.word);
}

void wake_all_queues() {
    std::vector<std::shared_ptr<Queue>> queues;
    {
        std::lock_guard hold(state().lock);
        for (const auto& [thread, queue] : state().queues) queues.push_back(queue);
    }
    for (const auto& queue : queues) wake(*queue);
}

std::shared_ptr<Window> find(HWND window) {
    State& s = state();
    std::lock_guard hold(s.lock);
    const auto found = s.windows.find(window);
    return found == s.windows.end() ? nullptr : found->second;
}

Leftovers::~Leftovers() {
    for (const HWND window : named) take_down(window);
    for (const MSG& message : messages) {
        if (message.cleanup) message.cleanup(message.wParam, message.lParam);
    }
}

void forget(const Window& window, Leftovers& leftovers) {
    State& s = state();
    const HWND number = window.number;
    const auto link = [&s](HWND other) -> Window* {
        const auto found = s.windows.find(other);
        return found == s.windows.end() ? nullptr : found->second.get();
    };

    // Children and owned windows that are still there (they are being destroyed further down the
    // stack) lose their link to this window.
    for (const HWND child : window.children) {
        if (Window* left = link(child)) left->parent = nullptr;
    }
    for (const HWND other : s.top_level) {
        if (Window* owned = link(other); owned && owned->owner == number) owned->owner = nullptr;
    }
    if (Window* parent = link(window.parent)) std::erase(parent->children, number);
    if (std::erase(s.top_level, number) > 0) leftovers.named.push_back(number);

    Queue& queue = *window.queue;
    const auto take = [&](std::deque<MSG>& messages) {
        const auto stays = [&](const MSG& message) { return message.hwnd != number; };
        const auto end = std::stable_partition(messages.begin(), messages.end(), stays);
        leftovers.messages.insert(leftovers.messages.end(), end, messages.end());
        messages.erase(end, messages.end());
    };
    take(queue.posted);
    take(queue.input);
    const auto waits = [&](const auto& request) { return request->window != number; };
    const auto end = std::stable_partition(queue.requests.begin(), queue.requests.end(), waits);
    leftovers.requests.insert(leftovers.requests.end(), std::make_move_iterator(end),
                              std::make_move_iterator(queue.requests.end()));
    queue.requests.erase(end, queue.requests.end());

    std::erase(queue.to_paint, number);
    std::erase_if(queue.timers, [&](const Timer& timer) { return timer.window == number; });
    if (queue.focus == number) queue.focus = nullptr;
    if (queue.capture == number) queue.capture = nullptr;
    s.windows.erase(number);
}

}  // namespace platform::windows
