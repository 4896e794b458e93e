#include "platform/desktop/driver/testing/driver.h"

#include <errno.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/driver/requests.h"
#include "platform/files/path_parts.h"

namespace zntest {
namespace {

using namespace platform;
using std::to_string;

constexpr auto kBetweenLooks = std::chrono::milliseconds(10);
constexpr int kDragSteps = 4;
constexpr char kMenu[] = "class:#32768";

std::string path_of(const std::string& program) {
    if (program.find('/') != program.npos) return program;
    char own[4096] = {};
    const std::string path = readlink("/proc/self/exe", own, sizeof own - 1) > 0 ? own : "";
    return folder_of(path) + program;
}

// The program's environment. `settings` come first, because the first one counts when two have the
// same name.
Driver::Words environment(Driver::Words settings, int socket) {
    settings.push_back(desktop::kDriverSetting + ("=" + to_string(socket)));
    settings.push_back("QT_QPA_PLATFORM=offscreen");
    for (char** setting = environ; *setting; ++setting) settings.push_back(*setting);
    return settings;
}

std::vector<char*> pointers(Driver::Words& words) {
    std::vector<char*> all;
    for (std::string& word : words) all.push_back(word.data());
    all.push_back(nullptr);
    return all;
}

uint32_t key_named(const std::string& name) {
    static const std::map<std::string, uint32_t> keys = {
        {"Enter", VK_RETURN},  {"Escape", VK_ESCAPE}, {"Tab", VK_TAB},       {"Backspace", VK_BACK},
        {"Delete", VK_DELETE}, {"Insert", VK_INSERT}, {"Space", VK_SPACE},   {"Home", VK_HOME},
        {"End", VK_END},       {"PageUp", VK_PRIOR},  {"PageDown", VK_NEXT}, {"Left", VK_LEFT},
        {"Right", VK_RIGHT},   {"Up", VK_UP},         {"Down", VK_DOWN},     {"Shift", VK_SHIFT},
        {"Ctrl", VK_CONTROL},  {"Alt", VK_MENU}};
    if (const auto found = keys.find(name); found != keys.end()) return found->second;
    if (name.size() == 1 && isalnum(name[0])) return toupper(name[0]);
    if (name.size() > 1 && name[0] == 'F' && isdigit(name[1])) return VK_F1 + atoi(&name[1]) - 1;
    throw std::runtime_error("there is no key named " + name);
}

}  // namespace

Driver::Driver(const std::string& program, const Words& arguments, const Words& settings) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        throw std::runtime_error("no socket");
    socket_ = ends[0];
    // From 10 on, so that it doesn't take the descriptor at which a Part expects its channel.
    const int handed = fcntl(ends[1], F_DUPFD_CLOEXEC, 10);
    ::close(ends[1]);

    // Everything that allocates happens before the fork: another thread may hold the heap's lock.
    Words command = arguments, all_settings = environment(settings, handed);
    command.insert(command.begin(), path_of(program));
    const std::vector<char*> argv = pointers(command), envp = pointers(all_settings);
    pid_ = fork();
    if (pid_ == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        fcntl(handed, F_SETFD, 0);
        execve(argv[0], argv.data(), envp.data());
        _exit(127);
    }
    ::close(handed);
}

Driver::~Driver() {
    if (pid_ > 0) {
        kill(pid_, SIGKILL);
        while (waitpid(pid_, nullptr, 0) < 0 && errno == EINTR) {
        }
    }
    if (socket_ >= 0) ::close(socket_);
}

std::optional<Driver::Words> Driver::exchange(const Words& request) {
    if (socket_ < 0) {
        run_pending_messages();
        return desktop::answer_request(request);
    }
    Words answer;
    if (desktop::write_words(socket_, request) &&
        desktop::read_words(socket_, answer, std::chrono::milliseconds(patience).count()) &&
        answer.size() == 2) {
        return answer;
    }
    shutdown(socket_, SHUT_RDWR);  // a late answer would be taken for the next one
    return std::nullopt;
}

Driver::Words Driver::ask(const Words& request) {
    const std::optional<Words> answer = exchange(request);
    if (!answer)
        throw std::runtime_error("the program has ended or hangs, at \"" + request[0] + "\"");
    last_refusal_ = (*answer)[0] == "yes" ? "" : (*answer)[1];
    return *answer;
}

std::string Driver::demand(const Words& request) {
    Words answer;
    wait_until(request[0] + (request.size() > 1 ? " " + request[1] : ""),
               [&] { return (answer = ask(request))[0] == "yes"; });
    return answer[1];
}

// Reports no failure when the program has ended, because any action may end it, even the press that
// begins a click.
void Driver::act(const Words& request) {
    exchange(request);
    exchange({"settle"});
}

void Driver::wait_until(const std::string& what, const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + patience;
    while (!holds()) {
        if (std::chrono::steady_clock::now() > end) {
            const std::string reason = last_refusal_.empty() ? "" : ": " + last_refusal_;
            throw std::runtime_error("waited in vain for " + what + reason + "\n" +
                                     ask({"tree"})[1]);
        }
        std::this_thread::sleep_for(kBetweenLooks);
        if (socket_ < 0) run_pending_messages();
    }
}

void Driver::wait_for(const std::string& window) {
    wait_until(window, [&] { return visible(window); });
}

void Driver::wait_gone(const std::string& window) {
    wait_until("the end of " + window, [&] { return !visible(window); });
}

void Driver::wait_text(const std::string& window, const std::string& part) {
    wait_until("\"" + part + "\" in " + window, [&] {
        const std::string shown = text(window) + "\n" + describe(window);
        last_refusal_ = "it shows " + shown;
        return shown.find(part) != shown.npos;
    });
}

int Driver::wait_for_end() {
    if (pid_ <= 0) return -1;
    int status = 0;
    wait_until("the end of the program", [&] { return waitpid(pid_, &status, WNOHANG) == pid_; });
    pid_ = -1;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

bool Driver::has_state(const std::string& window, const std::string& state) {
    const Words answer = ask({"state", window});
    return answer[0] == "yes" && answer[1].find(state) != std::string::npos;
}

POINT Driver::locate(const char* how, const std::string& window, Point at) {
    Words request{how, window};
    if (at) request.insert(request.end(), {to_string(at->x), to_string(at->y)});
    POINT found{};
    std::istringstream(demand(request)) >> found.x >> found.y;
    return found;
}

// Moves the pointer twice, because a hand makes many moves: with the first, the window that held
// the mouse lets go of it, and the second finds the window that is there.
void Driver::point_at(POINT at) {
    for (int i = 0; i < 2; ++i) act({"pointer", to_string(at.x), to_string(at.y)});
}

void Driver::aim(const std::string& window, Point at) {
    point_at(locate("reach", window, at));
    act({"pause"});
}

void Driver::button(uint32_t which, bool down) {
    act({"button", to_string(which), to_string(down)});
}

void Driver::move(const std::string& window, Point at) { point_at(locate("point", window, at)); }

void Driver::press(const std::string& window, Point at) {
    aim(window, at);
    button(MK_LBUTTON, true);
}

void Driver::release() { button(MK_LBUTTON, false); }

void Driver::click(const std::string& window, Point at) {
    press(window, at);
    release();
}

void Driver::right_click(const std::string& window, Point at) {
    aim(window, at);
    for (const bool down : {true, false}) button(MK_RBUTTON, down);
}

void Driver::double_click(const std::string& window, Point at) {
    aim(window, at);
    act({"double click"});
}

void Driver::drag(const std::string& from, Point from_at, const std::string& to, Point to_at) {
    const POINT start = locate("reach", from, from_at), way = locate("point", to, to_at) - start;
    press(from, from_at);
    for (int step = 1; step <= kDragSteps; ++step) {
        point_at(start + POINT{way.x * step / kDragSteps, way.y * step / kDragSteps});
    }
    release();
}

void Driver::wheel(const std::string& window, int notches) {
    aim(window, {});
    for (int i = 0; i < abs(notches); ++i) act({"wheel", notches > 0 ? "1" : "-1"});
}

void Driver::type(const std::string& text) { act({"type", text}); }

void Driver::hold(const std::string& key, bool down) {
    act({"key", to_string(key_named(key)), to_string(down)});
}

void Driver::key(const std::string& chord) {
    const size_t plus = chord.find('+');
    hold(chord.substr(0, plus), true);
    if (plus != chord.npos) key(chord.substr(plus + 1));
    hold(chord.substr(0, plus), false);
}

void Driver::choose(const std::string& item) {
    wait_for(kMenu);
    std::string lines = describe(kMenu);
    for (auto left = std::count(lines.begin(), lines.end(), '\n'); left >= 0; --left) {
        for (const char* end : {"\n", " (checked)\n"}) {
            if (lines.find("> " + item + end) != lines.npos) return key("Enter");
        }
        key("Down");
        lines = describe(kMenu);
    }
    throw std::runtime_error(item + " can't be chosen in\n" + lines);
}

void Driver::place(const std::string& window, const RECT& r) {
    demand({"place", window, to_string(r.left), to_string(r.top), to_string(r.right),
            to_string(r.bottom)});
}

void Driver::post(const std::string& window, uint32_t message, int wParam, int lParam) {
    demand({"state", window});
    act({"post", window, to_string(message), to_string(wParam), to_string(lParam)});
}

void Driver::close(const std::string& window) { post(window, WM_SYSCOMMAND, SC_CLOSE); }

void Driver::end_session() { act({"end session", "main"}); }

RECT Driver::rect(const std::string& window) {
    RECT r{};
    std::istringstream(demand({"rect", window})) >> r.left >> r.top >> r.right >> r.bottom;
    return r;
}

COLORREF Driver::pixel(const std::string& window, POINT at) {
    return std::stoul(demand({"pixel", window, to_string(at.x), to_string(at.y)}));
}

void Driver::picture(const std::string& file, const std::string& window) {
    if (!window.empty()) wait_for(window);
    const std::string png = demand(window.empty() ? Words{"screen"} : Words{"picture", window});
    if (png.empty() || !(std::ofstream(file, std::ios::binary) << png << std::flush)) {
        throw std::runtime_error("no picture in " + file);
    }
}

}  // namespace zntest
