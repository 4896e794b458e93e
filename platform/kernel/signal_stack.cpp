#include "platform/kernel/signal_stack.h"

#include <signal.h>

namespace platform {

SignalStack::SignalStack() {
    constexpr size_t kSize = 64 * 1024;
    stack_t stack{};
    if (sigaltstack(nullptr, &stack) != 0 || !(stack.ss_flags & SS_DISABLE)) return;
    memory_.reset(new char[kSize]);
    stack = {.ss_sp = memory_.get(), .ss_flags = 0, .ss_size = kSize};
    sigaltstack(&stack, nullptr);
}

SignalStack::~SignalStack() {
    const stack_t none{.ss_sp = nullptr, .ss_flags = SS_DISABLE, .ss_size = 0};
    if (memory_) sigaltstack(&none, nullptr);
}

}  // namespace platform
