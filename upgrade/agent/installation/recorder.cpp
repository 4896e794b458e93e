#include "upgrade/agent/installation/recorder.h"

#include "common/sync/objects.h"
#include "platform/programs/start.h"
#include "platform/programs/versions/recorder_progress.h"
#include "platform/shell/boot_service.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr char16_t kRecorder[] = u"znkrostdsvr";

using platform::RecorderProgress;
using namespace std::chrono_literals;

constexpr int64_t kLook = 50;  // ms
constexpr auto kMostToComeBack = 10s;

// A program that makes way keeps its mark until it comes back.
bool has_recorder() {
    const Handle mark = mtx_open(GetZnAppId(GetZnAppId(kAppServer)));
    if (mark) mtx_destroy(mark);
    return mark != 0;
}

}  // namespace

Recorder::Recorder(Worker& worker) : worker_(worker) {
    RecorderProgress progress;
    while (progress.Look() < 1min && !progress.records() && has_recorder()) {
        if (!worker_.Pause(kLook)) break;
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
    // The next package may come at once, and must find that there is a recorder.
    for (RecorderProgress progress; !has_recorder() && progress.Look() < kMostToComeBack;) {
        if (!worker_.Pause(kLook)) return;
    }
}

}  // namespace zn
