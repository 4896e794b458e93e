#include "install/common/stopped_programs.h"

#include <unistd.h>

#include "platform/windows/window.h"

namespace zn {

StoppedPrograms::StoppedPrograms() {
    constexpr char16_t kRecording[] = u"Zorvane shell";  // the class of a window, while it records
    constexpr int kLooksASecond = 20, kMostSeconds = 60;
    if (!hold_.is_mine()) return;
    hold_.AskPrograms();
    for (int look = 1; look < kMostSeconds * kLooksASecond; ++look) {
        if (!platform::find_window(kRecording, nullptr)) return;
        usleep(1'000'000 / kLooksASecond);
        if (look % kLooksASecond == 0) hold_.AskPrograms();  // one that was just starting
    }
}

}  // namespace zn
