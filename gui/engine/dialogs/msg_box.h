// The message box of the skin. It answers the button: IDOK, IDYES and so on, and IDCANCEL for
// Escape and for closing it, whatever buttons it has. The first button has the focus.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

// Flags: one set of buttons, one icon, and perhaps a button that sends WM_HELP to the owner.
constexpr uint32_t MB_OK = 0, MB_OKCANCEL = 1, MB_ABORTRETRYIGNORE = 2, MB_YESNOCANCEL = 3,
                   MB_YESNO = 4, MB_RETRYCANCEL = 5, MB_CANCELTRYCONTINUE = 6;
constexpr uint32_t MB_ICONERROR = 0x10, MB_ICONQUESTION = 0x20, MB_ICONWARNING = 0x30,
                   MB_ICONINFORMATION = 0x40;
constexpr uint32_t MB_HELP = 0x4000;
// The second button has the focus, and the look of the main one: for questions whose "yes" cannot
// be undone.
constexpr uint32_t MB_DEFBUTTON2 = 0x100;
constexpr int IDHELP = 9, IDTRYAGAIN = 10, IDCONTINUE = 11;

// Without a caption the box has the title of its owner, or of the main frame.
int MsgBox(HWND owner, const char16_t* text, const char16_t* caption, uint32_t flags);
int MsgBox(const char16_t* text, const char16_t* caption = nullptr, uint32_t flags = MB_OK);

// Ends by itself after that time, with `result`.
int MsgBoxTimer(HWND owner, const char16_t* text, uint32_t milliseconds, int result,
                const char16_t* caption, uint32_t flags);

}  // namespace zn
