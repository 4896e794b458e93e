// Tells the log how many pictures were captured and not recorded, and what is too slow for them.
#pragma once

#include <array>

#include "server/engine/recording/writing/recordings.h"

namespace zn {

class DvrSvrCtx;

class LostPictures {
 public:
    LostPictures(DvrSvrCtx& context, const Recordings& recordings);

    // Call it once a second, and without a lock of the store: a drive that hangs must not keep it
    // from telling. The first loss is told at once; while it goes on, the sum once a minute.
    void Look();
    void Tell();

 private:
    void FindReason();

    DvrSvrCtx& context_;
    const Recordings& recordings_;
    std::array<int64_t, Recordings::kCameras> told_;
    int64_t next_ms_ = 0;

    // Pictures that were lost since the last line, by what was too slow.
    int64_t by_disk_ = 0, by_processor_ = 0;
    int64_t record_late_, capture_late_;  // as the recordings had counted them at the last look

    // When the last look was, and how long the record thread had run on a processor by then, in us.
    int64_t looked_, on_processor_ = 0;
    // What that thread did in the last few seconds, in us.
    int64_t worked_ = 0, waited_ = 0;
};

}  // namespace zn
