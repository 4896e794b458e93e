#include "platform/desktop/classes/application.h"

#include <atomic>

#include "platform/desktop/classes/assertion_box.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/node.h"
#include "platform/text/utf.h"
#include "platform/windows/hooks.h"

namespace platform {
namespace {

std::atomic<CWinApp*> the_application{nullptr};

bool is_kept_from_window(MSG& message) {
    const HWND main = CWnd::handle_of(main_window());
    bool main_has_seen = false;
    for (HWND window = message.hwnd; desktop::is_own_thread(window);
         window = parent_or_owner(window)) {
        CWnd* const object = CWnd::FromHandlePermanent(window);
        if (object && object->PreTranslateMessage(&message)) return true;
        main_has_seen |= window == main;
    }
    CWnd* const last =
        main_has_seen || !desktop::is_own_thread(main) ? nullptr : CWnd::FromHandlePermanent(main);
    return last && last->PreTranslateMessage(&message);
}

void update_idle(HWND window) {
    send_message(window, WM_IDLEUPDATECMDUI, 1, 0);
    for (const HWND child : child_windows(window)) update_idle(child);
}

bool run_loop(const std::function<bool()>& done, const std::function<void(MSG&)>& deliver) {
    bool worked = true;  // since the last idle update
    for (MSG message; !done();) {
        if (take_message(message)) {
            if (message.message == WM_QUIT) return post_quit_message(message.wParam), false;
            deliver(message);
            worked = true;
        } else if (worked) {
            worked = false;
            if (!done()) update_idle_windows();
        } else if (!done()) {
            wait_for_message();
        }
    }
    return true;
}

bool hooks_claim(int code, MSG& message) {
    const Param address = reinterpret_cast<Param>(&message);
    return windows::ask_hooks(WH_SYSMSGFILTER, code, 0, address) ||
           windows::ask_hooks(WH_MSGFILTER, code, 0, address);
}

}  // namespace

CWinApp::CWinApp() { the_application = this; }

CWinApp::~CWinApp() {
    CWinApp* self = this;
    the_application.compare_exchange_strong(self, nullptr);
}

int CWinApp::Main(int argc, char** argv) {
    for (int i = 1; i < argc; ++i) arguments.push_back(to_utf16(argv[i]));
    set_assertion_box(desktop::show_assertion_box);
    running_ = true;
    if (InitInstance()) {
        run_loop([] { return false; }, deliver_message);
        MSG message;
        while (get_message(message)) deliver_message(message);
        exit_code_ = message.wParam;
    }
    running_ = false;
    if (m_pMainWnd) m_pMainWnd->DestroyWindow();
    set_assertion_box(nullptr);
    return ExitInstance();
}

void CWinApp::forget_window(const CWnd* window) {
    if (m_pMainWnd != window) return;
    m_pMainWnd = nullptr;
    if (running_) post_quit_message(0);
}

CWinApp* application() { return the_application; }

CWnd* main_window() {
    const CWinApp* const app = application();
    return app ? app->m_pMainWnd : nullptr;
}

void deliver_message(MSG& message) {
    if (is_kept_from_window(message)) return;
    translate_message(message);
    dispatch_message(message);
}

bool run_loop_until(const std::function<bool()>& done) {
    return run_loop(done, [](MSG& message) {
        if (!hooks_claim(MSGF_DIALOGBOX, message)) deliver_message(message);
    });
}

void run_pending_messages() {
    for (MSG message; take_message(message); deliver_message(message)) {
        if (message.message == WM_QUIT) return post_quit_message(message.wParam);
    }
}

void update_idle_windows() {
    for (const HWND window : desktop::stacked_windows()) {
        if (desktop::is_own_thread(window)) update_idle(window);
    }
}

void desktop::track_input(HWND window, const std::function<bool(const MSG&)>& see) {
    set_capture_window(window);
    bool goes_on = true;
    run_loop([&] { return !goes_on || capture_window() != window; },
             [&](MSG& message) {
                 if (hooks_claim(MSGF_MENU, message)) return;
                 const uint32_t m = message.message;
                 const bool input = (m >= WM_KEYFIRST && m <= WM_KEYLAST) ||
                                    (m >= WM_MOUSEMOVE && m <= WM_MOUSEWHEEL);
                 input ? void(goes_on = see(message)) : deliver_message(message);
             });
    if (capture_window() == window) set_capture_window(nullptr);
}

}  // namespace platform
