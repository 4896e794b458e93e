// The library zncrash, which a program loads at its start through ZnCrashHandler. A crash writes a
// report into the program folder and does no more; all else is left to the program's next start.
// Each program keeps its newest 20 reports.
#pragma once

extern "C" {

void StartCrashReports();
void StopCrashReports();  // before the library is unloaded

// Whether the user is told of a report; at first he is.
void SetShowDlg(int show);
// Of this program's reports, gives `show` the name of the newest unless it was given before; and
// begins to send those that were not sent, when the PC's options name a host.
void TellOfCrashReports(void (*show)(const char* name));
}
