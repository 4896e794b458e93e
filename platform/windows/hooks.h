// Functions that watch what the windows of this program do, and may hold some of it back.
#pragma once

#include "platform/windows/message.h"

namespace platform {

// What a hook watches, by the usual numbers. Each comment says when the hook is called, and after
// the colon what it gets in lParam. A message is taken when a thread gets it from its queue.
constexpr int WH_KEYBOARD = 2;     // a key message is taken, key in wParam: the message's lParam
constexpr int WH_GETMESSAGE = 3;   // a message is taken, which the hook may change: a MSG
constexpr int WH_CALLWNDPROC = 4;  // a sent message is about to be handled: a CWPSTRUCT
constexpr int WH_CBT = 5;          // the codes below
constexpr int WH_MOUSE = 7;  // a mouse message, in wParam, has found its window: a MOUSEHOOKSTRUCT
constexpr int WH_FOREGROUNDIDLE = 11;  // a thread is about to wait for messages
constexpr int WH_CALLWNDPROCRET = 12;  // a message that was sent has been handled: a CWPRETSTRUCT

// These two watch keys and mouse before a window gets them; the message is in wParam. While a hook
// watches the keys, the active window also gets keys that the desktop otherwise keeps for itself.
constexpr int WH_KEYBOARD_LL = 13;  // a KBDLLHOOKSTRUCT
constexpr int WH_MOUSE_LL = 14;     // a MOUSEHOOKSTRUCT without a window

constexpr int WH_SHELL = 10;        // top-level windows come, go and are activated: the codes below
constexpr int WH_MSGFILTER = -1;    // a modal box or a menu is about to handle a message: a MSG
constexpr int WH_SYSMSGFILTER = 6;  // the same, asked before WH_MSGFILTER
constexpr int WH_DEBUG = 9;  // hooks are about to be asked, their kind in wParam: a DEBUGHOOKINFO

// WH_JOURNALRECORD watches input, a MSG, as the thread takes it from its queue. WH_JOURNALPLAYBACK
// gives input in place of the user's, which is dropped meanwhile. For HC_GETNEXT, the hook fills
// the MSG and answers in how many milliseconds the message is due. If that is above 0, the hook is
// asked for the message again after this time. If it is 0, the thread gets the message, and HC_SKIP
// tells the hook to go on to the next.
constexpr int WH_JOURNALRECORD = 0;
constexpr int WH_JOURNALPLAYBACK = 1;

constexpr int HC_ACTION = 0;  // for the kinds that have no codes of their own
constexpr int HC_GETNEXT = 1;
constexpr int HC_SKIP = 2;

// The codes of WH_CBT say what is about to happen to the window in wParam. Beside each stands what
// lParam carries. An answer other than 0 prevents what is about to happen. From a hook that watches
// keys or mouse, such an answer keeps the message from its window.
constexpr int HCBT_CREATEWND = 3;   // a CREATESTRUCT
constexpr int HCBT_DESTROYWND = 4;  // nothing
constexpr int HCBT_SETFOCUS = 9;    // the window that loses the focus

// The codes of WH_SHELL, with the window in wParam. For a window that has an owner, only
// HSHELL_WINDOWACTIVATED comes.
constexpr int HSHELL_WINDOWCREATED = 1;
constexpr int HSHELL_WINDOWDESTROYED = 2;
constexpr int HSHELL_WINDOWACTIVATED = 4;

constexpr int MSGF_DIALOGBOX = 0;
constexpr int MSGF_MENU = 2;

constexpr uint32_t LLKHF_ALTDOWN = 0x20;
constexpr uint32_t LLKHF_UP = 0x80;
struct KBDLLHOOKSTRUCT {
    uint32_t vkCode, flags;
};

struct MOUSEHOOKSTRUCT {
    POINT pt;
    HWND hwnd;
    uint32_t wHitTestCode;
};

struct CWPSTRUCT {
    Param lParam, wParam;
    uint32_t message;
    HWND hwnd;
};

struct CWPRETSTRUCT {
    Param lResult, lParam, wParam;
    uint32_t message;
    HWND hwnd;
};

struct DEBUGHOOKINFO {
    Param lParam, wParam;  // what the hooks will be asked
    int code;
};

// lParam carries what stands above: a number, or the address of a record.
using HookProc = Param (*)(int code, Param wParam, Param lParam);

// The hook that was installed last is asked first, on the thread where the event happens. Thread 0
// stands for all threads. Returns 0 for an unknown kind.
uint32_t install_hook(int kind, HookProc procedure, uint32_t thread);
bool remove_hook(uint32_t hook);

// For a hook that is being asked: returns what the hooks installed before it answer, or 0 when
// there are none.
Param call_next_hook(int code, Param wParam, Param lParam);

namespace windows {

bool is_hooked(int kind);

// Asks the hook of this kind that was installed last about something that is happening, and returns
// its answer, or 0 without a hook. The other hooks are only asked by call_next_hook(). When a
// WH_DEBUG hook answers other than 0, no other hook is asked, and 0 is returned.
Param ask_hooks(int kind, int code, Param wParam, Param lParam);

// Calls `follower` at once, and after each change of the hooks, with whether there is a
// WH_KEYBOARD_LL hook.
void follow_key_hooks(void (*follower)(bool watched));

}  // namespace windows
}  // namespace platform
