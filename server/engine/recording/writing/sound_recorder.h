// Sound from the board to the store and to listeners on other PCs. The capture thread gathers it. A
// thread of this object encodes it in pieces of one second, which the store and all listeners
// share.
#pragma once

#include <array>

#include "common/sync/worker.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/recording/capture/sound_seconds.h"

namespace zn {

class DvrSvrCtx;
class Recordings;

class SoundRecorder {
 public:
    SoundRecorder(DvrSvrCtx& context, Recordings& recordings)
        : context_(context), recordings_(recordings) {}

    // Takes a block of the board's sound. Call it on one thread; it never waits.
    void RecordAudio(const uint8_t* block, utime time, int clock_changes);

 private:
    // A minute of every input's sound may wait for the thread, because a drive can pause for a
    // while.
    static constexpr size_t kMostWaiting = 60 * kAudioInputs;

    bool is_wanted(const AudioLink& link) const;
    void Encode(const AudioLink& link, const SoundSecond& second, int clock_changes);

    DvrSvrCtx& context_;
    Recordings& recordings_;
    std::array<SoundSeconds, kAudioInputs> inputs_;
    Worker thread_{kMostWaiting, Worker::kTimeCritical};
};

}  // namespace zn
