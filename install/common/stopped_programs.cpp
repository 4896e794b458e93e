#include "install/common/stopped_programs.h"

#include <unistd.h>

namespace zn {

StoppedPrograms::StoppedPrograms() {
    constexpr int kLooksASecond = 20, kMostSeconds = 60;
    if (!hold_.is_mine()) return;
    hold_.StopPrograms([looks = kMostSeconds * kLooksASecond]() mutable {
        usleep(1'000'000 / kLooksASecond);
        return --looks > 0;
    });
}

}  // namespace zn
