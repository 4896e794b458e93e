// Ends the suite's programs while a version is installed or removed. When the object goes, each
// starts again as the program that then lies in its place.
#pragma once

#include "platform/programs/versions/successor.h"

namespace zn {

class StoppedPrograms {
 public:
    // Asks the programs to end, and waits until the recorder has closed its recordings, a minute at
    // most. Does nothing when the program that has started this one holds them already.
    StoppedPrograms();
    bool are_mine() const { return hold_.is_mine(); }

 private:
    const platform::ProgramHold hold_;
};

}  // namespace zn
