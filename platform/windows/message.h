// Messages between windows, threads and programs, and the loop that hands them out.
//
// Inside a program wParam and lParam may carry pointers. Other programs, and all who get a
// broadcast, receive only the low 32 bits of both, and of the system messages only WM_CLOSE.
#pragma once

#include "platform/kernel/objects.h"
#include "platform/windows/window.h"

namespace platform {

// In place of a window: all top-level windows of the PC, hidden ones too.
inline const HWND HWND_BROADCAST = reinterpret_cast<HWND>(uintptr_t{0xFFFF});

// Frees the record that a posted message carries when nobody is left to take it.
using RecordCleanup = void (*)(Param wParam, Param lParam);

struct MSG {
    HWND hwnd;  // null for a message to a thread
    uint32_t message;
    Param wParam;
    Param lParam;
    RecordCleanup cleanup;

    // Set for input only.
    int64_t time = 0;        // by message_clock
    POINT pt{};              // the pointer, on the screen; not for keys
    uint32_t keys = 0;       // the MK_ flags of buttons, Shift, Ctrl and Alt that were down
    char32_t character = 0;  // what a key press types, if anything
};

// The number of a message that programs know by name, from 0xC000, the same in all programs of the
// PC. 0 when it can't be had.
uint32_t register_message(const std::u16string& name);

// Returns what the window's procedure answers, or 1 for a broadcast; 0 when the window or its
// thread ends first, or the time is up. While it waits, the caller's thread handles messages that
// are sent to it. Inside the program there is no time limit. Another program, and all receivers of
// a broadcast together, have 5 seconds to answer; a late receiver still gets the message.
Param send_message(HWND window, uint32_t message, Param wParam, Param lParam);

// False when there is no such window or its queue is full: then a record that the message carries
// is still the caller's. Otherwise it is the receiver's, or goes to the clean-up function when the
// window dies first. Records can't leave their program, so a message to another one is refused when
// it has a clean-up function.
bool post_message(HWND window, uint32_t message, Param wParam, Param lParam,
                  RecordCleanup cleanup = nullptr);

// Posts to a thread of this program that has made a window, or has taken messages or waited for
// them.
bool post_thread_message(uint32_t thread, uint32_t message, Param wParam, Param lParam,
                         RecordCleanup cleanup = nullptr);

// Once all posted messages are taken, the thread's loop gets WM_QUIT with this code in wParam.
void post_quit_message(int code);

// Handles what was sent to the thread, then takes the next message: posted ones first, then quit,
// input, WM_PAINT, WM_TIMER. False when there is none.
bool take_message(MSG& message);

// Handles what was sent to the thread, and takes nothing. For a thread that waits for another
// program by looking again and again.
void handle_sent_messages();

// Waits for the next message and takes it. False for WM_QUIT. Not for a modal loop, which ends with
// its window: a sent message may close the window, and get_message would still wait for a message
// to take. Such a loop uses take_message and wait_for_message.
bool get_message(MSG& message);

// Waits until a message was sent or can be taken, or for any of the objects. For a message, the
// outcome is kWordChanged.
WaitResult wait_for_message(std::span<const ObjectHandle> objects = {});

// Hands a message that was taken to its window's procedure.
Param dispatch_message(const MSG& message);

// Gives the window a WM_TIMER with this id in wParam each time the period is over, at least 10 ms
// apart and never more than one at a time. Starting a timer that runs gives it the new period.
// False when there is no such window.
bool start_timer(HWND window, uint32_t id, uint32_t period_ms);
bool stop_timer(HWND window, uint32_t id);

// For the code that reads keys and mouse, and the code that draws. Input comes after posted
// messages. A window gets WM_PAINT, after all input, as long as it is marked. A mouse move replaces
// another that waits at the end of the queue.
bool post_input(const MSG& input);
void mark_for_paint(HWND window, bool marked);

// A function that sees input and WM_PAINT on the window's thread as they are taken. It may change
// the message, also its window, and returns false when nobody else is to get the message. A program
// has one such function.
using InputRouter = bool (*)(MSG& message);
void set_input_router(InputRouter router);

// Asks the program of a top-level window to show it in front of all others, and to give it the
// keys. The request is the registered message of this name.
constexpr char16_t kToFrontMessage[] = u"ZN to the front";
bool bring_to_front(HWND window);

}  // namespace platform
