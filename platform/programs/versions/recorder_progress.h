// How a recorder that starts gets on, as seen from other programs. Before it records it may have to
// convert or mend recordings, or to wait for a drive, and that takes what it takes.
#pragma once

#include <chrono>

#include "platform/windows/window.h"

namespace platform {

// A recorder's hidden window, there from its start on. It answers the message with a number that
// changes as long as it gets on with its store, and with 0 when it is not at it.
constexpr char16_t kRecorderClass[] = u"znsvr_workspace";
constexpr char16_t kStoreWorkMessage[] = u"ZN_STORE_WORK_MSG";
// Answered with 1 while it runs and can record nothing, as on a full disk.
constexpr char16_t kStoreTroubleMessage[] = u"ZN_STORE_TROUBLE_MSG";

// The service that starts it with the PC (platform/shell/boot_service.h).
constexpr char kRecorderService[] = "zorvane";

class RecorderProgress {
 public:
    // For how long nothing has changed: it has recorded without a break, or has neither begun to
    // nor got on with its store. Endless for one that starts again and again.
    std::chrono::milliseconds Look();

    // As it was then.
    bool records() const { return recording_ != nullptr; }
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
