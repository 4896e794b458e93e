// The library zncrash, which a program loads at its start through ZnCrashHandler. A crash writes a
// report into the program folder and does no more; all else is left to the program's next start.
// Each program keeps its newest 20 reports.
#pragma once

extern "C" {

void StartCrashReports();
void StopCrashReports();  // before the library is unloaded

// Whether the user is told of a report. Without this call, he is.
void SetShowDlg(int show);
// Calls `show` with the name of this program's newest report, unless it was shown before. Begins to
// send the reports that were not sent yet, when the PC's options name a host.
void TellOfCrashReports(void (*show)(const char* name));
}
