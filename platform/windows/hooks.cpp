#include "platform/windows/hooks.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>

namespace platform {
namespace {

struct Hook {
    uint32_t number;
    int kind;
    HookProc procedure;
    uint32_t thread;
};

struct Hooks {
    std::mutex lock;  // guards what follows; not held while a hook runs
    std::vector<Hook> installed;
    uint32_t last_number = 0;
    void (*follower)(bool) = nullptr;  // called under the lock: only notes what it is told
};

Hooks& hooks() {
    static Hooks& all = *new Hooks;
    return all;
}

// A bit for each kind that has a hook, so that looking costs little: messages are many, and hooks
// rare.
std::atomic<uint32_t> watched{0};

uint32_t bit_of(int kind) { return 1u << (kind - WH_MSGFILTER); }

// Under the lock.
void note_kinds() {
    uint32_t kinds = 0;
    for (const Hook& hook : hooks().installed) kinds |= bit_of(hook.kind);
    watched = kinds;
    if (hooks().follower) hooks().follower(kinds & bit_of(WH_KEYBOARD_LL));
}

// The hooks that are still to be asked about the current event, the next one last.
thread_local std::vector<HookProc>* to_ask = nullptr;

}  // namespace

uint32_t install_hook(int kind, HookProc procedure, uint32_t thread) {
    constexpr int kUnused = 8;
    if (kind < WH_MSGFILTER || kind > WH_MOUSE_LL || kind == kUnused) return 0;
    std::lock_guard hold(hooks().lock);
    hooks().installed.push_back({++hooks().last_number, kind, procedure, thread});
    note_kinds();
    return hooks().last_number;
}

bool remove_hook(uint32_t hook) {
    std::lock_guard hold(hooks().lock);
    const auto is_meant = [hook](const Hook& other) { return other.number == hook; };
    const bool found = std::erase_if(hooks().installed, is_meant) > 0;
    note_kinds();
    return found;
}

Param call_next_hook(int code, Param wParam, Param lParam) {
    if (!to_ask || to_ask->empty()) return 0;
    const HookProc next = to_ask->back();
    to_ask->pop_back();
    return next(code, wParam, lParam);
}

void windows::follow_key_hooks(void (*follower)(bool)) {
    std::lock_guard hold(hooks().lock);
    hooks().follower = follower;
    note_kinds();
}

bool windows::is_hooked(int kind) { return watched & bit_of(kind); }

Param windows::ask_hooks(int kind, int code, Param wParam, Param lParam) {
    if (!is_hooked(kind)) return 0;
    if (kind != WH_DEBUG && is_hooked(WH_DEBUG)) {
        const DEBUGHOOKINFO asked{lParam, wParam, code};
        if (ask_hooks(WH_DEBUG, HC_ACTION, kind, reinterpret_cast<Param>(&asked))) return 0;
    }
    std::vector<HookProc> chain;
    {
        std::lock_guard hold(hooks().lock);
        const uint32_t thread = gettid();
        for (const Hook& hook : hooks().installed) {
            const bool here = hook.thread == 0 || hook.thread == thread;
            if (hook.kind == kind && here) chain.push_back(hook.procedure);
        }
    }
    std::vector<HookProc>* const outer = std::exchange(to_ask, &chain);
    const Param answer = call_next_hook(code, wParam, lParam);
    to_ask = outer;
    return answer;
}

}  // namespace platform
