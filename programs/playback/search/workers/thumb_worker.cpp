#include "programs/playback/search/workers/thumb_worker.h"

#include "media/core/model/md_proc.h"

namespace zn {

uint32_t QryThumbWorker::process_kind() const { return kProcPlayback; }

void QryThumbWorker::Run() {
    has_result_ = false;
    if (current_ == items_.size()) {
        Stop(kFinished);
    } else if (!go_to_(options()->camera_bit(), items_[current_])) {
        Stop(kNotConnected);
    }
}

void QryThumbWorker::OnImage(const DecodedPicture& picture) {
    if (has_result_ || !items_[current_].is_met_by(picture.time)) return;
    has_result_ = true;
    NotifyResult({.camera = options()->camera, .time = picture.time, .picture = &picture});
}

void QryThumbWorker::OnStopped(bool) {
    if (!has_result_) NotifyResult({.camera = options()->camera, .time = items_[current_].time});
    ++current_;
    Run();
}

}  // namespace zn
