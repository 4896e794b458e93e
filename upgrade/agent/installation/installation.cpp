#include "upgrade/agent/installation/installation.h"

#include <fstream>
#include <optional>

#include "common/files/fs.h"
#include "common/sync/objects.h"
#include "common/text/zn_string.h"
#include "common/time/clocks.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/child.h"
#include "platform/programs/start.h"
#include "services/identity/app_id.h"
#include "upgrade/agent/installation/kept_version.h"
#include "upgrade/agent/installation/system_version.h"

namespace zn {
namespace {

constexpr char16_t kRecorder[] = u"znkrostdsvr";
constexpr char16_t kResult[] = u"installerror.txt";

constexpr int64_t kLook = 50;  // ms, at what other programs do
constexpr int64_t kMostToStart = 60'000;
constexpr int64_t kMostToStop = 300'000;
constexpr auto kMostToInstall = std::chrono::seconds(300);
constexpr auto kForItsPrograms = std::chrono::seconds(5);  // that it has left behind
// A recorder that lives so long and does not record may be converting its recordings.
constexpr int64_t kMostToConvert = 300'000;
constexpr int64_t kMostToComeBack = 10'000;  // started by the PC's services

using platform::recording_window;

// Looks until it is true. False when the time is over, or the worker is to stop.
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

// With programs of either version running.
bool go_back(Worker& worker) {
    const platform::ProgramHold hold;
    stop_programs(hold, worker);
    return put_version_back();
}

bool same(const std::u16string& a, const std::u16string& b) {
    return ZnStringW(a).compare_nocase(b) == 0;
}

// A program that makes way keeps its mark until it comes back.
bool has_recorder() {
    const Handle mark = mtx_open(GetZnAppId(GetZnAppId(kAppServer)));
    if (mark) mtx_destroy(mark);
    return mark != 0;
}

// The recorder that an installation stops. One that has just been started is waited for.
class Recorder {
 public:
    explicit Recorder(Worker& worker) {
        wait_until(worker, kMostToStart, [] { return recording_window() || !has_recorder(); });
        window_ = recording_window();
        process_.emplace(window_);
        arguments_ = process_->arguments();
    }
    bool was_recording() const { return window_ != nullptr; }

    // False when the new version has ended before it did.
    bool Records(Worker& worker) const {
        bool records = false;
        const bool known = wait_until(worker, kMostToConvert, [&] {
            records = recording_window() != nullptr;
            return records || process_->has_ended();
        });
        return records || (!known && !worker.stopping());
    }

    // Whoever runs it as a service starts it again in a moment; else it is up to us.
    void SeeThatItRecords(Worker& worker) const {
        if (!was_recording() ||
            wait_until(worker, kMostToComeBack, [] { return recording_window(); }))
            return;
        if (process_->has_ended() && !has_recorder())
            platform::start_program(kRecorder, arguments_);
    }

 private:
    platform::HWND window_;
    std::optional<platform::WindowProcess> process_;
    std::vector<std::u16string> arguments_;
};

}  // namespace

bool Installation::Run() {
    const Recorder recorder(worker_);
    if (!keep_version()) return Fail(u"The old version cannot be kept.");
    bool good = Replace(), whole = good || !has_half_version_;
    if (good && recorder.was_recording() && !recorder.Records(worker_)) {
        good = Fail(u"The new version does not record.");
        whole = go_back(worker_);
    }
    if (!good) recorder.SeeThatItRecords(worker_);
    if (whole) forget_kept_version();  // else the agent's next start tries again
    return good;
}

bool Installation::Replace() {
    const platform::ProgramHold hold;
    if (!stop_programs(hold, worker_)) return Fail(u"The recorder does not stop.");
    if (RunInstaller() && IsInstalled()) return true;
    has_half_version_ = !put_version_back();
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

// The registry alone would say so after any failure to install the same version again.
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
    failure_ = why;
    return false;
}

void Installation::FinishInterrupted(Worker& worker) {
    if (!has_kept_version()) return;
    const Recorder recorder(worker);
    const bool whole = go_back(worker);
    recorder.SeeThatItRecords(worker);
    if (whole) forget_kept_version();
}

}  // namespace zn
