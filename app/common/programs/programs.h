// Finding, starting, raising and ending the suite's programs on this PC. Each is told by its
// application id, such as GetZnAppId(kAppPlayback). Results are 1 and 0.
#pragma once

#include <string>

#include "platform/windows/window.h"
#include "services/identity/app_id.h"

namespace zn {

std::u16string frame_class_name(uint32_t id);
std::u16string app_window_title(uint32_t id);

platform::HWND GetZnAppFrameWnd(uint32_t id);  // null when it has none
platform::HWND GetUpAgentApp();                // null when the upgrade agent does not run
bool has_up_agent_screen();                    // on which it can ask for a file

// Whether its file lies in the program folder.
int IsInstalledZnApp(uint32_t id);
// Whether its frame exists; with `started` also that it has finished starting.
int IsExecZnApp(uint32_t id, int started);
// The command line, if any, is one argument. Returns as soon as the program has been started.
int ExecZnApp(uint32_t id, const char16_t* command_line);
// Has the frame (null: that of the id) show itself in front, also a hidden one, and with
// `tell_shown` sends it g_uShowConsoleMsg afterwards. 0 when there is none, or one that cannot be
// seen, since it was started where there is no screen.
int ShowZnApp(uint32_t id, platform::HWND frame, int tell_shown, int = 0);
// ShowZnApp when it runs, else ExecZnApp.
int show_or_start(uint32_t id);

// Which of the watch and playback consoles has last raised or started this program.
int GetLastActivateZnApp(ZnApp& application);

// Asks the program to end, and waits that long. 1 when it is gone.
int ExitZnApp(uint32_t id, uint32_t wait_ms);
// Ends the consoles and then the recorder, all but the caller; by force those that do not listen.
void ExitZnSoftware(uint32_t caller);

enum ExitType : int { kExitShutDown, kExitReboot, kExitLogOff };
// With `end_programs`, ExitZnSoftware first. 0, and nothing is ended, unless the PC's options allow
// it. 0 also when the system refuses; the recorder is started again then.
int ExitZnSystem(int type, int end_programs, uint32_t caller);

}  // namespace zn
