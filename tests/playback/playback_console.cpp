#include "tests/playback/playback_console.h"

#include <cmath>
#include <filesystem>

#include "app/panels/timeline/shown_day.h"
#include "common/time/time_format.h"
#include "platform/geometry.h"
#include "platform/text/utf.h"
#include "services/identity/server_info.h"

namespace zntest {
namespace {

constexpr platform::POINT kFirstField{12, 10};

}  // namespace

utime midnight() { return midnight_of(noon() + kDay); }

std::string date_text(utime time) { return platform::to_utf8(TimeFormat().date_of(time)); }

std::string clock_text(utime time) { return platform::to_utf8(TimeFormat().clock_of(time)); }

PlaybackConsole::PlaybackConsole(const Recordings& recordings, const std::string& screen,
                                 const std::function<void(RealRecorder&)>& prepare)
    : screen_(screen) {
    std::filesystem::remove(recorder.root() + "/c/zorvane/bmklist.xml");
    recordings.write();
    if (prepare) prepare(recorder);
    if (!recorder.Start()) throw std::runtime_error(recorder.output());
    SetServerLoginUser(u"admin", u"");
    Start();
}

void PlaybackConsole::Start() {
    driver_.emplace("zncsplb", Driver::Words{}, Driver::Words{"ZORVANE_SCREENS=" + screen_});
    WaitUntilIdle();
    // The console begins with a view for each camera in use, but more cameras were recorded.
    driver_->click("IDC_DIV_16");
    WaitUntilIdle();
}

void PlaybackConsole::WaitUntilIdle() {
    driver_->wait_until("it is idle", [&] { return driver_->enabled("IDC_PLB_PLAY"); });
}

void PlaybackConsole::Type(const std::string& picker, const std::string& fields) {
    driver_->click(picker, kFirstField);
    driver_->key("Ctrl+A");
    for (const char c : fields) isdigit(c) ? driver_->type({c}) : driver_->key("Tab");
    driver_->key("Enter");
    WaitUntilIdle();
}

void PlaybackConsole::WaitForCursor(utime time) {
    driver_->wait_text("IDC_TMLN_DATE", date_text(time));
    driver_->wait_text("IDC_TMLN", "bar " + clock_text(time));
}

platform::POINT PlaybackConsole::View(int position, int division) {
    const platform::RECT display = driver_->rect("IDC_DISP");
    const int in_row = std::lround(std::sqrt(division));
    return {platform::width_of(display) * (position % in_row * 4 + 3) / (in_row * 4),
            platform::height_of(display) * (position / in_row * 2 + 1) / (in_row * 2)};
}

void PlaybackConsole::WaitForCamera(int camera, int position, int division) {
    const platform::POINT at = View(position, division);
    driver_->wait_until("camera " + std::to_string(camera) + " is at " + std::to_string(position),
                        [&] {
                            const COLORREF colour = driver_->pixel("IDC_DISP", at);
                            const bool dark = (colour & 0xE0E0E0) == 0;
                            return camera < 0 ? dark : !dark && camera_of(colour) == camera;
                        });
}

void PlaybackConsole::ClickRow(int camera) {
    constexpr int kRuler = 28, kRow = 22;
    driver_->click("IDC_TMLN", platform::POINT{40, kRuler + camera * kRow + kRow / 2});
}

void PlaybackConsole::ClickNoon() {
    constexpr int kNames = 132, kScrollBar = 16;
    const int width = platform::width_of(driver_->rect("IDC_TMLN"));
    driver_->click("IDC_TMLN", platform::POINT{(kNames + width - kScrollBar) / 2, 14});
}

void PlaybackConsole::OpenFolder(const std::string& path) {
    driver_->click("IDC_SUBOP_OPEN");
    driver_->click("IDC_FILE_NAME");
    driver_->key("Ctrl+A");
    driver_->type(path);
    driver_->click("IDC_FILE_OPEN");
}

}  // namespace zntest
