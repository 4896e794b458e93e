// How the programs of the PC make way for a new version, and come back as that version.
//
// The installer of a new version has a ProgramHold. Each program that is asked to make way shuts
// down as usual. At the end of its main it waits until nobody holds the programs any more, ten
// minutes at most, and executes the file with its name in the program folder, with the same
// arguments. So a service stays the same service, and a console comes back on its own screen.
// Should the installer die, all come back at once.
//
//     const platform::ProgramHold hold;
//     if (hold.is_mine() && !hold.StopPrograms(pause)) return false;
//     ... replace the files ...
#pragma once

#include <functional>

#include "platform/kernel/objects.h"
#include "platform/windows/window.h"

namespace platform {

// The broadcast that asks programs to make way.
constexpr char16_t kMakeWayMessage[] = u"ZN_UPG_EXIT_DVR_MSG";

// The recorder has a hidden window of this class from the moment when it records until its
// recordings are closed.
constexpr char16_t kRecordingClass[] = u"Zorvane shell";
HWND recording_window();  // null while nothing is recorded

// Belongs to the thread that made it.
class ProgramHold {
 public:
    ProgramHold();
    ~ProgramHold();
    ProgramHold(const ProgramHold&) = delete;
    ProgramHold& operator=(const ProgramHold&) = delete;

    // False when somebody else holds the programs already, such as the program that has started
    // this installer.
    bool is_mine() const { return mine_; }
    // Asks the programs to make way, and waits until no recorder records any more. `pause` waits
    // for a moment and returns whether to go on; once it returns false, so does this function.
    bool StopPrograms(const std::function<bool()>& pause) const;

 private:
    const ObjectHandle mutex_;
    const bool mine_;
};
// Whether an installer holds the programs. A program that starts meanwhile plans its successor, and
// ends. False in a program that has already waited ten minutes for the installer.
bool are_programs_held();

// To be called when this program is about to end and has to come back, for example because it was
// asked to make way.
void plan_successor();
// Every main calls this last. Returns when no successor is planned, when a signal has told the
// program to end, or when the successor's file can't be executed.
void become_successor(char** arguments);
// For a program that hangs before the end of its main: ends all its threads where they are, and
// starts the planned successor, which waits for the installer in this program's place.
[[noreturn]] void end_at_once();

}  // namespace platform
