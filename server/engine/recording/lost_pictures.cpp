#include "server/engine/recording/lost_pictures.h"

#include <utility>

#include "common/sync/needed_thread.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "platform/kernel/thread_load.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"

namespace zn {

LostPictures::LostPictures(DvrSvrCtx& context, const Recordings& recordings)
    : context_(context), recordings_(recordings), looked_(hqtime_now_us()) {
    for (int i = 0; i < Recordings::kCameras; i++) told_[i] = recordings.lost(i);
    record_late_ = recordings.late(Recordings::kRecordThread);
    capture_late_ = recordings.late(Recordings::kCaptureThread);
}

void LostPictures::Look() {
    FindReason();
    if (hqtime_now_ms() >= next_ms_) Tell();
}

// Finds out whether the disk or the processor is too slow. Pictures are lost only after some
// seconds in which the record thread did not keep up. In these seconds it never waited for a
// picture. So when it did not run on a processor, it waited for a disk. Each second counts half as
// much as the next.
void LostPictures::FindReason() {
    const int64_t now = hqtime_now_us();
    const int64_t on_processor =
        platform::time_on_processor_us(recordings_.thread()).value_or(on_processor_);
    const int64_t passed = now - std::exchange(looked_, now);
    const int64_t worked = on_processor - std::exchange(on_processor_, on_processor);
    worked_ = worked_ / 2 + worked;
    waited_ = waited_ / 2 + passed - worked;

    const int64_t record = recordings_.late(Recordings::kRecordThread);
    const int64_t capture = recordings_.late(Recordings::kCaptureThread);
    (waited_ > worked_ ? by_disk_ : by_processor_) += record - std::exchange(record_late_, record);
    by_processor_ += capture - std::exchange(capture_late_, capture);
}

void LostPictures::Tell() {
    int64_t sum = 0;
    std::u16string cameras;
    for (int camera = 0; camera < Recordings::kCameras; camera++) {
        const int64_t lost = recordings_.lost(camera);
        const int64_t more = lost - std::exchange(told_[camera], lost);
        if (more == 0) continue;
        sum += more;
        cameras += (cameras.empty() ? u"" : u", ") + camera_text(context_.settings(), camera);
    }
    if (sum == 0) return;
    // For pictures that a drive has refused, the log has the reason already.
    const char16_t* const reason =
        by_disk_ + by_processor_ == 0    ? u""
        : NeededThread::waited_for() > 0 ? u" The system gives the recorder too few threads."
        : by_disk_ > by_processor_       ? u" The disk is too slow."
                                         : u" This PC's processor is too busy.";
    by_disk_ = by_processor_ = 0;
    // A line has room for a thousand characters: names may be cut, and never the reason.
    context_.log().WriteLog(kLogCritical, kLogVideo,
                            u"%I64d captured picture(s) were not recorded.%s (%s)", sum, reason,
                            cameras);
    next_ms_ = hqtime_now_ms() + kMinute;
}

}  // namespace zn
