// znkrostdsvr, the recorder.
#include <dlfcn.h>
#include <errno.h>
#include <malloc.h>
#include <stdio.h>
#include <sys/resource.h>
#include <unistd.h>

#include <optional>

#include "app/common/application/crash_handler.h"
#include "app/common/programs/programs.h"
#include "common/ciphers/shared_keys.h"
#include "common/sync/objects.h"
#include "config/panel_states/setup_panel_manager.h"
#include "config/setup_manager.h"
#include "net/ddns/program.h"
#include "platform/desktop/host/host.h"
#include "platform/files/owner/owner_file.h"
#include "platform/files/root.h"
#include "platform/machine/options.h"
#include "platform/programs/program.h"
#include "platform/programs/stop_signals.h"
#include "platform/programs/versions/successor.h"
#include "platform/serial/ports.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "programs/server/at_boot.h"
#include "programs/server/terminal_operator.h"
#include "programs/server/window/svr_app.h"
#include "programs/server/workspace/backup_console.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

using platform::StopSignals;

enum ExitCode { kStopped = 0, kCannotStart = 1, kBadArguments = 2 };

constexpr char kUsage[] = R"(Usage: znkrostdsvr [--no-window] [--allocate[=LETTERS]]
       znkrostdsvr --at-boot=on|off

Records the cameras of the PC in $ZORVANE_ROOT until it gets SIGINT or SIGTERM.
On a screen it has a window, unless one of these is given:

  --no-window     print the log instead, and end with the terminal. To record also when
                  nobody is logged in, use --at-boot=on
  --allocate      when no drive holds recordings yet, record on all fixed drives but C:.
                  When there is none, make one in the root: 20 GB or, when the suite is
                  installed, half of the free disk if that is more
  --allocate=DE   the same, on these drives
  --at-boot=on    start with the PC from now on, before anybody logs in, and record now;
                  "off" ends both
)";

// Consoles, table files and cameras add up to more than the usual 1024.
void raise_file_limit() {
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

// Each burst of pictures takes some megabytes and frees them again. The heap would return them to
// the system each time, and get them back page by page. That took a quarter of the recorder's
// processor time.
//
// When a camera comes back, its new thread may get another memory pool of the C library, and each
// pool keeps some free memory. So there are only two.
void keep_heap() {
    mallopt(M_ARENA_MAX, 2);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 16 << 20);
}

// Takes the mutex by which other programs find the recorder. When two recorders start at once, only
// one gets it. Returns "", or why this one may not record.
std::string become_only_recorder() {
    const Handle mark = mtx_create(GetZnAppId(GetZnAppId()));
    if (!mark) {  // a second recorder is then kept out by the drives: each has one writer
        fputs(
            "Consoles of this PC do not find the recorder: its files cannot be written, as told "
            "above, or the system gives it no shared memory (\"ipcs -lm\" shows the limits).\n",
            stderr);
        return "";
    }
    if (evt_timewait(mark, 0)) return "";
    return "Another recorder is already running in " + platform::root_folder() + ".";
}

// Makes the text files that the owner can edit, so that he finds them from the first start on.
void prepare_pc() {
    platform::options();
    platform::serial_ports();
    shared_keys();
    const std::u16string settings = std::u16string(platform::kProgramFolder) + u"\\setup";
    SetupManager::SetRepositoryName(settings.c_str());
    SetupPanelManager::SetRepositoryName(settings.c_str());
}

void record(TerminalOperator& terminal) {
    SvrWorkspace workspace(terminal);
    const StopSignals signals(workspace.window(), platform::WM_CLOSE);
    platform::MSG message;
    while (platform::get_message(message)) platform::dispatch_message(message);
    terminal.StopWatching();
    if (terminal.ending() == Operator::Ending::kClosed) BackupConsole::End();
}

int cannot_start(const std::string& reason) {
    fprintf(stderr, "The recorder cannot start. %s\n", reason.c_str());
    // These faults usually go to the event log, which may not exist yet.
    for (const std::string& fault : platform::owner_file_faults())
        fprintf(stderr, "%s\n", fault.c_str());
    return kCannotStart;
}

// A recorder that has run does not give up: what made it restart, such as a drive that went away,
// may pass while nobody is there to start it again.
int record_until_stopped(const std::optional<std::string>& allocate) {
    ZnCrashHandler::TellOfReports();
    for (bool has_run = getenv(Operator::kHasRun); !StopSignals::was_caught(); has_run = true) {
        TerminalOperator terminal(allocate);
        record(terminal);
        if (terminal.ending() == Operator::Ending::kClosed) break;
        if (terminal.ending() == Operator::Ending::kRestart) continue;
        const int code = cannot_start(terminal.reason());
        if (!has_run) return code;
        StopSignals::Wait(Operator::kSecondsBetweenTries);
    }
    return kStopped;
}

int record_in_window(SvrApp& app, char** argv) {
    app.Main(1, argv);
    // When the program is ended while a question is open, the recorder may not start because nobody
    // has answered. That is no failure.
    if (app.failure().empty() || StopSignals::was_caught()) return kStopped;
    return cannot_start(platform::to_utf8(app.failure()));
}

int change_start(std::string_view value) {
    const std::string failure = set_at_boot(value);
    if (!failure.empty()) fprintf(stderr, "%s\n", failure.c_str());
    return failure.empty() ? kStopped : kCannotStart;
}

int run(int argc, char** argv) {
    std::optional<std::string> allocate;
    for (const std::string_view argument : std::span(argv + 1, argc - 1)) {
        if (argument == "--allocate" || argument.starts_with("--allocate=")) {
            const size_t equals = argument.find('=');
            allocate = equals == argument.npos ? "" : argument.substr(equals + 1);
        } else if (argument == "--at-boot") {
            return change_start("");
        } else if (argument == "--at-boot=on" || argument == "--at-boot=off") {
            return change_start(argument.substr(argument.find('=') + 1));
        } else if (argument != "--no-window") {
            fputs(kUsage, argument == "--help" ? stdout : stderr);
            return argument == "--help" ? kStopped : kBadArguments;
        }
    }
    if (platform::are_programs_held()) {  // a new version is being installed
        platform::plan_successor();
        return kStopped;
    }
    const bool with_window = argc == 1 && platform::desktop::is_watched();
    if (!with_window) StopSignals::Catch();
    raise_file_limit();
    keep_heap();
    // Ends the printing of faults in the owner's text files: the event log tells them from now on.
    platform::owner_file_faults();
    SvrApp app;  // gives the program its identity, even without a window
    const std::string& root = platform::root_folder();
    // When this disk has come up read-only, as after a power cut, the recorder still records to its
    // other drives.
    if (access(root.c_str(), W_OK) != 0 && errno != EROFS)
        return cannot_start(root + " cannot be written.");
    const ZnCrashHandler crash_report(0);
    if (const std::string why_not = become_only_recorder(); !why_not.empty()) {
        if (with_window && ShowZnApp(GetZnAppId(), nullptr, 1)) return kStopped;
        return cannot_start(why_not);
    }
    prepare_pc();

    const int code = with_window ? record_in_window(app, argv) : record_until_stopped(allocate);
    ddns_close_window();
    return code;
}

}  // namespace
}  // namespace zn

// Keeps libgcrypt, which libavformat needs, from printing a warning at its start when it may not
// lock memory. The owner need not read that, because the library would only lock the secrets of a
// protocol that no camera speaks. It starts before our `main`, and only functions in the section
// ".preinit_array" run earlier.
static void quieten_libgcrypt() {
    constexpr int kDisableMemoryWarning = 27;
    using Control = unsigned(int command, ...);
    if (auto* const control = reinterpret_cast<Control*>(dlsym(RTLD_DEFAULT, "gcry_control"))) {
        control(kDisableMemoryWarning);
    }
}
[[gnu::section(".preinit_array"), gnu::used]] static void (*const kFirst)() = quieten_libgcrypt;

int platform::program_main(int argc, char** argv) { return zn::run(argc, argv); }
