#include "upgrade/agent/installation/installation.h"

#include <fstream>

#include "common/files/fs.h"
#include "common/text/zn_string.h"
#include "common/time/clocks.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/starting/child.h"
#include "platform/programs/versions/kept_version.h"
#include "platform/programs/versions/successor.h"
#include "upgrade/agent/installation/failures.h"
#include "upgrade/agent/installation/recorder.h"
#include "upgrade/agent/installation/system_version.h"

namespace zn {
namespace {

constexpr char16_t kResult[] = u"installerror.txt";

constexpr int64_t kLook = 50;  // ms between looks at what other programs do
constexpr int64_t kMostToStop = 300'000;
constexpr auto kMostToInstall = std::chrono::seconds(300);
// How long to wait for programs that the installer has left running.
constexpr auto kForItsPrograms = std::chrono::seconds(5);

// Waits until the condition is true. False when the time is over, or the worker is to stop.
template <class Condition>
bool wait_until(Worker& worker, int64_t limit, Condition is_true) {
    const int64_t end = hqtime_now_ms() + limit;
    while (!is_true()) {
        if (hqtime_now_ms() > end || !worker.Pause(kLook)) return false;
    }
    return true;
}

bool stop_programs(const platform::ProgramHold& hold, Worker& worker) {
    const int64_t end = hqtime_now_ms() + kMostToStop;
    return hold.StopPrograms([&] { return hqtime_now_ms() < end && worker.Pause(kLook); });
}

// Stops the programs, whether they are the old version's or the new one's, and puts the old version
// back.
bool go_back(const Recorder& recorder, Worker& worker) {
    const platform::ProgramHold hold;
    if (!hold.is_mine()) return false;  // somebody installs a version by hand
    const bool records = platform::recording_window() != nullptr;
    stop_programs(hold, worker);
    const bool whole = platform::put_version_back();
    if (whole && !records) recorder.End();
    return whole;
}

bool same(const std::u16string& a, const std::u16string& b) {
    return ZnStringW(a).compare_nocase(b) == 0;
}

}  // namespace

bool Installation::Run(const std::function<void()>& on_replaced) {
    FinishInterrupted(worker_);  // an earlier upgrade may have failed to put the old version back
    // Waits for a recorder that has just died to come back, so that the new version must prove
    // itself in that case, too.
    const Recorder recorder(worker_, Recorder::kMostToComeBack);
    if (!platform::keep_version()) return Fail(u"The old version cannot be kept.");
    bool good = Replace(), whole = good || !has_half_version_;
    on_replaced();
    if (good && recorder.was_recording() && !recorder.ProvesItself()) {
        good = Fail(u"The new version does not record.");
        whole = go_back(recorder, worker_);
    }
    if (!good) recorder.SeeThatItRecords();
    // A version that could not be put back stays kept: the agent tries again when it next starts.
    if (whole) platform::forget_kept_version();
    return good;
}

bool Installation::Replace() {
    const platform::ProgramHold hold;
    if (!hold.is_mine()) return Fail(u"Somebody else is installing a version.");
    if (!note_attempt(package_.content)) return Fail(u"The program folder cannot be written.");
    if (!stop_programs(hold, worker_)) return Fail(u"The recorder does not stop.");
    if (RunInstaller() && IsInstalled()) return true;
    has_half_version_ = !platform::put_version_back();
    return false;
}

bool Installation::RunInstaller() {
    fs_del_file(kResult);
    platform::ChildProgram installer;
    if (installer.start(package_.folder + u"\\setup.exe", {u"/a", u"/l", u"/s"}) != 0)
        return Fail(u"The installer cannot be started.");
    const int64_t limit = std::chrono::milliseconds(kMostToInstall).count();
    if (!wait_until(worker_, limit, [&] { return installer.wait({}).has_value(); }))
        return Fail(u"The installer does not end.");
    installer.wait_for_others(kForItsPrograms);
    return true;
}

// Checks what the installer says, too. When the same version was installed before, the registry
// names it even after a failure.
bool Installation::IsInstalled() {
    std::string result;
    std::getline(std::ifstream(platform::find_path(kResult)), result);
    if (!result.starts_with("Success")) return Fail(u"The installer has failed.");
    const SystemVersion system = read_system_version();
    const std::u16string oem = same(package_.oem, u"Tessaro") ? u"TQM" : package_.oem;
    if (same(system.oem, oem) && same(system.version, package_.version)) return true;
    return Fail(u"The installer has brought another version than the package says.");
}

bool Installation::Fail(const char16_t* why) {
    failure_ = worker_.stopping() ? u"The PC or the upgrade agent was ended before the new version "
                                    u"had recorded for a minute."
                                  : why;
    return false;
}

std::u16string Installation::FinishInterrupted(Worker& worker) {
    if (!platform::has_kept_version()) return u"";
    const Recorder recorder(worker, {});
    if (!go_back(recorder, worker))
        return platform::has_kept_version() ? u"The previous version cannot be restored." : u"";
    recorder.SeeThatItRecords();
    platform::forget_kept_version();
    return platform::format(u"An upgrade was interrupted: version %s is back.",
                            read_system_version().version);
}

}  // namespace zn
