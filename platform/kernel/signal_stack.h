// A second stack for the signal handlers of the calling thread, so that a crash can be reported
// even when the thread has run out of its own.
#pragma once

#include <memory>

namespace platform {

// A thread that has such a stack already keeps it.
class SignalStack {
 public:
    SignalStack();
    ~SignalStack();

 private:
    std::unique_ptr<char[]> memory_;
};

}  // namespace platform
