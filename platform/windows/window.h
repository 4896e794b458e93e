// Windows without a screen: how they are made and found, to which window they belong, and how they
// end.
//
// Code that draws windows, reads keys for them or wraps them in classes builds on this header and
// on message.h, which moves messages between windows.
//
// A window belongs to the thread that made it. Its messages run there and nowhere else. Any thread
// may ask about a window of its program, and change it. A change about which the window gets
// messages is made on the window's thread, while the caller waits.
//
// Of another program's windows only the top-level ones are known: is_window, window_thread,
// find_window, find_far_windows and the messages of message.h work with them. All other functions
// answer as if there were no such window.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/types.h"
#include "platform/windows/numbers.h"

namespace platform {

// Stands for a 32-bit number above 0xFFFF that is unique on the PC and not used again soon. It
// points to nothing.
using HWND = struct WindowNumber*;

// What handles a window's messages: a function and the object that it works for. A procedure that
// takes another one's place calls the old one for all messages that it doesn't handle.
struct WindowProc {
    Param (*function)(void* object, HWND window, uint32_t message, Param wParam, Param lParam);
    void* object;

    Param operator()(HWND window, uint32_t message, Param wParam, Param lParam) const {
        return function(object, window, message, wParam, lParam);
    }
};

// The default procedure: WM_CLOSE destroys the window, WM_SETTEXT stores the title, and WM_PAINT
// undoes mark_for_paint.
extern const WindowProc kDefaultProc;

// False when the program already has a class of that name.
bool register_class(const std::u16string& name, uint32_t style, WindowProc procedure);

// How a window is to be; WM_CREATE carries its address in lParam.
struct CREATESTRUCT {
    std::u16string class_name;
    std::u16string title;
    uint32_t style;
    uint32_t ex_style;
    RECT rect;
    // With WS_CHILD the parent, otherwise a window whose top-level window becomes the owner.
    HWND parent;
    uint32_t id;   // of a child, among its parent's children
    void* object;  // for the procedure
};

// The window has this procedure, or without one its class's procedure, from its first message on.
// Null when the class or the parent does not exist, when a hook refuses, or when WM_CREATE was
// answered with -1 or led to the window's destruction.
HWND create_window(const CREATESTRUCT& how, const WindowProc* procedure = nullptr);

// Destroys the windows that this one owns, sends it WM_DESTROY, destroys its children, sends it
// WM_NCDESTROY; then its number is dead. False when it was dead or dying, or a hook refuses.
bool destroy_window(HWND window);

// The hook runs on the window's thread once the window is dead and none of its messages is running
// any more: the place where its object may delete itself. The latest hook runs first. When a thread
// ends, its windows go without a message and without these hooks, because their objects may be
// gone. False when there is no such window.
bool add_last_hook(HWND window, std::function<void()> hook);

// The first top-level window with this class and this title, of which null stands for any.
HWND find_window(const char16_t* class_name, const char16_t* title);
// The top-level windows of other programs that have this class.
std::vector<HWND> find_far_windows(const std::u16string& class_name);

bool is_window(HWND window);
uint32_t window_thread(HWND window);  // as gettid tells it, 0 for no window
std::u16string window_class(HWND window);
uint32_t class_style(HWND window);

std::u16string window_title(HWND window);
// Sends WM_SETTEXT.
bool set_window_title(HWND window, const std::u16string& title);

uint32_t window_style(HWND window);
uint32_t window_ex_style(HWND window);
// A change of style is told by WM_STYLECHANGING, whose receiver may still correct this record in
// lParam, and then by WM_STYLECHANGED. wParam is GWL_STYLE or GWL_EXSTYLE.
struct STYLESTRUCT {
    uint32_t styleOld, styleNew;
};
void set_window_style(HWND window, uint32_t style);
void set_window_ex_style(HWND window, uint32_t style);
// Clears and sets bits that only tell a state, without a message. Returns the previous style.
uint32_t change_style_bits(HWND window, uint32_t clear, uint32_t set);

uint32_t window_id(HWND window);
void set_window_id(HWND window, uint32_t id);

HWND window_parent(HWND window);  // null for a top-level window
HWND window_owner(HWND window);
// True when `inner` is the window itself or lies in it, at any depth.
bool holds_window(HWND window, HWND inner);
std::vector<HWND> child_windows(HWND window);  // of null: the program's top-level windows
HWND child_by_id(HWND window, uint32_t id);

// Returns the procedure that the window had before.
WindowProc set_window_proc(HWND window, WindowProc procedure);

// One value for the window's main object, and any number of others by name. 0 when none was set;
// setting 0 removes a property. What the values point to stays the caller's.
Param window_data(HWND window);
void set_window_data(HWND window, Param data);
Param window_property(HWND window, const std::u16string& name);
void set_window_property(HWND window, const std::u16string& name, Param value);

// The windows that get the keys (focus) and the mouse (capture), one of each for every thread. The
// setters return the previous window. They tell both windows by WM_KILLFOCUS and WM_SETFOCUS, or
// the one that loses the mouse by WM_CAPTURECHANGED. The focus stays where it is, and the setter
// returns null, when the new window doesn't take input or a hook refuses.
HWND focus_window();
HWND set_focus_window(HWND window);
HWND capture_window();
HWND set_capture_window(HWND window);

// True when the window was disabled before. A change is told by WM_ENABLE. A window that is being
// disabled gets WM_CANCELMODE first, and it and the windows in it lose focus and capture.
bool enable_window(HWND window, bool enable);
// False when the window is disabled, or lies in one that is.
bool takes_input(HWND window);

}  // namespace platform
