#include "media/core/local/shs_server.h"

#include <algorithm>
#include <bit>

#include "common/sync/objects.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int capacity_of(int32_t id) {
    return id >= kShsAudioStream ? kAudioCapacity : kVideoCapacity;
}

}  // namespace

ShsSession& ShsServer::session(shstype type) {
    return type == kShsLive     ? live_
           : type == kShsQuery  ? query_
           : type == kShsBackup ? backup_
                                : advanced_;
}

int ShsServer::LiveSetVideoStreamCount(int count) {
    for (int id = 0; id < count && id < kShsVideoStreams; ++id) live_.declare(id);
    return 1;
}

int ShsServer::LiveSetAudioStreamCount(int count) {
    for (int i = 0; i < count && i < 2; ++i) live_.declare(kShsAudioStream + i);
    return 1;
}

int ShsServer::LiveCreateStream(int32_t id, int, strmtype type) {
    return live_.create_stream(id, type == kStreamVideo ? kVideoCapacity : kAudioCapacity);
}

int ShsServer::Listen() {
    if (listener_.joinable()) return 0;
    quit_ = false;
    std::promise<bool> started;
    std::future<bool> result = started.get_future();
    if (!platform::make_thread(listener_,
                               [this, started = std::move(started)]() mutable { listen(started); }))
        return 0;
    if (result.get()) return 1;
    listener_.join();
    return 0;
}

void ShsServer::Close() {
    quit_ = true;
    if (listener_.joinable()) {
        evt_signal(listen_blocks_[0].sync.request_event);
        listener_.join();
    }
    for (ShsSession* const session : {&live_, &query_, &backup_, &advanced_}) session->close();
}

void ShsServer::ReleaseWaiting() {
    for (ShsSession* const session : {&query_, &backup_, &advanced_}) session->release_waiting();
}

// The recorder that owns the mutex "media server ..." serves the listen key. Listen blocks do not
// prove that a recorder runs: a console that was stopped while it asked may still hold the block of
// a recorder that is gone.
void ShsServer::listen(std::promise<bool>& started) {
    const std::u16string name = platform::format(u"media server %d", keys_.listen_key());
    const Handle service = mtx_create(name.c_str());
    const bool mine = service && evt_timewait(service, 0);
    bool ready = mine;
    for (int i = 0; ready && i < kListenBlocks; ++i) {
        ready = listen_blocks_[i].create(listen_block_key(keys_.listen_key(), i));
        if (ready) listen_blocks_[i].words().size = sizeof(SHSLBLK);
    }
    started.set_value(ready);
    if (ready) serve();
    for (ListenBlock& block : listen_blocks_) block.close();
    if (mine) mtx_unlock(service);
    if (service) mtx_destroy(service);
}

void ShsServer::serve() {
    Handle events[kListenBlocks];
    for (int i = 0; i < kListenBlocks; ++i) {
        events[i] = listen_blocks_[i].sync.request_event;
        evt_signal(events[i]);  // a console may have waited since the last recorder ran
    }
    while (!quit_) {
        const int signalled = evt_multi_timewait(events, kListenBlocks, 0, 1000);
        if (signalled > 0) answer(listen_blocks_[signalled - 1]);
        // Writes the size again, because a console checks it, and another one may have written over
        // it.
        for (ListenBlock& block : listen_blocks_)
            block.word(offsetof(SHSLBLK, size)) = sizeof(SHSLBLK);
    }
}

void ShsServer::answer(const ListenBlock& block) {
    const auto kind = block.word(offsetof(SHSLBLK, kind));
    if (kind == kShsNone) return;
    SHSLBLK& words = block.words();
    words.answer = session_key(static_cast<shstype>(kind.load()), words.passport);
    words.passport = {};
    kind = kShsNone;  // comes after the answer, which the console may read from here on
    evt_signal(block.sync.answer_event);
}

int ShsServer::session_key(shstype type, ZNGUID passport) {
    if (type < kShsLive || type > kShsAdvQuery || !OnConnect(type, &passport)) return -1;
    make_streams(type);
    return session(type).open(describe(type));
}

void ShsServer::make_streams(shstype type) {
    ShsSession& session = this->session(type);
    if (session.declared()) return;
    const uint64_t live = live_.declared();
    if (type == kShsAdvQuery) {
        for (int id = 0; id < std::popcount(live); ++id) {
            session.declare(id);
            if (!session.create_stream(id, kVideoCapacity)) return;
        }
        return;
    }
    for (int id = 0; id < kShsStreams; ++id) {
        if (!(live >> id & 1)) continue;
        session.declare(id);
        if (!session.create_stream(id, capacity_of(id)) && type == kShsBackup) return;
    }
}

MEDINFO ShsServer::describe(shstype type) const {
    constexpr uint32_t kKinds[] = {0, kMediaLive, kMediaQuery, kMediaBackup, kMediaAdvancedQuery};
    MEDINFO info{.size = sizeof(MEDINFO),
                 .kind = kMediaSource | kMediaLocal | kKinds[type],
                 .stream_count = std::popcount(live_.declared()),
                 .reserved = 0,
                 .camera_bits = 0};
    for (int id = 0; id < std::min(info.stream_count, kShsVideoStreams); ++id) {
        if (live_.has_buffer(id)) info.camera_bits |= uint64_t{1} << id;
    }
    return info;
}

int ShsServer::QueryGetQueryReq(uint64_t& cameras, uint64_t& audio, int64_t& from, int64_t& to,
                                strmdir& direction, int32_t&) {
    cameras = audio = from = to = 0;
    direction = kStrmForward;
    return query_.with([&](ShsWishes& wishes) {
        direction = static_cast<strmdir>(wishes.range.direction);
        audio = wishes.audio;
        return wishes.take_range(cameras, from, to);
    });
}

int ShsServer::BackupGetQueryReq(uint64_t& cameras, int64_t& from, int64_t& to) {
    cameras = from = to = 0;
    return backup_.with([&](ShsWishes& wishes) { return wishes.take_range(cameras, from, to); });
}

int ShsServer::AdvQueryGetQueryReq(uint64_t& cameras, int64_t& from, int64_t& to) {
    cameras = from = to = 0;
    return advanced_.with([&](ShsWishes& wishes) { return wishes.take_range(cameras, from, to); });
}

int ShsServer::QueryGetStepReq(uint64_t& cameras, int64_t& from, int64_t& to, strmdir& direction,
                               int& step, int32_t& extra) {
    return query_.with([&](ShsWishes& wishes) {
        const MediaStep request = std::exchange(wishes.step, {.direction = kStrmForward});
        cameras = request.cameras;
        from = request.from;
        to = request.to;
        direction = static_cast<strmdir>(request.direction);
        step = request.step;
        extra = wishes.extra;
        return cameras != 0;
    });
}

int ShsServer::QueryGetGotoReq(uint64_t& cameras, int64_t& time, int64_t& other_time, int& a,
                               int& b) {
    return query_.with([&](ShsWishes& wishes) {
        const MediaGoto request = std::exchange(wishes.go_to, {});
        cameras = request.cameras;
        time = request.time;
        other_time = request.other_time;
        a = request.words[0];
        b = request.words[1];
        return cameras != 0;
    });
}

int ShsServer::AdvQueryGetThumbSchReq(uint64_t& cameras, int64_t& from, int64_t& to,
                                      uint32_t& value) {
    return advanced_.with([&](ShsWishes& wishes) {
        const ThumbSearch request = std::exchange(wishes.search, {});
        cameras = request.cameras;
        from = request.from;
        to = request.to;
        value = request.value;
        return cameras != 0;
    });
}

int ShsServer::AdvQueryGetThumbRetReq(uint64_t& cameras, int64_t (&times)[10]) {
    return advanced_.with([&](ShsWishes& wishes) {
        const ThumbRetrieval request = std::exchange(wishes.retrieval, {});
        cameras = request.cameras;
        std::copy(std::begin(request.times), std::end(request.times), times);
        return cameras != 0;
    });
}

int ShsServer::QueryStepStop() {
    return query_.with([](ShsWishes& wishes) { return wishes.stepping = 0, 1; });
}

int ShsServer::QueryGotoStop() {
    return query_.with([](ShsWishes& wishes) { return wishes.going = 0, 1; });
}

int ShsServer::AdvQueryThumbSchStop() {
    return advanced_.with([](ShsWishes& wishes) { return wishes.search.cameras = 0, 1; });
}

int ShsServer::AdvQueryThumbRetStop() {
    return advanced_.with([](ShsWishes& wishes) { return wishes.retrieval.cameras = 0, 1; });
}

int ShsServer::QueryStepStreamCheck(int32_t id) {
    return query_.check(id, [](const ShsWishes& w) { return w.stepping; });
}

int ShsServer::QueryGotoStreamCheck(int32_t id) {
    return query_.check(id, [](const ShsWishes& w) { return w.going; });
}

int ShsServer::LiveStreamWork() {
    shsreq code;
    return live_.take_request(code);
}

int ShsServer::LiveStreamLock(int32_t id, STREAMHDR*& header, int size, int force) {
    if (size > int{sizeof(STREAMHDR)} + kVideoCapacity) return 0;
    const bool may_move = force && size > 0;
    if (!live_.lock(id, header, may_move ? 0 : kShsLockWait, may_move ? 0 : INT64_MAX)) return 0;
    if (force || header->data_length == 0) return 1;
    live_.unlock(id);
    if (live_.with([&](const ShsWishes& w) { return w.started >> id & 1; }))
        live_.announce_again(id);
    return 0;
}

}  // namespace zn
