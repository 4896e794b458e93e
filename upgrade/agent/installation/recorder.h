// The recorder of this PC as the agent sees it from outside: whether it records, before a version
// is installed and after it.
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
    // A service that has died starts again after five seconds, on a busy PC some more.
    static constexpr std::chrono::seconds kMostToComeBack{15};

    // One that is starting is waited for, and one that is not there for as long as is said.
    Recorder(Worker& worker, std::chrono::seconds to_come_back);
    bool was_recording() const { return was_recording_; }

    // Whether what runs in its place has recorded for a minute without a break. It may take as long
    // as it likes to open its store, and a minute for all else.
    bool ProvesItself() const;
    // Ends what neither records nor hears that it shall make way. A service starts anew.
    void End() const;
    // Whoever runs it as a service starts it again in a moment; else it is up to us.
    void SeeThatItRecords() const;

 private:
    Worker& worker_;
    bool was_recording_ = false;
    std::optional<platform::WindowProcess> process_;
    std::vector<std::u16string> arguments_;
};

}  // namespace zn
