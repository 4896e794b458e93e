// Works a program's windows as a user would, without a screen:
//
//     zntest::Driver watch("zncswch");
//     watch.click("IDP_LOGIN/IDC_PASSWORD");
//     watch.type("secret");
//     watch.key("Enter");
//     watch.wait_gone("IDP_LOGIN");
//     watch.picture("watch.png");
//
// A window is named by its skin name, "#id", "class:name" or "text:its text", by "main", "active"
// or "focus", or by several of these from the outside in, with slashes between. Of several that
// fit, the first that can be seen is meant. Points count from the corner of the window's client
// area; without a point its middle is meant.
//
// A call that names a window waits until the window is there. A click also waits until the window
// is visible and enabled and no other window covers the point, as a user would. Each action returns
// when the program has handled it. What does not come about within `patience` is thrown as a
// std::runtime_error, which fails the test and tells the windows that are there.
#pragma once

#include <sys/types.h>

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/types.h"

namespace zntest {

class Driver {
 public:
    using Words = std::vector<std::string>;
    using Point = std::optional<platform::POINT>;

    // Starts a program that lies in the same folder as the calling one, or that is named with its
    // path. It inherits the environment, changed by `settings` such as "ZORVANE_SCREENS=1280x720".
    // To run a zntest::Part (see test_aid.h), pass the test program itself:
    // Driver("/proc/self/exe", {"--part=name"}).
    explicit Driver(const std::string& program, const Words& arguments = {},
                    const Words& settings = {});
    // Works the windows of the calling thread. An action that opens a modal loop returns when that
    // ends.
    Driver() = default;
    // Kills the program if it still runs.
    ~Driver();
    Driver(const Driver&) = delete;
    Driver& operator=(const Driver&) = delete;

    std::chrono::seconds patience{180};

    void click(const std::string& window, Point at = {});
    void right_click(const std::string& window, Point at = {});
    void double_click(const std::string& window, Point at = {});
    // The parts of a drag with the left button. The point of a move may lie outside the window.
    void press(const std::string& window, Point at = {});
    void move(const std::string& window, Point at = {});
    void release();
    void drag(const std::string& from, Point from_at, const std::string& to, Point to_at = {});
    void wheel(const std::string& window, int notches);  // above 0: up

    void type(const std::string& text);
    // "Enter", "Ctrl+A", "Shift+Tab", "F5"; also Escape, Backspace, Delete, Insert, Space, Home,
    // End, PageUp, PageDown, Left, Right, Up, Down and Alt.
    void key(const std::string& chord);
    // Holds a key down, say for a click, or lets it go.
    void hold(const std::string& key, bool down);
    // Chooses an item of the open menu. An item with a sub-menu opens that.
    void choose(const std::string& item);

    void place(const std::string& window, const platform::RECT& rect);
    void post(const std::string& window, uint32_t message, int wParam = 0, int lParam = 0);
    void close(const std::string& window = "main");  // as Alt+F4 does
    void end_session();

    // These three do not wait, and are false for a window that is not there.
    bool visible(const std::string& window) { return has_state(window, "visible"); }
    bool enabled(const std::string& window) { return has_state(window, "enabled"); }
    bool focused(const std::string& window) { return has_state(window, "focused"); }

    std::string text(const std::string& window) { return demand({"text", window}); }
    // What the window's CWnd::Describe returns, such as a list's rows, which text() lacks.
    std::string describe(const std::string& window) { return demand({"describe", window}); }
    platform::RECT rect(const std::string& window);  // on the screen
    platform::COLORREF pixel(const std::string& window, platform::POINT at);
    // One line for each window that can be seen.
    std::string tree() { return demand({"tree"}); }
    // Writes a PNG file of the window with what lies over it. If `window` is empty, the picture
    // shows all visible windows.
    void picture(const std::string& file, const std::string& window = "");

    void wait_until(const std::string& what, const std::function<bool()>& holds);
    void wait_for(const std::string& window);  // until it can be seen
    void wait_gone(const std::string& window);
    // Waits until the window's text or its description contains `part`.
    void wait_text(const std::string& window, const std::string& part);

    pid_t pid() const { return pid_; }
    // The exit code, or -signal.
    int wait_for_end();

 private:
    // Nothing when the program has gone, or hasn't answered within `patience`.
    std::optional<Words> exchange(const Words& request);
    Words ask(const Words& request);
    std::string demand(const Words& request);
    void act(const Words& request);
    bool has_state(const std::string& window, const std::string& state);
    platform::POINT locate(const char* how, const std::string& window, Point at);
    void point_at(platform::POINT on_screen);
    void aim(const std::string& window, Point at);
    void button(uint32_t which, bool down);

    pid_t pid_ = -1;
    int socket_ = -1;
    std::string last_refusal_;
};

}  // namespace zntest
