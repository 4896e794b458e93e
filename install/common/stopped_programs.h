// The suite's programs make way while a version is put over them or removed, and come back as what
// lies in their place then.
#pragma once

#include "platform/programs/versions/successor.h"

namespace zn {

class StoppedPrograms {
 public:
    // Waits until the recorder has closed its recordings, a minute at most. Does nothing when
    // whoever has started this program holds them already.
    StoppedPrograms();
    bool are_mine() const { return hold_.is_mine(); }

 private:
    const platform::ProgramHold hold_;
};

}  // namespace zn
