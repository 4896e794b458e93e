// Takes captured pictures from their queue to the store, on a thread of its own, because the
// capture thread must not wait for a drive.
#pragma once

#include <unistd.h>

#include "common/sync/worker.h"
#include "server/engine/recording/capture/picture_queue.h"
#include "server/engine/recording/writing/recordings.h"

namespace zn {

class RecordThread {
 public:
    RecordThread(Recordings& recordings, PictureQueue& pictures) : pictures_(pictures) {
        thread_.Post([&] {
            recordings.NoteThread(gettid());
            while (std::optional<CapturedPicture> picture = pictures.Pop()) {
                recordings.Record(*picture);
            }
        });
    }
    // Closes the queue, and records what is in it.
    ~RecordThread() { pictures_.Close(); }

 private:
    PictureQueue& pictures_;
    Worker thread_{1, Worker::kHighest};
};

}  // namespace zn
