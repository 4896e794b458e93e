// The recorder's side of the frames in shared memory. A console that hangs, dies or lies costs the
// recorder a wait of 20 ms now and then, and no frame.
//
// Four kinds of sessions have the same operations: Live, Query, Backup and AdvQuery. Results are 1
// and 0. A class that overrides OnConnect calls Close in its destructor.
#pragma once

#include <atomic>
#include <future>
#include <thread>

#include "media/core/local/shs_session.h"

namespace zn {

enum strmtype : int { kStreamVideo = 0, kStreamAudio = 1 };

class ShsServer {
 public:
    ShsServer() = default;
    virtual ~ShsServer() { Close(); }
    ShsServer(const ShsServer&) = delete;
    ShsServer& operator=(const ShsServer&) = delete;

    // Whether a console gets its session. The recorder accepts any passport, because only programs
    // of its own user can open the shared memory, and these may do everything.
    virtual int OnConnect(shstype, const ZNGUID* /*passport*/) { return 1; }

    // The live streams are declared before listening begins.
    void SetListenKey(int key) { keys_.start(key); }
    int LiveSetVideoStreamCount(int count);
    int LiveSetAudioStreamCount(int count);
    int LiveCreateStream(int32_t id, int, strmtype type);

    // The session of one kind. Many functions here are its operations under older names.
    ShsSession& session(shstype type);

    int Listen();  // 0 when another recorder listens there
    void Close();  // the live streams go, too

    int LiveIsConnected() { return live_.is_open(); }

    // Takes the consoles' request, if there is one, and keeps what it asks for.
    int LiveStreamWork();

    // Wakes the threads that wait for a session's first console, so that they can end.
    void ReleaseWaiting();

    // Each Get function gives a request once, and returns 0 when there is no new one.
    int QueryGetQueryReq(uint64_t& cameras, uint64_t& audio, int64_t& from, int64_t& to,
                         strmdir& direction, int32_t&);
    int BackupGetQueryReq(uint64_t& cameras, int64_t& from, int64_t& to);
    int AdvQueryGetQueryReq(uint64_t& cameras, int64_t& from, int64_t& to);
    int QueryGetStepReq(uint64_t& cameras, int64_t& from, int64_t& to, strmdir& direction,
                        int& step, int32_t& extra);
    int QueryGetGotoReq(uint64_t& cameras, int64_t& time, int64_t& other_time, int& a, int& b);
    int AdvQueryGetThumbSchReq(uint64_t& cameras, int64_t& from, int64_t& to, uint32_t& value);
    int AdvQueryGetThumbRetReq(uint64_t& cameras, int64_t (&times)[10]);
    int QueryStepStop();
    int QueryGotoStop();
    int AdvQueryThumbSchStop();
    int AdvQueryThumbRetStop();

    // Cameras that have data for the query.
    void QuerySetQueryBit(uint64_t cameras) { query_.set(&ShsWishes::with_data, cameras); }

    int QueryStreamInit(int32_t id) { return query_.drop_frame(id); }

    // Lock, write, unlock, then announce what was written. A lock clears a header that a console
    // may have damaged, so its lengths always fit the buffer.
    //
    // `size` is the number of bytes to write, with the header, or 0 to read the frame. With
    // `force`, a writer neither waits nor fails while consoles look at the last frame: it gets
    // another buffer, and slow consoles miss frames. Without `force`, it gets nothing while the
    // buffer holds a frame.
    int LiveStreamLock(int32_t id, STREAMHDR*& header, int size, int force);
    void LiveStreamUnlock(int32_t id) { live_.unlock(id); }
    void LiveStreamUpdate(int32_t id) { live_.announce(id); }

    void LiveSetAudioBit(uint64_t channels) { live_.set(&ShsWishes::audio, channels); }
    // The lowest wanted channel of the first 16, or -1.
    void LiveGetAudioId(int32_t& id) { id = live_.audio_id(); }

    // ---- Only for programs outside the suite
    int QueryIsConnected() { return query_.is_open(); }
    int BackupIsConnected() { return backup_.is_open(); }
    int AdvQueryIsConnected() { return advanced_.is_open(); }

    // As LiveStreamWork.
    int QueryStreamWork(shsreq& code) { return query_.take_request(code); }
    int BackupStreamWork(shsreq& code) { return backup_.take_request(code); }
    int AdvQueryStreamWork(shsreq& code) { return advanced_.take_request(code); }

    int QueryGetStartBit(uint64_t& cameras) { return query_.get(&ShsWishes::started, cameras); }
    int BackupGetStartBit(uint64_t& cameras) { return backup_.get(&ShsWishes::started, cameras); }
    int AdvQueryGetStartBit(uint64_t& cameras) {
        return advanced_.get(&ShsWishes::started, cameras);
    }
    int QuerySetStartBit(uint64_t cameras) { return query_.set(&ShsWishes::started, cameras); }
    int BackupSetStartBit(uint64_t cameras) { return backup_.set(&ShsWishes::started, cameras); }
    int AdvQuerySetStartBit(uint64_t cameras) {
        return advanced_.set(&ShsWishes::started, cameras);
    }

    // 1 when a console wants the stream and its buffer is free. A frame that still lies in the
    // buffer is announced again.
    int QueryStreamCheck(int32_t id) { return query_.check(id); }
    int QueryStepStreamCheck(int32_t id);
    int QueryGotoStreamCheck(int32_t id);
    int BackupStreamCheck(int32_t id) { return backup_.check(id); }
    int AdvQueryStreamCheck(int32_t id) { return advanced_.check(id); }

    int QueryStreamLock(int32_t id, STREAMHDR*& header) { return query_.lock(id, header); }
    int BackupStreamLock(int32_t id, STREAMHDR*& header) { return backup_.lock(id, header); }
    int AdvQueryStreamLock(int32_t id, STREAMHDR*& header) { return advanced_.lock(id, header); }
    void QueryStreamUnlock(int32_t id) { query_.unlock(id); }
    void BackupStreamUnlock(int32_t id) { backup_.unlock(id); }
    void AdvQueryStreamUnlock(int32_t id) { advanced_.unlock(id); }
    int QueryStreamUpdate(int32_t id) { return query_.announce(id); }
    int BackupStreamUpdate(int32_t id) { return backup_.announce(id); }
    int AdvQueryStreamUpdate(int32_t id) { return advanced_.announce(id); }

    void LiveGetAudioBit(uint64_t& channels) { live_.get(&ShsWishes::audio, channels); }
    void QueryGetAudioBit(uint64_t& channels) { query_.get(&ShsWishes::audio, channels); }
    void BackupGetAudioBit(uint64_t& channels) { backup_.get(&ShsWishes::audio, channels); }
    void AdvQueryGetAudioBit(uint64_t& channels) { advanced_.get(&ShsWishes::audio, channels); }
    void QuerySetAudioBit(uint64_t channels) { query_.set(&ShsWishes::audio, channels); }
    void BackupSetAudioBit(uint64_t channels) { backup_.set(&ShsWishes::audio, channels); }
    void AdvQuerySetAudioBit(uint64_t channels) { advanced_.set(&ShsWishes::audio, channels); }
    // Get gives the lowest wanted channel of the first 16, or -1. Set adds a channel to the wanted
    // ones.
    void QueryGetAudioId(int32_t& id) { id = query_.audio_id(); }
    void BackupGetAudioId(int32_t& id) { id = backup_.audio_id(); }
    void AdvQueryGetAudioId(int32_t& id) { id = advanced_.audio_id(); }
    void LiveSetAudioId(int32_t id) { live_.add_audio(id); }
    void QuerySetAudioId(int32_t id) { query_.add_audio(id); }
    void BackupSetAudioId(int32_t id) { backup_.add_audio(id); }
    void AdvQuerySetAudioId(int32_t id) { advanced_.add_audio(id); }

    // Gives the place for an AudioRecord, which has `size` bytes with its data. Lock, write,
    // announce, unlock: the consoles cannot take the buffer in between.
    int LiveAudioStreamLock(STREAMHDR*& at, int size) { return live_.lock_audio(at, size); }
    int QueryAudioStreamLock(STREAMHDR*& at, int size) { return query_.lock_audio(at, size); }
    int BackupAudioStreamLock(STREAMHDR*& at, int size) { return backup_.lock_audio(at, size); }
    int AdvQueryAudioStreamLock(STREAMHDR*& at, int size) { return advanced_.lock_audio(at, size); }
    void LiveAudioStreamUpdate(int size) { live_.announce_audio(size); }
    void QueryAudioStreamUpdate(int size) { query_.announce_audio(size); }
    void BackupAudioStreamUpdate(int size) { backup_.announce_audio(size); }
    void AdvQueryAudioStreamUpdate(int size) { advanced_.announce_audio(size); }
    void LiveAudioStreamUnlock() { live_.unlock_audio(); }
    void QueryAudioStreamUnlock() { query_.unlock_audio(); }
    void BackupAudioStreamUnlock() { backup_.unlock_audio(); }
    void AdvQueryAudioStreamUnlock() { advanced_.unlock_audio(); }

 private:
    void listen(std::promise<bool>& started);
    void serve();
    void answer(const ListenBlock& block);
    int session_key(shstype type, ZNGUID passport);
    void make_streams(shstype type);
    MEDINFO describe(shstype type) const;

    ShsKeys keys_;
    ShsSession live_{kShsLive, keys_};
    ShsSession query_{kShsQuery, keys_};
    ShsSession backup_{kShsBackup, keys_};
    ShsSession advanced_{kShsAdvQuery, keys_};
    ListenBlock listen_blocks_[kListenBlocks];
    std::atomic<bool> quit_ = false;
    std::thread listener_;
};

}  // namespace zn
