// The recorder's side of the frames in shared memory. A console that hangs, dies or lies costs the
// recorder at most a short wait, and no frame of another camera.
//
// Four kinds of sessions have the same operations, each for a thread of its own: Live, Query,
// Backup and AdvQuery. A session is made when its first console comes and then stays; all its
// consoles share it. Results are 1 and 0. A class that overrides OnConnect calls Close in its
// destructor.
#pragma once

#include <atomic>
#include <future>
#include <map>
#include <memory>
#include <thread>

#include "common/sync/cs.h"
#include "media/core/local/shared_objects.h"

namespace zn {

enum strmtype : int { kStreamVideo = 0, kStreamAudio = 1 };

class ShsServer {
 public:
    ShsServer();
    virtual ~ShsServer();
    ShsServer(const ShsServer&) = delete;
    ShsServer& operator=(const ShsServer&) = delete;

    // Whether a console gets its session: the recorder accepts passports of its own logins only.
    virtual int OnConnect(shstype, const ZNGUID* /*passport*/) { return 1; }

    // The live streams are declared before listening begins.
    void SetListenKey(int key) { listen_key_ = key; }
    int LiveSetVideoStreamCount(int count);
    int LiveSetAudioStreamCount(int count);
    int LiveCreateStream(int32_t id, int, strmtype type);

    int Listen();  // 0 when another recorder listens there
    void Close();  // the live streams go, too

    int LiveIsConnected() { return is_connected(live()); }
    int QueryIsConnected() { return is_connected(query()); }
    int BackupIsConnected() { return is_connected(backup()); }
    int AdvQueryIsConnected() { return is_connected(advanced()); }

    // Take the consoles' request, if there is one, and keep what it asks for.
    int LiveStreamWork();
    int QueryStreamWork(shsreq& code) { return take_request(query(), code); }
    int BackupStreamWork(shsreq& code) { return take_request(backup(), code); }
    int AdvQueryStreamWork(shsreq& code) { return take_request(advanced(), code); }

    // What was asked for, once; 0 when there is nothing new.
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

    int QueryGetStartBit(uint64_t& cameras) { return get_started(query(), cameras); }
    int BackupGetStartBit(uint64_t& cameras) { return get_started(backup(), cameras); }
    int AdvQueryGetStartBit(uint64_t& cameras) { return get_started(advanced(), cameras); }
    int QuerySetStartBit(uint64_t cameras) { return set_started(query(), cameras); }
    int BackupSetStartBit(uint64_t cameras) { return set_started(backup(), cameras); }
    int AdvQuerySetStartBit(uint64_t cameras) { return set_started(advanced(), cameras); }
    void QuerySetQueryBit(uint64_t cameras);  // cameras that have data for the query

    // 1 when the stream is wanted and its buffer free. A frame that waits there is announced again.
    int QueryStreamCheck(int32_t id);
    int QueryStepStreamCheck(int32_t id);
    int QueryGotoStreamCheck(int32_t id);
    int BackupStreamCheck(int32_t id);
    int AdvQueryStreamCheck(int32_t id);
    int QueryStreamInit(int32_t id);  // drops the frame in the buffer

    // Lock, write, unlock, then announce what was written. `force` overwrites a frame that nobody
    // took: the writers of live streams do, and slow consoles miss frames. `size` counts the
    // header.
    int LiveStreamLock(int32_t id, STREAMHDR*& header, int size, int force);
    int QueryStreamLock(int32_t id, STREAMHDR*& header) { return lock_stream(query(), id, header); }
    int BackupStreamLock(int32_t id, STREAMHDR*& header) {
        return lock_stream(backup(), id, header);
    }
    int AdvQueryStreamLock(int32_t id, STREAMHDR*& header) {
        return lock_stream(advanced(), id, header);
    }
    void LiveStreamUnlock(int32_t id) { unlock_stream(live(), id); }
    void QueryStreamUnlock(int32_t id) { unlock_stream(query(), id); }
    void BackupStreamUnlock(int32_t id) { unlock_stream(backup(), id); }
    void AdvQueryStreamUnlock(int32_t id) { unlock_stream(advanced(), id); }
    void LiveStreamUpdate(int32_t id) { announce(live(), id); }
    int QueryStreamUpdate(int32_t id) { return announce(query(), id); }
    int BackupStreamUpdate(int32_t id) { return announce(backup(), id); }
    int AdvQueryStreamUpdate(int32_t id) { return announce(advanced(), id); }

    // Place for an AudioRecord of `size` bytes with its data. Lock, write, announce, unlock: the
    // consoles cannot take the buffer in between.
    int LiveAudioStreamLock(STREAMHDR*& at, int size) { return lock_audio(live(), at, size); }
    int QueryAudioStreamLock(STREAMHDR*& at, int size) { return lock_audio(query(), at, size); }
    int BackupAudioStreamLock(STREAMHDR*& at, int size) { return lock_audio(backup(), at, size); }
    int AdvQueryAudioStreamLock(STREAMHDR*& at, int size) {
        return lock_audio(advanced(), at, size);
    }
    void LiveAudioStreamUpdate(int size) { announce_audio(live(), size); }
    void QueryAudioStreamUpdate(int size) { announce_audio(query(), size); }
    void BackupAudioStreamUpdate(int size) { announce_audio(backup(), size); }
    void AdvQueryAudioStreamUpdate(int size) { announce_audio(advanced(), size); }
    void LiveAudioStreamUnlock() { unlock_audio(live()); }
    void QueryAudioStreamUnlock() { unlock_audio(query()); }
    void BackupAudioStreamUnlock() { unlock_audio(backup()); }
    void AdvQueryAudioStreamUnlock() { unlock_audio(advanced()); }

    void LiveGetAudioBit(uint64_t& channels) { get_audio(live(), channels); }
    void QueryGetAudioBit(uint64_t& channels) { get_audio(query(), channels); }
    void BackupGetAudioBit(uint64_t& channels) { get_audio(backup(), channels); }
    void AdvQueryGetAudioBit(uint64_t& channels) { get_audio(advanced(), channels); }
    void LiveSetAudioBit(uint64_t channels) { set_audio(live(), channels); }
    void QuerySetAudioBit(uint64_t channels) { set_audio(query(), channels); }
    void BackupSetAudioBit(uint64_t channels) { set_audio(backup(), channels); }
    void AdvQuerySetAudioBit(uint64_t channels) { set_audio(advanced(), channels); }
    // The lowest channel that is wanted, of 16; -1 for none.
    void LiveGetAudioId(int32_t& id) { get_audio_id(live(), id); }
    void QueryGetAudioId(int32_t& id) { get_audio_id(query(), id); }
    void BackupGetAudioId(int32_t& id) { get_audio_id(backup(), id); }
    void AdvQueryGetAudioId(int32_t& id) { get_audio_id(advanced(), id); }
    void LiveSetAudioId(int32_t id) { add_audio(live(), id); }
    void QuerySetAudioId(int32_t id) { add_audio(query(), id); }
    void BackupSetAudioId(int32_t id) { add_audio(backup(), id); }
    void AdvQuerySetAudioId(int32_t id) { add_audio(advanced(), id); }

 private:
    struct Session;
    using Streams = std::map<int32_t, ShStream>;

    struct Kind {
        shstype type = kShsNone;
        Cs lock;  // guards all below; the stream table itself does not change once it is there
        std::unique_ptr<Session> session;
        Streams streams;
        // The audio buffer that is being filled.
        int audio_index = 0;
        int audio_bytes = 0;
    };

    Kind& live() { return kinds_[0]; }
    Kind& query() { return kinds_[1]; }
    Kind& backup() { return kinds_[2]; }
    Kind& advanced() { return kinds_[3]; }

    void listen(std::promise<bool>& started);
    void serve();
    int answer(shstype type, const ZNGUID& passport);
    bool make_session(Kind& kind);
    void make_streams(Kind& kind);
    bool create_stream(Streams& streams, int32_t id, bool audio);
    MEDINFO describe(shstype type) const;

    static ShStream* find_stream(Kind& kind, int32_t id);
    static int is_connected(Kind& kind);
    static int take_request(Kind& kind, shsreq& code);
    static void handle(Kind& kind, shsreq code);
    static void stop(Kind& kind, uint64_t cameras);
    static void stop_audio(Kind& kind, uint64_t channels);
    static int get_started(Kind& kind, uint64_t& cameras);
    static int set_started(Kind& kind, uint64_t cameras);
    static int take_range(Kind& kind, uint64_t& cameras, int64_t& from, int64_t& to);
    static int check(Kind& kind, int32_t id, uint64_t (*wanted)(const Session&));
    static void announce_again(Session& session, int32_t id);
    static int lock_stream(Kind& kind, int32_t id, STREAMHDR*& header);
    static void unlock_stream(Kind& kind, int32_t id);
    static int announce(Kind& kind, int32_t id);
    static int lock_audio(Kind& kind, STREAMHDR*& at, int size);
    static void announce_audio(Kind& kind, int size);
    static void unlock_audio(Kind& kind);
    static void get_audio(Kind& kind, uint64_t& channels);
    static void set_audio(Kind& kind, uint64_t channels);
    static void get_audio_id(Kind& kind, int32_t& id);
    static void add_audio(Kind& kind, int32_t id);

    Kind kinds_[4];
    int listen_key_ = -1;
    SharedBlock listen_block_;
    ShsBlkSync listen_sync_;
    std::atomic<bool> quit_ = false;
    std::thread listener_;
};

}  // namespace zn
