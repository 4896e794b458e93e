// The recorder's beeps, on the PC's speakers. Silent without a sound card.
#pragma once

#include "common/sync/worker.h"

namespace zn {

class Beeper {
 public:
    struct Tone {
        int hertz, ms;
    };
    // Does not wait. A beep that finds another one waiting is left out.
    void Beep(Tone tone);

 private:
    Worker thread_{1};
};

}  // namespace zn
