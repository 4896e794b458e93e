// The real watch console on the test's PC, with that PC's recorder. IDC_DISP describes each view by
// a line: its camera's number, and words for its state.
#pragma once

#include <optional>

#include "platform/desktop/driver/testing/driver.h"
#include "tests/serving/served_recorder.h"

namespace zntest {

class WatchConsole {
 public:
    explicit WatchConsole(int cameras = 6, std::string screen = "1280x720");

    // Starts the recorder and the console, waits until "admin" sees the cameras, and divides the
    // display into 16 views.
    void start();
    void open();  // starts only the console
    void exit();  // ends the console by its dialog
    Driver& console() { return *console_; }

    void shows(const std::string& first_views);  // waits until IDC_DISP begins with these views
    void divide_by_four();
    // The middle of a view, when `columns` of them stand side by side.
    platform::POINT view(int position, int columns = 2);
    bool has_picture(platform::POINT at);
    void wait_for_picture(platform::POINT at);

    void wait_for_recordings(int camera);  // of some seconds

    void log_out();
    void open_login();
    // Waits for a message box with this text, and presses its first button.
    void confirm(const std::string& text);

    ServedRecorder recorder;  // its file "heard" gets the sound that this PC's programs play

 private:
    const std::string screen_;
    std::optional<Driver> console_;
};

// Types a login into the open dialog, and presses Enter.
void enter_login(Driver& program, const std::string& user, const std::string& password);

}  // namespace zntest
