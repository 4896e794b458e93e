// The real playback console on the test's PC, whose recorder has the recordings that a test asks
// for.
#pragma once

#include <gmock/gmock.h>

#include "platform/desktop/driver/testing/driver.h"
#include "tests/display/footage.h"

namespace zntest {

// The midnight between two days ago and yesterday.
utime midnight();

// `time` as the console writes it: "2026/03/13", "14:32:07".
std::string date_text(utime time);
std::string clock_text(utime time);

class PlaybackConsole {
 public:
    // The recorder runs, "admin" is logged in, and the console shows today. Camera 0 goes on
    // recording. `prepare` runs before the recorder starts.
    explicit PlaybackConsole(const Recordings& recordings, const std::string& screen = "1280x720",
                             const std::function<void(RealRecorder&)>& prepare = {});

    Driver* operator->() { return &*driver_; }
    void Start();  // starts the console again, and kills one that still runs

    void WaitUntilIdle();
    // These type a date or a time, and wait until the console has followed.
    void Type(const std::string& picker, const std::string& fields);
    void GoToDay(utime time) { Type("IDC_TMLN_DATE", date_text(time)); }
    void GoTo(utime time) { Type("IDC_TMLN_TIME", clock_text(time)); }
    void WaitForCursor(utime time);  // to the second
    // A point in a view where neither a text nor a sign is, in a division of 1, 4, 9 or 16.
    platform::POINT View(int position, int division);
    void WaitForCamera(int camera, int position, int division);  // -1: an empty view
    void ClickRow(int camera);
    void ClickNoon();  // the middle of the timeline's ruler
    void OpenFolder(const std::string& path);

    RealRecorder recorder{{.cameras = 1, .room_mb = 2000, .on_this_pc = true}};

 private:
    std::string screen_;
    std::optional<Driver> driver_;
};

}  // namespace zntest
