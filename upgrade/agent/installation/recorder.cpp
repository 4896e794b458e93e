#include "upgrade/agent/installation/recorder.h"

#include "common/sync/objects.h"
#include "platform/programs/starting/start.h"
#include "platform/programs/versions/recorder_progress.h"
#include "platform/shell/boot_service.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr char16_t kRecorder[] = u"znkrostdsvr";

using platform::RecorderProgress;
using namespace std::chrono_literals;

constexpr int64_t kLook = 50;  // ms

// Whether a recorder runs on the PC. One that makes way for a new version counts, too: its process
// waits until the installer is done, and keeps the mutex meanwhile.
bool has_recorder() {
    const Handle mark = mtx_open(GetZnAppId(GetZnAppId(kAppServer)));
    if (mark) mtx_destroy(mark);
    return mark != 0;
}

}  // namespace

Recorder::Recorder(Worker& worker, std::chrono::seconds to_come_back) : worker_(worker) {
    using Clock = std::chrono::steady_clock;
    RecorderProgress progress;
    for (auto seen = Clock::now(); progress.Look() < 1min && !progress.records();) {
        if (has_recorder()) seen = Clock::now();
        if (Clock::now() - seen > to_come_back || !worker_.Pause(kLook)) break;
    }
    was_recording_ = progress.records();
    process_.emplace(progress.recording_window());
    arguments_ = process_->arguments();
}

bool Recorder::ProvesItself() const {
    RecorderProgress progress;
    while (progress.Look() < 1min) {
        if (process_->has_ended() || !worker_.Pause(kLook)) return false;
    }
    return progress.records();
}

void Recorder::End() const {
    if (!process_->kill()) platform::kill_boot_service(platform::kRecorderService);
}

void Recorder::SeeThatItRecords() const {
    if (!was_recording_) return;
    for (RecorderProgress progress; progress.Look() < kMostToComeBack;) {
        if (progress.records() || !worker_.Pause(kLook)) return;
    }
    if (!process_->has_ended() || has_recorder()) return;
    platform::start_program(kRecorder, arguments_);
}

}  // namespace zn
