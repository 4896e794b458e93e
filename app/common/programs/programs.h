// Finding, starting, raising and ending the suite's programs on this PC. Each is identified by its
// application id, such as GetZnAppId(kAppPlayback). Results are 1 and 0.
#pragma once

#include <string>

#include "platform/windows/window.h"
#include "services/identity/app_id.h"

namespace zn {

std::u16string frame_class_name(uint32_t id);
std::u16string app_window_title(uint32_t id);

platform::HWND GetZnAppFrameWnd(uint32_t id);  // null when the program has none
platform::HWND GetUpAgentApp();                // null when the upgrade agent does not run
bool has_up_agent_screen();                    // whether the upgrade agent can show a file dialog

// Whether the program's file lies in the program folder.
int IsInstalledZnApp(uint32_t id);
// Whether the program's frame exists; with `started` also whether the program has finished
// starting.
int IsExecZnApp(uint32_t id, int started);
// Starts the program, and doesn't wait for it. The command line, if any, is passed as one argument.
int ExecZnApp(uint32_t id, const char16_t* command_line);
// Brings a program's frame to the front, even a hidden one. `frame` may be null: then it is the
// frame of `id`. With `tell_shown` the frame gets g_uShowConsoleMsg afterwards. 0 when there is no
// frame, when its program doesn't answer, or when nobody could see the frame because the program
// was started without a screen.
int ShowZnApp(uint32_t id, platform::HWND frame, int tell_shown, int = 0);
// Calls ShowZnApp, and starts the program if that returns 0.
int show_or_start(uint32_t id);

// Gives the console, watch or playback, that last started the calling program or brought it to the
// front. Returns 0 when neither has.
int GetLastActivateZnApp(ZnApp& application);

// Asks the program to end, and waits up to `wait_ms`. 1 when it has ended.
int ExitZnApp(uint32_t id, uint32_t wait_ms);
// Ends the consoles, and then the recorder if it has a window. Leaves the caller and the web watch
// console alone. Kills programs that don't end in time.
void ExitZnSoftware(uint32_t caller);

enum ExitType : int { kExitShutDown, kExitReboot, kExitLogOff };
// Switches off or restarts the PC, or ends the desktop session; with `end_programs`, calls
// ExitZnSoftware first. Returns 0 and ends nothing when the PC's options don't allow it. When the
// system refuses, starts the recorder again and returns 0.
int ExitZnSystem(int type, int end_programs, uint32_t caller);

}  // namespace zn
