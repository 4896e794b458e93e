// What an owner wants to know at the end: where he finds the product, and whether it records.
#pragma once

#include <string>

#include "install/setup/start_up.h"
#include "platform/programs/versions/recorder_progress.h"

namespace zn {

// The entry of the menu with which to begin; "" when the set makes none.
std::string FirstEntry(const StartUp& start);

// Of the recorder that the set has brought, if any. Its start takes some seconds, and more when it
// has to mend recordings.
class RecorderStart {
 public:
    explicit RecorderStart(const StartUp& start);

    enum State { kNoRecorder, kStarting, kRecording, kNotRecording, kInVain };
    State Look();
    // By which it can be started from a terminal.
    static std::string Command();

 private:
    const bool is_there_;
    platform::RecorderProgress progress_;
    bool has_ended_old_ = false;
};

}  // namespace zn
