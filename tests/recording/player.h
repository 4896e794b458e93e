// Plays a camera while it is recorded: a while forwards with sound, a while backwards, from all
// over the recording.
#pragma once

#include <atomic>
#include <thread>

#include "store/recdb/playback/reader.h"

namespace zntest {

using namespace zn;

class Player {
 public:
    // Plays what lies between two times, of which the later one moves on.
    Player(ZNBReader& reader, utime from, const std::atomic<utime>& to);
    // The number of pictures that were played; -1 when a picture or sound was wrong.
    int Stop();

 private:
    void Play();
    bool PlayFrom(utime time, bool forward);

    ZNBReader& reader_;
    const utime from_;
    const std::atomic<utime>& to_;
    std::atomic<bool> stopping_ = false;
    int played_ = 0;
    std::thread thread_;  // last: it uses the rest
};

}  // namespace zntest
