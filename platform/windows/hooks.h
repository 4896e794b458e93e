// Functions that watch what the windows of this program do, and may hold some of it back.
#pragma once

#include "platform/windows/message.h"

namespace platform {

// What a hook watches, by the usual numbers.
constexpr int WH_KEYBOARD = 2;     // a press or release is taken: its wParam and lParam
constexpr int WH_GETMESSAGE = 3;   // a message is taken, which the hook may change: a MSG
constexpr int WH_CALLWNDPROC = 4;  // a message that was sent is to be handled: a CWPSTRUCT
constexpr int WH_CBT = 5;          // the codes below
constexpr int WH_MOUSE = 7;  // a mouse message, in wParam, has found its window: a MOUSEHOOKSTRUCT
constexpr int WH_FOREGROUNDIDLE = 11;  // a thread is about to wait for messages
constexpr int WH_CALLWNDPROCRET = 12;  // a message that was sent has been handled: a CWPRETSTRUCT

// Keys and mouse before they are given to a window, with the message in wParam. While the keys are
// watched so, the active window also gets those that the desktop would keep for itself.
constexpr int WH_KEYBOARD_LL = 13;  // a KBDLLHOOKSTRUCT
constexpr int WH_MOUSE_LL = 14;     // a MOUSEHOOKSTRUCT without a window

constexpr int WH_SHELL = 10;        // top-level windows come, go and are activated: the codes below
constexpr int WH_MSGFILTER = -1;    // a modal box or a menu is about to handle a message: a MSG
constexpr int WH_SYSMSGFILTER = 6;  // the same, asked first
constexpr int WH_DEBUG = 9;  // hooks are about to be asked, their kind in wParam: a DEBUGHOOKINFO

// Input as the thread takes it from its queue, a MSG, and input that a hook gives in place of the
// user's, which is dropped meanwhile. For HC_GETNEXT the hook fills the MSG, and answers in how
// many milliseconds it wants to be asked again, or 0: then it is taken, and HC_SKIP asks for the
// next.
constexpr int WH_JOURNALRECORD = 0;
constexpr int WH_JOURNALPLAYBACK = 1;

constexpr int HC_ACTION = 0;  // the code for keys and mouse
constexpr int HC_GETNEXT = 1;
constexpr int HC_SKIP = 2;

// An answer other than 0 keeps keys and mouse from their window, and these from happening. The
// window is in wParam.
constexpr int HCBT_CREATEWND = 3;   // a CREATESTRUCT
constexpr int HCBT_DESTROYWND = 4;  // nothing
constexpr int HCBT_SETFOCUS = 9;    // the window that loses the focus

// The window is in wParam.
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

// lParam carries the number or the address of the record that is named above.
using HookProc = Param (*)(int code, Param wParam, Param lParam);

// The latest hook is asked first, on the thread where it happens; thread 0 is all of them. 0 for
// an unknown kind.
uint32_t install_hook(int kind, HookProc procedure, uint32_t thread);
bool remove_hook(uint32_t hook);

// For a hook that is being asked: what those before it answer; 0 when there is none.
Param call_next_hook(int code, Param wParam, Param lParam);

namespace windows {

bool is_hooked(int kind);

// What the hooks answer to something that is happening.
Param ask_hooks(int kind, int code, Param wParam, Param lParam);

// Told at once, and after each change of the hooks, whether WH_KEYBOARD_LL is watched.
void follow_key_hooks(void (*follower)(bool watched));

}  // namespace windows
}  // namespace platform
