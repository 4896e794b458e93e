// The PC's recorder as the agent sees it from outside: whether it records, before a version is
// installed and after that.
#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <vector>

#include "common/sync/worker.h"
#include "platform/programs/window_process.h"

namespace zn {

class Recorder {
 public:
    // How long to wait for a recorder that has died. Its service starts it again after five
    // seconds, on a busy PC somewhat later.
    static constexpr std::chrono::seconds kMostToComeBack{15};

    // Waits while a recorder is starting. When there is none, waits `to_come_back` for one.
    Recorder(Worker& worker, std::chrono::seconds to_come_back);
    bool was_recording() const { return was_recording_; }

    // Whether the recorder that runs now records for a minute without a break. It may take as long
    // as it needs to open its store, and a minute for everything else.
    bool ProvesItself() const;
    // Kills the recorder instead of asking it to end, because it may hang. Call this only when the
    // recorder doesn't record. A service starts it again.
    void End() const;
    // Starts the recorder again if it was recording, has ended, and no service brings it back.
    void SeeThatItRecords() const;

 private:
    Worker& worker_;
    bool was_recording_ = false;
    std::optional<platform::WindowProcess> process_;
    std::vector<std::u16string> arguments_;
};

}  // namespace zn
