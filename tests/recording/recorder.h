// Sixteen cameras and two microphones on a schedule, recorded as the recorder does it but as fast
// as the machine can.
#pragma once

#include <deque>
#include <memory>

#include "store/recdb/recording/writer.h"
#include "store/recdb/recording_database.h"
#include "tests/recording/clip.h"

namespace zntest {

constexpr int kCameras = 16;

constexpr bool has_microphone(int camera) { return camera == 0 || camera == 8; }

// The RecordKind with which the camera records at `time`. The first eight cameras record all the
// time, either for an alarm or continuously. The others fill their pre-alarm buffer until there is
// motion.
uint32_t type_at(int camera, utime time);
constexpr int64_t kSecondsBefore = 5;  // recorded from the buffer when motion begins

// The time of the picture that follows the one at `time`. Every minute begins with a picture.
utime next_picture(utime time, int rate);

class Recorder {
 public:
    Recorder(ZNBEngine& engine, const ClipFormat& format);

    // False when something could not be recorded.
    bool Record(utime from, utime to);
    void BeginFiles();
    // The time of the newest picture that was overwritten.
    utime overwritten() const { return overwritten_; }

 private:
    struct Camera {
        std::unique_ptr<const Clip> clip;
        ZNBWrite* writer = nullptr;
        uint32_t type = 0;
        int picture = 0;
        bool key = true;
        utime last_time = 0;
    };
    bool RecordPicture(int number, utime time);

    ZNBEngine& engine_;
    const int rate_;
    const uint32_t raw_size_;  // of a picture; its encoded form is never larger
    std::deque<Camera> cameras_;
    utime overwritten_ = 0;
};

}  // namespace zntest
