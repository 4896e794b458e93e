#include "platform/programs/versions/successor.h"

#include <errno.h>
#include <linux/close_range.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <string>
#include <vector>

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/stop_signals.h"
#include "platform/windows/message.h"

namespace platform {
namespace {

constexpr char16_t kHold[] = u"ZN programs are held";
constexpr uint32_t kLongestHold = 10 * 60 * 1000;  // ms
// How long an installer tries to get the hold. It doesn't give up at once, because each program
// that has waited for an earlier installer takes the hold for a moment, too, before it starts anew.
constexpr uint32_t kMoment = 200;  // ms

// The environment variable by which a program tells its successor that it has waited long enough.
// Its value is the program's process number, which the successor keeps. Programs that the successor
// starts inherit the variable, but it doesn't count for them, because they have other numbers.
constexpr char kHasWaited[] = "ZORVANE_HAS_WAITED";

std::atomic<bool> planned = false;

bool take(ObjectHandle mutex, uint32_t milliseconds) {
    const WaitResult::Outcome outcome = wait_for_objects({&mutex, 1}, false, milliseconds).outcome;
    return outcome == WaitResult::kSignalled || outcome == WaitResult::kAbandoned;
}

// Lets signals end the program while it waits. Under nohup SIGHUP stays ignored.
void obey_signals() {
    for (const int number : {SIGTERM, SIGINT, SIGHUP}) {
        if (signal(number, SIG_DFL) == SIG_IGN) signal(number, SIG_IGN);
    }
}

// Returns only when the file is missing or can't be executed.
void execute_successor(char** arguments) {
    const std::string file = native_path(kProgramFolder) + '/' + program_invocation_short_name;
    close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
    execv(file.c_str(), arguments);
    perror(file.c_str());
}

}  // namespace

ProgramHold::ProgramHold() : mutex_(create_mutex(kHold)), mine_(take(mutex_, kMoment)) {}

ProgramHold::~ProgramHold() {
    if (mine_) unlock_mutex(mutex_);
    close_object(mutex_);
}

HWND recording_window() { return find_window(kRecordingClass, nullptr); }

// Asks again each second, because a program that was just starting did not hear it.
bool ProgramHold::StopPrograms(const std::function<bool()>& pause) const {
    constexpr auto kAskAgain = std::chrono::seconds(1);
    std::chrono::steady_clock::time_point asked{};
    do {
        if (const auto now = std::chrono::steady_clock::now(); now - asked > kAskAgain) {
            post_message(HWND_BROADCAST, register_message(kMakeWayMessage), 0, 0);
            asked = now;
        }
        if (!recording_window()) return true;
    } while (pause());
    return false;
}

bool are_programs_held() {
    const char* const waited = getenv(kHasWaited);
    if (waited && waited == std::to_string(getpid())) return false;
    const ObjectHandle mutex = open_mutex(kHold);
    return mutex && close_object(mutex);
}

void plan_successor() { planned = true; }

void become_successor(char** arguments) {
    if (!planned) return;
    obey_signals();
    if (StopSignals::was_caught()) return;  // a signal came while it ended
    const ObjectHandle mutex = create_mutex(kHold);
    if (take(mutex, kLongestHold)) {
        unlock_mutex(mutex);
        unsetenv(kHasWaited);
    } else {
        setenv(kHasWaited, std::to_string(getpid()).c_str(), true);
    }
    execute_successor(arguments);
}

void end_at_once() {
    std::ifstream line("/proc/self/cmdline");
    std::vector<std::string> words;
    for (std::string word; std::getline(line, word, '\0');) words.push_back(word);
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    // An installer may be waiting until this program is gone. So this program does not wait for the
    // installer: its successor does.
    if (planned && !StopSignals::was_caught()) execute_successor(arguments.data());
    // If the successor's file could not be executed, an installer may be replacing it just now. So
    // this program waits for the installer after all, and tries again.
    become_successor(arguments.data());
    _exit(planned ? EXIT_FAILURE : EXIT_SUCCESS);
}

}  // namespace platform
