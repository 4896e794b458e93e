// Keeps the newest live frames of every camera for consoles on the network. The recorder's engine
// sends the frames. A slow console misses some, and never holds up the writer.
//
// Only the tests' recorder keeps the passports of logins here; the engine has its own list of them.
#pragma once

#include <memory>
#include <vector>

#include "common/ids/guid.h"
#include "common/memory/buffer.h"
#include "common/sync/cs.h"
#include "media/core/model/media.h"

namespace zn {

using skstype = shstype;

// One camera's three buffers: the newest key frame, the newest frame that follows it, and the one
// that is written next. Publishing a frame swaps two indices.
class SkStream {
 public:
    int Create(int size);
    int FitSize(int buffer, int size);  // gives a buffer another capacity
    void Destroy();

    Cs lock;
    STREAMHDR* free_buffer() { return header(free_); }
    // Frame kind 1 is a key frame, 2 one that depends on it; others stay unpublished.
    void publish(int16_t frame_kind);
    // What a console that has the frame of `time` gets next; null when there is nothing newer.
    STREAMHDR* newer(int64_t time);

 private:
    STREAMHDR* header(int buffer) { return reinterpret_cast<STREAMHDR*>(buffers_[buffer].get()); }
    std::unique_ptr<char[]> buffers_[3];
    int key_ = 0, follow_ = 1, free_ = 2;
};

// Results are 1 and 0. Stream numbers are those of the cameras.
class SksServer {
 public:
    int LiveSetStreamCount(int count);
    int LiveGetStreamCount() const { return static_cast<int>(streams_.size()); }
    int LiveCreateStream(int32_t index, int size);
    // The writer holds the lock from LiveStreamGetFree to LiveStreamReleaseFree, a reader until it
    // has copied.
    int LiveStreamLock(int32_t index);
    void LiveStreamUnlock(int32_t index);
    STREAMHDR* LiveStreamGetFree(int32_t index);
    void LiveStreamReleaseFree(int32_t index, int16_t frame_kind);
    STREAMHDR* LiveStreamAccessNewer(int32_t index, int64_t time);

    void makeup_mi(MEDINFO* info, skstype kind) const;
    uint64_t makeup_cambit() const;

    void SessionCountInc() { ++sessions_; }
    void SessionCountDec() { --sessions_; }
    void Close() { streams_.clear(); }

    // ---- Only for programs outside the suite
    int PassportReg(const ZNGUID* passport);
    void PassportUnreg(const ZNGUID* passport);
    int PassportCheck(const ZNGUID* passport);
    int SessionCount() const { return sessions_; }
    void Destroy();

 private:
    SkStream* stream(int32_t index) const;

    std::vector<std::unique_ptr<SkStream>> streams_;
    std::atomic<int> sessions_ = 0;
    Cs passport_lock_;
    std::vector<ZNGUID> passports_;
};

// What the engine keeps for one media connection.
class SksSession {
 public:
    SksSession(SksServer* server, unsigned /*socket*/) : server(server) {
        server->SessionCountInc();
    }
    ~SksSession() { server->SessionCountDec(); }
    SksSession(const SksSession&) = delete;
    SksSession& operator=(const SksSession&) = delete;

    SksServer* const server;
    Cs lock;  // unused, because one thread serves a session
    skstype kind = kShsNone;
    uint64_t started = 0;  // cameras that the console started
    uint64_t queried = 0;  // cameras with recorded frames still to be sent
    uint64_t audio = 0;
    int64_t start_time = 0, end_time = 0;
    strmdir direction = kStrmForward;
    bool sent = false;               // whether a frame of the current query was sent
    int64_t sent_times[32] = {};     // live: time of each camera's last frame sent
    uint8_t picture_kinds[32] = {};  // recorded: stored kind of each camera's last frame sent
    LBuf buffers[2];
};

}  // namespace zn
