#include "platform/kernel/signal_stack.h"

#include <dlfcn.h>
#include <errno.h>
#include <pthread.h>
#include <signal.h>

#include <new>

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

// Stands in for the system's function, so that every thread of a program gets a signal stack,
// whether std::thread, Qt or a codec starts it. The address sanitizer replaces the function itself,
// and does the same. The thread sanitizer also has its own, without which no program starts.
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
extern "C" int pthread_create(pthread_t* thread, const pthread_attr_t* attributes,
                              void* (*procedure)(void*), void* argument) noexcept {
    static const auto create =
        reinterpret_cast<decltype(&pthread_create)>(dlsym(RTLD_NEXT, "pthread_create"));
    struct Start {
        void* (*procedure)(void*);
        void* argument;
    };
    const auto run = [](void* given) {
        const Start start = *std::unique_ptr<Start>(static_cast<Start*>(given));
        const platform::SignalStack signal_stack;
        return start.procedure(start.argument);
    };
    Start* const start = new (std::nothrow) Start{procedure, argument};
    const int error = start ? create(thread, attributes, run, start) : EAGAIN;
    if (error) delete start;
    return error;
}
#endif
