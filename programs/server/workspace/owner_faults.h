// Logs what is wrong with the files that the PC's owner edits: each fault once, until he has mended
// it.
#pragma once

#include <mutex>
#include <string>
#include <vector>

namespace zn {

class ServerLog;

// Any thread may call.
class OwnerFaults {
 public:
    // For the start: logs all faults, without waiting to see whether a file is just being written.
    void Tell(ServerLog& log);
    // For every few seconds: logs a new fault only if it is still there at the next call, because
    // an editor may be half way through writing the file.
    void TellNew(ServerLog& log);

 private:
    std::mutex lock_;  // guards the rest
    // The faults that the last look has found, and those of them that are logged.
    std::vector<std::string> seen_, told_;
};

}  // namespace zn
