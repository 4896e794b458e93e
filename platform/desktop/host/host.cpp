#include "platform/desktop/host/host.h"

#include <stdio.h>
#include <stdlib.h>

#include <mutex>

#include "platform/desktop/driver/requests.h"
#include "platform/desktop/host/screen.h"
#include "platform/drawing/module/module.h"
#include "platform/text/format.h"
#include "platform/windows/hooks.h"

namespace platform::desktop {
namespace {

constexpr RECT kUsualScreen{0, 0, 1920, 1080};

std::vector<RECT> screens_of_setting() {
    std::vector<RECT> screens;
    const char* text = getenv("ZORVANE_SCREENS");
    int width, height, length;
    while (text && sscanf(text, "%5dx%5d%n", &width, &height, &length) == 2) {
        text += length;
        POINT at{};
        if (*text != ' ' && sscanf(text, "%6d%6d%n", &at.x, &at.y, &length) == 2) text += length;
        if (width > 0 && height > 0) screens.push_back(moved({0, 0, width, height}, at));
    }
    if (screens.empty()) screens.push_back(kUsualScreen);
    return screens;
}

// The host without a screen: windows exist only as pictures in memory. No desktop moves them or
// takes their focus, so a program that is driven without a screen does the same each time.
class UnseenHost final : public Host {
 public:
    bool has_screen() const override { return false; }
    void show(const HostWindow&) override {}
    void hide(HWND) override {}
    void present(HWND, const RECT&) override {}
    void activate(HWND, bool) override {}
    void set_cursor(const IconInfo&) override {}
    void move_pointer(POINT) override {}
    void block_input(bool) override {}
    void grab_keyboard(bool) override {}
    void answer_session_end(bool) override {}

    std::vector<MONITORINFOEXW> monitors() override {
        std::vector<MONITORINFOEXW> all;
        for (const RECT& screen : screens_of_setting()) {
            MONITORINFOEXW info{
                sizeof info, screen, screen, all.empty() ? MONITORINFOF_PRIMARY : 0, {}};
            format(u"Screen %d", all.size() + 1).copy(info.szDevice, std::size(info.szDevice) - 1);
            all.push_back(info);
        }
        return all;
    }

    void set_clipboard(const Offer& offer) override {
        std::lock_guard hold(lock_);
        clipboard_ = offer;
    }

    Offer clipboard() override {
        std::lock_guard hold(lock_);
        return clipboard_;
    }

 private:
    std::mutex lock_;  // guards the clipboard
    Offer clipboard_;
};

Host* chosen = nullptr;

Host& choose() {
    WindowHost* const real = pictures_function<WindowHost>("zn_window_host");
    chosen = real ? real() : nullptr;
    if (!chosen) chosen = new UnseenHost;
    windows::follow_key_hooks([](bool watched) { chosen->grab_keyboard(watched); });
    return *chosen;
}

}  // namespace

Host& host() {
    static Host& the = choose();
    return the;
}

std::string setting(const char* name) {
    const char* const value = getenv(name);
    return value ? value : "";
}

bool is_watched() {
    if (getenv(kDriverSetting)) return true;
    const std::string system = setting("QT_QPA_PLATFORM");
    if (system.empty() ? setting("DISPLAY").empty() : system.starts_with("offscreen")) return false;
    return host().has_screen();
}

}  // namespace platform::desktop

namespace platform {

void keep_screen_lit() { desktop::host().keep_lit(); }

bool find_screen() {
    if (!desktop::setting("QT_QPA_PLATFORM").empty() || desktop::host().has_screen()) return true;
    const std::string display = desktop::setting("DISPLAY");
    if (display.empty())
        fputs("no screen: DISPLAY is not set\n", stderr);
    else
        fprintf(stderr, "no screen: \"%s\" (DISPLAY) cannot be reached\n", display.c_str());
    return false;
}

}  // namespace platform
