// How windows come and go.
#include <algorithm>

#include "platform/windows/hooks.h"
#include "platform/windows/programs/far_messages.h"

namespace platform {
namespace {

using windows::Leftovers;
using windows::Running;
using windows::State;
using windows::state;
using windows::Window;
using WindowPtr = std::shared_ptr<Window>;

HWND new_number(State& s, uint32_t program) {
    constexpr uint32_t kLastIndex = (1u << windows::kIndexBits) - 1;
    for (;;) {
        s.last_index = s.last_index % kLastIndex + 1;
        const uintptr_t number = program << windows::kIndexBits | s.last_index;
        const HWND window = reinterpret_cast<HWND>(number);
        if (number > 0xFFFF && !s.windows.contains(window)) return window;
    }
}

// Gives the window its class, its place in the family and its number. Under the lock.
bool enter(const WindowPtr& window, const CREATESTRUCT& how, uint32_t program) {
    State& s = state();
    const auto kind = s.classes.find(how.class_name);
    if (kind == s.classes.end()) return false;
    window->class_style = kind->second.style;
    if (!window->procedure.function) window->procedure = kind->second.procedure;

    const auto alive = [&s](HWND number) -> Window* {
        const auto found = s.windows.find(number);
        return found == s.windows.end() || found->second->dying ? nullptr : found->second.get();
    };
    const bool is_child = how.style & WS_CHILD;
    if (is_child || how.parent) {
        Window* relative = alive(how.parent);
        while (relative && !is_child && relative->parent) relative = alive(relative->parent);
        if (!relative) return false;
        (is_child ? window->parent : window->owner) = relative->number;
    }
    window->number = new_number(s, program);
    (is_child ? alive(window->parent)->children : s.top_level).push_back(window->number);
    s.windows[window->number] = window;
    return true;
}

void tell_shell_hooks(const Window& window, int code) {
    if (!window.parent && !window.owner)
        windows::ask_hooks(WH_SHELL, code, reinterpret_cast<Param>(window.number), 0);
}

// Runs on the window's thread. The loops go over copies, because each message may change the
// window's family.
Param destroy(const WindowPtr& window) {
    const Param number = reinterpret_cast<Param>(window->number);
    if (windows::ask_hooks(WH_CBT, HCBT_DESTROYWND, number, 0)) return false;
    std::vector<HWND> owned;
    {
        std::lock_guard hold(state().lock);
        if (window->dying) return false;
        window->dying = true;
        for (const HWND other : state().top_level) {
            if (state().windows[other]->owner == window->number) owned.push_back(other);
        }
    }
    const Running running(window);
    tell_shell_hooks(*window, HSHELL_WINDOWDESTROYED);
    for (const HWND other : owned) destroy_window(other);
    windows::call_procedure(window, WM_DESTROY, 0, 0);
    for (const HWND child : child_windows(window->number)) destroy_window(child);
    windows::call_procedure(window, WM_NCDESTROY, 0, 0);

    Leftovers leftovers;
    std::lock_guard hold(state().lock);
    windows::forget(*window, leftovers);
    window->dead = true;
    return true;
}

}  // namespace

bool register_class(const std::u16string& name, uint32_t style, WindowProc procedure) {
    std::lock_guard hold(state().lock);
    return state().classes.try_emplace(name, windows::WindowClass{style, procedure}).second;
}

HWND create_window(const CREATESTRUCT& how, const WindowProc* procedure) {
    const auto window = std::make_shared<Window>();
    window->queue = windows::own_queue();
    window->class_name = how.class_name;
    window->title = how.title;
    window->style = how.style;
    window->ex_style = how.ex_style;
    window->id = how.id;
    if (procedure) window->procedure = *procedure;
    const uint32_t program = windows::own_program();
    {
        std::lock_guard hold(state().lock);
        if (!enter(window, how, program)) return nullptr;
    }
    const Param address = reinterpret_cast<Param>(&how);
    if (windows::ask_hooks(WH_CBT, HCBT_CREATEWND, reinterpret_cast<Param>(window->number),
                           address)) {
        Leftovers leftovers;
        std::lock_guard hold(state().lock);
        windows::forget(*window, leftovers);
        return nullptr;
    }
    if (!(how.style & WS_CHILD)) {
        windows::put_up(window->number, {window->queue->thread, how.class_name, how.title});
    }
    const Running running(window);
    const Param answer = windows::call_procedure(window, WM_CREATE, 0, address);
    if (answer == -1) destroy_window(window->number);
    if (!window->dead) tell_shell_hooks(*window, HSHELL_WINDOWCREATED);
    return window->dead ? nullptr : window->number;
}

bool destroy_window(HWND window) { return windows::on_window_thread(window, destroy); }

bool add_last_hook(HWND window, std::function<void()> hook) {
    return windows::on_window_thread(window, [&hook](const WindowPtr& found) {
        found->last_hooks.push_back(std::move(hook));
        return Param{1};
    });
}

namespace windows {

Param call_procedure(const WindowPtr& window, uint32_t message, Param wParam, Param lParam) {
    const Running running(window);
    WindowProc procedure;
    {
        std::lock_guard hold(state().lock);
        procedure = window->procedure;
    }
    return procedure(window->number, message, wParam, lParam);
}

Running::~Running() {
    if (--window_->running > 0 || !window_->dead) return;
    const std::vector<std::function<void()>> hooks = std::move(window_->last_hooks);
    for (auto hook = hooks.rbegin(); hook != hooks.rend(); ++hook) (*hook)();
}

}  // namespace windows
}  // namespace platform
