// What is wrong with the files that the PC's owner edits, in the event log: once, until he has
// mended it.
#pragma once

#include <mutex>
#include <string>
#include <vector>

namespace zn {

class ServerLog;

// Any thread may call.
class OwnerFaults {
 public:
    // At the start, when nobody waits to see whether a file is just being written.
    void Tell(ServerLog& log);
    // Every few seconds. What was not there the last time waits for the next: an editor may be half
    // way through writing the file.
    void TellNew(ServerLog& log);

 private:
    std::mutex lock_;                       // guards the rest
    std::vector<std::string> seen_, told_;  // of those that are there now
};

}  // namespace zn
