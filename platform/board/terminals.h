// The board's terminals are files in the root: `cameras` and `alarm-inputs` are read whenever they
// change, `outputs` is written. Terminals does that on its own thread, so that callers don't wait
// for a disk. Only the constructor, connect() and the destructor may wait for one.
#pragma once

#include <atomic>
#include <condition_variable>
#include <map>
#include <mutex>
#include <optional>
#include <thread>

#include "platform/board/inputs/switchboard.h"

namespace platform::board {

class Terminals {
 public:
    explicit Terminals(const CameraNotice& notice);
    ~Terminals();

    // From now on the cameras are asked for pictures. Set their sources before: a camera that is
    // asked with an old login may lock itself.
    void connect();
    const Switchboard& inputs() const { return inputs_; }
    uint16_t alarm_inputs() const { return alarm_inputs_; }
    void wait_for_alarm_inputs(uint16_t known, int milliseconds);
    // Sets a source that the camera uses in place of its line in the file `cameras`. Without a
    // source, that line counts again.
    void set_source(int camera, std::optional<Source> source);
    // Sets the line "name:state" of the file `outputs`. A state that is not empty begins with a
    // blank.
    void set_output(const std::string& name, const std::string& state);

 private:
    void run(const std::stop_token& stop);
    void wake() const;
    bool read_files();  // false when it has to be tried again
    void write_outputs();

    const CameraNotice camera_notice_;
    const Notice notice_;  // for messages that concern no single camera
    Switchboard inputs_;
    std::atomic<uint16_t> alarm_inputs_ = 0;
    // Only the thread uses these: the files as they were last read and written.
    std::string alarm_text_, output_text_;
    Sources lines_;

    std::condition_variable alarm_inputs_changed_, connected_changed_;  // under the mutex
    std::mutex mutex_;                                                  // guards the next four
    bool may_connect_ = false, connected_ = false;
    std::map<int, Source> set_sources_;
    std::map<std::string, std::string> outputs_;
    const int wake_fd_, watch_fd_;
    std::jthread thread_;
};

}  // namespace platform::board
