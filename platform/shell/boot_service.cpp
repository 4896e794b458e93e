#include "platform/shell/boot_service.h"

#include <stdlib.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/files/path_parts.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/programs/starting/child.h"
#include "platform/programs/starting/start.h"
#include "platform/programs/starting/tool.h"
#include "platform/shell/user_folders.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

using Words = std::vector<std::u16string>;

std::string service_file(const std::string& name) {
    return config_home() + "/systemd/user/" + name + ".service";
}

std::u16string unit(const std::string& name) { return to_utf16(name + ".service"); }

// In a service file, the system reads this as the home folder of its user. So the file still works
// when it comes to another user.
constexpr char kHome[] = "%h";

// Quotes a word of a command, in which a percent or a dollar sign would stand for something else.
std::string word(std::string text) {
    std::string quoted = "\"";
    if (text.starts_with(home_folder() + '/')) {
        quoted += kHome;
        text.erase(0, home_folder().size());
    }
    for (const char c : text) {
        if (c == '"' || c == '\\') quoted += '\\';
        if (c == '%' || c == '$') quoted += c;
        quoted += c;
    }
    return quoted + '"';
}

bool run(const char* tool, const Words& words) {
    ChildProgram program;
    return program.start(system_program(tool), words) == 0 &&
           program.wait(std::chrono::minutes(2)) == 0;
}

// The folder through which a program reaches the user's services. After `su`, and from cron, the
// environment lacks it.
std::string runtime_folder() {
    setenv("XDG_RUNTIME_DIR", ("/run/user/" + std::to_string(getuid())).c_str(), false);
    return getenv("XDG_RUNTIME_DIR");
}

bool ask_manager(Words words) {
    runtime_folder();
    words.insert(words.begin(), u"--user");
    return run("systemctl", words);
}

// Here, unlike in a command, a dollar sign must not be doubled.
std::string root_setting() {
    std::string root = word(root_folder());
    for (size_t at = 0; (at = root.find("$$", at)) != root.npos; ++at) root.erase(at, 1);
    return "Environment=" + root.insert(1, "ZORVANE_ROOT=");
}

// Whether the line names our root folder. Earlier versions wrote the home's full path, such as
// "/home/ann", instead of "%h". Such a line also counts as ours when our home is "/home/bob",
// because that may be a copy of "/home/ann".
bool is_root_setting(std::string line) {
    const std::string own = root_setting(), home = home_folder();
    const size_t place = own.find(kHome);
    const std::string homes = own.substr(0, place) + home.substr(0, home.rfind('/') + 1);
    if (place != own.npos && line.starts_with(homes))
        line.replace(place, line.find('/', homes.size()) - place, kHome);
    return line == own;
}

enum class Owner { kNobody, kThisPc, kOtherPc };

Owner owner_of(const std::string& name) {
    std::ifstream file(service_file(name));
    if (!file) return Owner::kNobody;
    for (std::string line; std::getline(file, line);) {
        if (is_root_setting(line)) return Owner::kThisPc;
    }
    return Owner::kOtherPc;
}

constexpr char kNoLinger[] =
    "The system does not let this user's programs start before he logs in. Type \"sudo loginctl "
    "enable-linger $USER\", and try again.";
constexpr char kNoManager[] =
    "The user's services cannot be reached. Install the packages dbus-user-session and "
    "libpam-systemd, log in anew, and try again.";

// The right to start before the login is stored outside the home. When the home has come to another
// PC, the service first starts with the login, and gets that right back here.
constexpr char kKeepLingering[] = "\nExecStartPre=-loginctl enable-linger %u";

// A shell starts the program, because systemd takes no quote or backslash in a program's path, and
// leaves dollar signs there doubled. In the arguments, anything may stand.
constexpr char kRun[] = R"(/bin/sh -c 'exec "$$0" "$$@"')";

// The link that switches a service on.
std::string switch_of(const std::string& name) {
    return config_home() + "/systemd/user/default.target.wants/" + name + ".service";
}

// Whether the link exists, wherever it leads. Switching the service off removes it.
bool is_switched_on(const std::string& name) {
    std::error_code error;
    return std::filesystem::is_symlink(switch_of(name), error);
}

// Called before the service's file is written: a service without its link counts as switched off,
// and a power cut between the two steps must not look like that.
void make_switch(const std::string& name) {
    const std::string link = switch_of(name);
    if (make_folders(folder_of(link)) && symlink(service_file(name).c_str(), link.c_str()) == 0)
        flush_folder_of(link);
}

// Lets the user's services run without a login, which also starts their manager. Without a name,
// `loginctl` would take the user of the current session, and after `su` there is none. When
// `loginctl` refuses, root may have allowed lingering before.
bool let_user_linger() {
    if (!run("loginctl", {u"enable-linger", to_utf16(user_name())}) &&
        access(("/var/lib/systemd/linger/" + user_name()).c_str(), F_OK) != 0)
        return false;
    const std::string manager = runtime_folder() + "/systemd/private";
    constexpr int kLooks = 100, kPause = 50'000;  // microseconds
    for (int looks = 0; access(manager.c_str(), F_OK) != 0 && looks < kLooks; ++looks)
        usleep(kPause);
    return true;
}

// Whether the user's services may run without a login. If not, his home is new to this system, and
// a missing link doesn't mean that he has switched the service off: the home may have come on a
// stick that keeps no links.
bool may_linger() {
    return run_tool({"loginctl", "show-user", user_name(), "--property=Linger", "--value"},
                    false) == "yes\n";
}

}  // namespace

bool has_boot_service(const std::string& name) { return owner_of(name) == Owner::kThisPc; }

bool is_boot_service_on(const std::string& name) {
    return has_boot_service(name) && is_switched_on(name);
}

static std::string write_boot_service(const BootService& service) {
    const std::string path = service_file(service.name);
    std::string command = kRun;
    for (const std::string& text : service.command) command += ' ' + word(text);
    std::string settings;
    for (const std::string& line : service.settings) settings += '\n' + line;
    const std::string content = "[Unit]\nDescription=" + service.description + "\n\n[Service]\n" +
                                root_setting() + kKeepLingering + "\nExecStart=" + command +
                                "\nSyslogIdentifier=" + service.name +
                                "\nRestart=on-failure\nRestartSec=5" + settings +
                                "\n\n[Install]\n"
                                "WantedBy=default.target\n";
    if (!make_folders(folder_of(path)) || !replace_file(path, content)) {
        return path + " cannot be written.";
    }
    return ask_manager({u"daemon-reload"}) ? "" : kNoManager;
}

std::string switch_off_boot_service(const std::string& name) {
    return ask_manager({u"disable", u"--now", unit(name)}) ? "" : kNoManager;
}

std::string set_boot_service(const BootService& service, std::string_view value) {
    const Owner owner = owner_of(service.name);
    if (owner == Owner::kNobody && value == "off") return "";
    if (owner == Owner::kOtherPc && value != "on") {
        return "The " + service.description +
               " of another root folder starts with this machine already. To start this one in its "
               "place, use --at-boot=on.";
    }
    if (value == "off") return switch_off_boot_service(service.name);
    const bool is_new = owner != Owner::kThisPc;
    // Where the user's services may not run without a login, his home is new: see may_linger().
    const bool is_on = is_new || value == "on" || is_switched_on(service.name) || !may_linger();
    if (is_on && !let_user_linger()) return kNoLinger;
    if (is_on) make_switch(service.name);
    std::string failure = write_boot_service(service);
    if (failure.empty() && is_on && !ask_manager({u"enable", u"--now", unit(service.name)}))
        failure = kNoManager;
    // Without its file the service counts as new, so that the next installation tries again.
    if (!failure.empty() && is_new) forget_boot_service(service.name);
    return failure;
}

bool kill_boot_service(const std::string& name) {
    return has_boot_service(name) && ask_manager({u"kill", u"--signal=KILL", unit(name)});
}

void forget_boot_service(const std::string& name) {
    for (const std::string& path : {service_file(name), switch_of(name)}) unlink(path.c_str());
}

}  // namespace platform
