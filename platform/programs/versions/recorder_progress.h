// Tells other programs whether a starting recorder makes progress. Before the recorder records, it
// may have to convert or mend recordings, or to wait for a drive, and there is no limit to how long
// that takes.
#pragma once

#include <chrono>

#include "platform/windows/window.h"

namespace platform {

// The class of a recorder's hidden window, which is there from the recorder's start on. It answers
// kStoreWorkMessage with a number that changes as long as work on its store goes on, and with 0
// when there is no such work.
constexpr char16_t kRecorderClass[] = u"znsvr_workspace";
constexpr char16_t kStoreWorkMessage[] = u"ZN_STORE_WORK_MSG";
// Answered with 1 while the recorder runs and can record nothing, as on a full disk.
constexpr char16_t kStoreTroubleMessage[] = u"ZN_STORE_TROUBLE_MSG";

// The service that starts the recorder with the PC (platform/shell/boot_service.h).
constexpr char kRecorderService[] = "zorvane";

class RecorderProgress {
 public:
    // Asks the recorder. If it records now (see records()), returns for how long it has done so
    // without a break; otherwise for how long it has made no progress with its store. Counts only
    // the time since this object was made. Returns the largest value when the recorder ends and
    // starts again and again.
    std::chrono::milliseconds Look();

    // Whether the recorder was recording at the last Look().
    bool records() const { return recording_ != nullptr; }
    // Whether that recorder can record nothing now, as on a full disk.
    bool is_in_vain() const;
    HWND recording_window() const { return recording_; }

 private:
    using Clock = std::chrono::steady_clock;

    HWND recorder_ = nullptr, recording_ = nullptr;
    uint32_t work_ = 0;
    int starts_ = 0;
    Clock::time_point changed_ = Clock::now();
};

}  // namespace platform
