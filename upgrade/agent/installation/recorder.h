// The recorder of this PC as the agent sees it from outside: whether it records, before a version
// is installed and after it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/sync/worker.h"
#include "platform/programs/window_process.h"

namespace zn {

class Recorder {
 public:
    // One that has just been started is waited for.
    explicit Recorder(Worker& worker);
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
