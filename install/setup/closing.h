// What the installer tells an owner at the end: where he finds the product, and whether it records.
#pragma once

#include <string>

#include "install/setup/start_up.h"
#include "platform/programs/versions/recorder_progress.h"

namespace zn {

// The menu entry with which an owner begins; "" when the installation set makes none.
std::string FirstEntry(const StartUp& start);

// Watches the recorder that the set has brought, if any, while it starts. That takes some seconds,
// and more when it has to mend recordings.
class RecorderStart {
 public:
    explicit RecorderStart(const StartUp& start);

    // kInVain: the recorder runs, but can record nothing, as on a full disk.
    enum State { kNoRecorder, kStarting, kRecording, kNotRecording, kInVain };
    State Look();
    // The command that starts the recorder from a terminal.
    static std::string Command();

 private:
    const bool is_there_;
    platform::RecorderProgress progress_;
    bool has_ended_old_ = false;
};

}  // namespace zn
