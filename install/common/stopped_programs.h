// Ends the suite's programs while a version is installed or removed. When the object is destroyed,
// each program starts again from the file that then has its name, if there is one.
#pragma once

#include "platform/programs/versions/successor.h"

namespace zn {

class StoppedPrograms {
 public:
    // Asks the programs to end, and waits until the recorder has closed its recordings, a minute at
    // most. Does nothing when another program already has a ProgramHold, such as the upgrade agent
    // that has started this one.
    StoppedPrograms();
    bool are_mine() const { return hold_.is_mine(); }

 private:
    const platform::ProgramHold hold_;
};

}  // namespace zn
