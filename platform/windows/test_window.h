// A window for tests: its messages go to a function of the test.
#pragma once

#include "platform/windows/message.h"

namespace platform {

struct TestWindow {
    using Handler = std::function<Param(uint32_t message, Param wParam, Param lParam)>;

    explicit TestWindow(Handler handler = {}, HWND parent = nullptr, uint32_t style = 0,
                        const std::u16string& title = u"")
        : handler(std::move(handler)) {
        register_class(u"test", 0, kDefaultProc);
        const WindowProc procedure{handle, this};
        window = create_window({u"test", title, style, 0, {}, parent, 0, nullptr}, &procedure);
    }
    ~TestWindow() { destroy_window(window); }

    static Param handle(void* object, HWND window, uint32_t message, Param wParam, Param lParam) {
        const Handler& handler = static_cast<TestWindow*>(object)->handler;
        return handler ? handler(message, wParam, lParam)
                       : kDefaultProc(window, message, wParam, lParam);
    }

    Handler handler;
    HWND window;
};

// Runs the thread's loop until it is told to quit.
inline void run_loop() {
    for (MSG message; get_message(message);) dispatch_message(message);
}

}  // namespace platform
