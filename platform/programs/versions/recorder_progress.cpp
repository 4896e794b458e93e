#include "platform/programs/versions/recorder_progress.h"

#include "platform/programs/versions/successor.h"
#include "platform/windows/message.h"

namespace platform {

std::chrono::milliseconds RecorderProgress::Look() {
    constexpr int kMostStarts = 3;
    const HWND recorder = find_window(kRecorderClass, nullptr);
    if (recorder && recorder != recorder_) {
        recorder_ = recorder;
        ++starts_;
    }
    const bool is_restless = starts_ > kMostStarts;
    const HWND recording = is_restless ? nullptr : platform::recording_window();
    const uint32_t work = recorder && !recording
                              ? send_message(recorder, register_message(kStoreWorkMessage), 0, 0)
                              : 0;
    const Clock::time_point now = Clock::now();
    if (recording != recording_ || work != work_) changed_ = now;
    recording_ = recording;
    work_ = work;
    return is_restless ? std::chrono::milliseconds::max()
                       : std::chrono::duration_cast<std::chrono::milliseconds>(now - changed_);
}

bool RecorderProgress::is_in_vain() const {
    return recording_ && send_message(recorder_, register_message(kStoreTroubleMessage), 0, 0) == 1;
}

}  // namespace platform
