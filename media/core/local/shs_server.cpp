#include "media/core/local/shs_server.h"

#include <string.h>

#include <bit>

#include "common/sync/objects.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr uint64_t bit(int32_t id) { return id >= 0 && id < 64 ? uint64_t{1} << id : 0; }

constexpr uint32_t kKindFlags[] = {0, kMediaLive, kMediaQuery, kMediaBackup, kMediaAdvancedQuery};

void clear_listen_block(SHSLBLK* block) {
    *block = {.size = sizeof(SHSLBLK), .kind = kShsNone, .passport = {}, .answer = -1};
}

// The index lies in memory that consoles write.
int audio_index(const SHSSBLK& words) { return words.audio_index & 1; }

}  // namespace

struct ShsServer::Session {
    SharedBlock block;
    ShsBlkSync sync;
    int key = -1;

    // What the consoles asked for. The engine takes a request by clearing its cameras.
    uint64_t started = 0;
    uint64_t with_data = 0;  // cameras that have data for the current query
    uint64_t audio = 0;
    uint64_t stepping = 0;
    uint64_t going = 0;
    int32_t extra = 0;
    MediaRange range{.direction = kStrmForward};
    MediaStep step{.direction = kStrmForward};
    MediaGoto go_to{};
    ThumbSearch search{};
    ThumbRetrieval retrieval{};

    SHSSBLK& words() { return *reinterpret_cast<SHSSBLK*>(block.data()); }

    template <class Record>
    Record parameters() {
        static_assert(sizeof(Record) <= sizeof(SHSSBLK::parameters));
        Record record;
        memcpy(&record, words().parameters, sizeof record);
        return record;
    }
};

ShsServer::ShsServer() {
    for (const shstype type : {kShsLive, kShsQuery, kShsBackup, kShsAdvQuery}) {
        kinds_[type - 1].type = type;
    }
}

ShsServer::~ShsServer() { Close(); }

int ShsServer::LiveSetVideoStreamCount(int count) {
    for (int id = 0; id < count && id < kShsVideoStreams; ++id) live().streams[id];
    return 1;
}

int ShsServer::LiveSetAudioStreamCount(int count) {
    for (int i = 0; i < count && i < 2; ++i) live().streams[kShsAudioStream + i];
    return 1;
}

int ShsServer::LiveCreateStream(int32_t id, int, strmtype type) {
    return live().streams.contains(id) && create_stream(live().streams, id, type == kStreamAudio);
}

bool ShsServer::create_stream(Streams& streams, int32_t id, bool audio) {
    return streams[id].Create(ShsNewKey(listen_key_ + 1), audio ? kAudioCapacity : kVideoCapacity);
}

int ShsServer::Listen() {
    if (listener_.joinable()) return 0;
    quit_ = false;
    std::promise<bool> started;
    std::future<bool> result = started.get_future();
    listener_ = std::thread([this, started = std::move(started)]() mutable { listen(started); });
    if (result.get()) return 1;
    listener_.join();
    return 0;
}

void ShsServer::Close() {
    quit_ = true;
    if (listener_.joinable()) {
        evt_signal(listen_sync_.request_event);
        listener_.join();
    }
    for (Kind& kind : kinds_) {
        const CsGuard guard(kind.lock);
        kind.session.reset();
        kind.streams.clear();
        kind.audio_index = kind.audio_bytes = 0;
    }
}

// Who owns this mutex serves the key. The listen block's existence would not tell: a console that
// was stopped while it asked may still hold the block of a recorder that is gone.
void ShsServer::listen(std::promise<bool>& started) {
    const std::u16string name = platform::format(u"media server %d", listen_key_);
    const Handle service = mtx_create(name.c_str());
    const bool mine = service && evt_timewait(service, 0);
    const bool ready = mine && listen_sync_.Create(listen_key_) &&
                       listen_block_.create(listen_key_, sizeof(SHSLBLK));
    if (ready) clear_listen_block(reinterpret_cast<SHSLBLK*>(listen_block_.data()));
    started.set_value(ready);
    if (ready) serve();
    listen_block_.close();
    listen_sync_.Destroy();
    if (mine) mtx_unlock(service);
    if (service) mtx_destroy(service);
}

void ShsServer::serve() {
    auto* const block = reinterpret_cast<SHSLBLK*>(listen_block_.data());
    for (;;) {
        evt_wait(listen_sync_.request_event);
        if (quit_) return;
        const int key = answer(static_cast<shstype>(block->kind), block->passport);
        clear_listen_block(block);
        block->answer = key;
        evt_signal(listen_sync_.answer_event);
    }
}

int ShsServer::answer(shstype type, const ZNGUID& passport) {
    if (type < kShsLive || type > kShsAdvQuery || !OnConnect(type, &passport)) return -1;
    Kind& kind = kinds_[type - 1];
    const CsGuard guard(kind.lock);
    return kind.session || make_session(kind) ? kind.session->key : -1;
}

void ShsServer::make_streams(Kind& kind) {
    if (kind.type == kShsLive || !kind.streams.empty()) return;
    if (kind.type == kShsAdvQuery) {
        for (int id = 0; id < static_cast<int>(live().streams.size()); ++id) {
            if (!create_stream(kind.streams, id, false)) return;
        }
        return;
    }
    for (const auto& entry : live().streams) {
        const bool made = create_stream(kind.streams, entry.first, entry.first >= kShsAudioStream);
        if (!made && kind.type == kShsBackup) return;
    }
}

MEDINFO ShsServer::describe(shstype type) const {
    const Streams& streams = kinds_[0].streams;
    MEDINFO info{.size = sizeof(MEDINFO),
                 .kind = kMediaSource | kMediaLocal | kKindFlags[type],
                 .stream_count = static_cast<int32_t>(streams.size()),
                 .reserved = 0,
                 .camera_bits = 0};
    for (const auto& [id, stream] : streams) {
        if (id < info.stream_count && stream.IsOpen()) info.camera_bits |= bit(id);
    }
    return info;
}

bool ShsServer::make_session(Kind& kind) {
    make_streams(kind);
    auto session = std::make_unique<Session>();
    session->key = ShsNewKey(listen_key_ + 1);
    if (session->key < 0 || !session->block.create(session->key, sizeof(SHSSBLK)) ||
        !session->sync.Create(session->key)) {
        return false;
    }
    SHSSBLK words{};
    words.size = sizeof words;
    words.kind = kind.type;
    words.info = describe(kind.type);
    const auto key_of = [&](int32_t id) {
        const ShStream* stream = find_stream(kind, id);
        return stream ? stream->key() : -1;
    };
    for (int id = 0; id < kShsVideoStreams; ++id) words.video_keys[id] = key_of(id);
    for (int i = 0; i < 2; ++i) words.audio_keys[i] = key_of(kShsAudioStream + i);
    session->words() = words;
    kind.session = std::move(session);
    return true;
}

ShStream* ShsServer::find_stream(Kind& kind, int32_t id) {
    const auto found = kind.streams.find(id);
    return found == kind.streams.end() ? nullptr : &found->second;
}

int ShsServer::is_connected(Kind& kind) {
    const CsGuard guard(kind.lock);
    return kind.session != nullptr;
}

int ShsServer::LiveStreamWork() {
    shsreq code;
    return take_request(live(), code);
}

int ShsServer::take_request(Kind& kind, shsreq& code) {
    code = kReqNone;
    const CsGuard guard(kind.lock);
    if (!kind.session || !kind.session->sync.mutex.lock()) return 1;
    SHSSBLK& words = kind.session->words();
    code = static_cast<shsreq>(words.request);
    if (code != kReqNone) {
        handle(kind, code);
        memset(words.parameters, 0, sizeof words.parameters);
        words.request = kReqNone;
    }
    kind.session->sync.mutex.unlock();
    return 1;
}

// Requests that a kind has no use for are taken and dropped.
void ShsServer::handle(Kind& kind, shsreq code) {
    Session& session = *kind.session;
    switch (code) {
        case kReqStart:
        case kReqQuery:
            session.range = session.parameters<MediaRange>();
            session.extra = session.range.extra;
            if (code == kReqQuery) return;
            for (const auto& [id, stream] : kind.streams) {
                if (stream.IsOpen()) session.started |= session.range.cameras & bit(id);
            }
            return;
        case kReqAudioStart:
            session.audio |= session.parameters<MediaBits>().bits;
            return;
        case kReqStop:
            return stop(kind, session.parameters<MediaBits>().bits);
        case kReqAudioStop:
            return stop_audio(kind, session.parameters<MediaBits>().bits);
        case kReqStep:
            if (kind.type != kShsQuery) return;
            session.step = session.parameters<MediaStep>();
            session.stepping = session.step.cameras;
            session.extra = session.step.extra;
            return;
        case kReqGoto:
            if (kind.type != kShsQuery) return;
            session.go_to = session.parameters<MediaGoto>();
            session.going = session.go_to.cameras;
            return;
        case kReqThumbSearch:
            if (kind.type == kShsAdvQuery) session.search = session.parameters<ThumbSearch>();
            return;
        case kReqThumbRetrieve:
            if (kind.type == kShsAdvQuery) session.retrieval = session.parameters<ThumbRetrieval>();
            return;
        default:
            return;
    }
}

void ShsServer::stop(Kind& kind, uint64_t cameras) {
    Session& session = *kind.session;
    const size_t known = kind.streams.size();
    if (known < 64) cameras &= (uint64_t{1} << known) - 1;
    session.started &= ~cameras;
    session.with_data &= ~cameras;
    session.audio &= ~cameras;
    session.words().updates &= ~cameras;
    if (!session.started) session.words().event = kEvtNone;
    session.stepping = session.going = 0;
}

void ShsServer::stop_audio(Kind& kind, uint64_t channels) {
    SHSSBLK& words = kind.session->words();
    kind.session->audio &= ~channels;
    words.audio_records[0] = words.audio_records[1] = words.audio_index = 0;
    kind.audio_index = kind.audio_bytes = 0;
}

int ShsServer::take_range(Kind& kind, uint64_t& cameras, int64_t& from, int64_t& to) {
    const CsGuard guard(kind.lock);
    cameras = from = to = 0;
    if (!kind.session) return 0;
    MediaRange& range = kind.session->range;
    cameras = range.cameras;
    from = range.from;
    to = range.to;
    range = {.direction = kStrmForward};
    return cameras != 0;
}

int ShsServer::QueryGetQueryReq(uint64_t& cameras, uint64_t& audio, int64_t& from, int64_t& to,
                                strmdir& direction, int32_t&) {
    const CsGuard guard(query().lock);
    const Session* session = query().session.get();
    audio = session ? session->audio : 0;
    direction = session ? static_cast<strmdir>(session->range.direction) : kStrmForward;
    return take_range(query(), cameras, from, to);
}

int ShsServer::BackupGetQueryReq(uint64_t& cameras, int64_t& from, int64_t& to) {
    return take_range(backup(), cameras, from, to);
}

int ShsServer::AdvQueryGetQueryReq(uint64_t& cameras, int64_t& from, int64_t& to) {
    return take_range(advanced(), cameras, from, to);
}

int ShsServer::QueryGetStepReq(uint64_t& cameras, int64_t& from, int64_t& to, strmdir& direction,
                               int& step, int32_t& extra) {
    const CsGuard guard(query().lock);
    if (!query().session) return 0;
    MediaStep& request = query().session->step;
    cameras = request.cameras;
    from = request.from;
    to = request.to;
    direction = static_cast<strmdir>(request.direction);
    step = request.step;
    extra = query().session->extra;
    request = {.direction = kStrmForward};
    return cameras != 0;
}

int ShsServer::QueryGetGotoReq(uint64_t& cameras, int64_t& time, int64_t& other_time, int& a,
                               int& b) {
    const CsGuard guard(query().lock);
    if (!query().session) return 0;
    MediaGoto& request = query().session->go_to;
    cameras = request.cameras;
    time = request.time;
    other_time = request.other_time;
    a = request.words[0];
    b = request.words[1];
    request = {};
    return cameras != 0;
}

int ShsServer::AdvQueryGetThumbSchReq(uint64_t& cameras, int64_t& from, int64_t& to,
                                      uint32_t& value) {
    const CsGuard guard(advanced().lock);
    if (!advanced().session) return 0;
    ThumbSearch& request = advanced().session->search;
    cameras = request.cameras;
    from = request.from;
    to = request.to;
    value = request.value;
    request = {};
    return cameras != 0;
}

int ShsServer::AdvQueryGetThumbRetReq(uint64_t& cameras, int64_t (&times)[10]) {
    const CsGuard guard(advanced().lock);
    if (!advanced().session) return 0;
    ThumbRetrieval& request = advanced().session->retrieval;
    cameras = request.cameras;
    memcpy(times, request.times, sizeof times);
    request = {};
    return cameras != 0;
}

int ShsServer::QueryStepStop() {
    const CsGuard guard(query().lock);
    if (!query().session) return 0;
    query().session->stepping = 0;
    return 1;
}

int ShsServer::QueryGotoStop() {
    const CsGuard guard(query().lock);
    if (!query().session) return 0;
    query().session->going = 0;
    return 1;
}

int ShsServer::AdvQueryThumbSchStop() {
    const CsGuard guard(advanced().lock);
    if (!advanced().session) return 0;
    advanced().session->search.cameras = 0;
    return 1;
}

int ShsServer::AdvQueryThumbRetStop() {
    const CsGuard guard(advanced().lock);
    if (!advanced().session) return 0;
    advanced().session->retrieval.cameras = 0;
    return 1;
}

int ShsServer::get_started(Kind& kind, uint64_t& cameras) {
    const CsGuard guard(kind.lock);
    if (!kind.session) return 0;
    cameras = kind.session->started;
    return 1;
}

int ShsServer::set_started(Kind& kind, uint64_t cameras) {
    const CsGuard guard(kind.lock);
    if (kind.session) kind.session->started = cameras;
    return 1;
}

void ShsServer::QuerySetQueryBit(uint64_t cameras) {
    const CsGuard guard(query().lock);
    if (query().session) query().session->with_data = cameras;
}

int ShsServer::check(Kind& kind, int32_t id, uint64_t (*wanted)(const Session&)) {
    const CsGuard guard(kind.lock);
    STREAMHDR* header;
    if (!kind.session || !(wanted(*kind.session) & bit(id)) || !lock_stream(kind, id, header))
        return 0;
    const bool free = header->data_length == 0;
    unlock_stream(kind, id);
    if (!free) announce_again(*kind.session, id);
    return free;
}

void ShsServer::announce_again(Session& session, int32_t id) {
    if (!session.sync.mutex.lock()) return;
    if (session.words().event == kEvtNone) {
        session.words().event = kEvtData;
        session.words().updates |= bit(id);
    }
    session.sync.mutex.unlock();
}

int ShsServer::QueryStreamCheck(int32_t id) {
    return check(query(), id, [](const Session& s) { return s.with_data & s.started; });
}

int ShsServer::QueryStepStreamCheck(int32_t id) {
    return check(query(), id, [](const Session& s) { return s.stepping; });
}

int ShsServer::QueryGotoStreamCheck(int32_t id) {
    return check(query(), id, [](const Session& s) { return s.going; });
}

int ShsServer::BackupStreamCheck(int32_t id) {
    return check(backup(), id, [](const Session& s) { return s.started; });
}

int ShsServer::AdvQueryStreamCheck(int32_t id) {
    return check(advanced(), id, [](const Session& s) { return s.started; });
}

int ShsServer::QueryStreamInit(int32_t id) {
    Kind& kind = query();
    const CsGuard guard(kind.lock);
    STREAMHDR* header;
    if (!kind.session || !lock_stream(kind, id, header)) return 0;
    header->data_length = 0;
    unlock_stream(kind, id);
    if (!kind.session->sync.mutex.lock()) return 0;
    kind.session->words().event = kEvtNone;
    kind.session->sync.mutex.unlock();
    return 1;
}

int ShsServer::lock_stream(Kind& kind, int32_t id, STREAMHDR*& header) {
    ShStream* const stream = find_stream(kind, id);
    if (!stream || !stream->Lock(header)) return 0;
    if (id < kShsAudioStream) header->capacity = stream->capacity();
    return 1;
}

void ShsServer::unlock_stream(Kind& kind, int32_t id) {
    if (ShStream* const stream = find_stream(kind, id)) stream->Unlock();
}

int ShsServer::LiveStreamLock(int32_t id, STREAMHDR*& header, int size, int force) {
    const ShStream* const stream = find_stream(live(), id);
    if (!stream || size > static_cast<int>(sizeof(STREAMHDR)) + stream->capacity()) return 0;
    if (!lock_stream(live(), id, header)) return 0;
    if (force || header->data_length == 0) return 1;
    unlock_stream(live(), id);
    const CsGuard guard(live().lock);
    if (live().session && live().session->started & bit(id)) announce_again(*live().session, id);
    return 0;
}

int ShsServer::announce(Kind& kind, int32_t id) {
    const CsGuard guard(kind.lock);
    if (!kind.session) return 0;
    Session& session = *kind.session;
    const uint64_t wanted = session.started | session.stepping | session.going;
    if (!(wanted & bit(id)) || !session.sync.mutex.lock()) return 0;
    SHSSBLK& words = session.words();
    const bool pending = words.event == kEvtData;
    const bool told = kind.type == kShsLive ||
                      !(pending && (kind.type == kShsAdvQuery || words.updates & bit(id)));
    if (told) {
        words.event = kEvtData;
        words.updates |= bit(id);
    }
    session.sync.mutex.unlock();
    return told;
}

// The session's mutex is held until the audio buffer is unlocked: a console that took the buffer in
// between would mix old and new records.
int ShsServer::lock_audio(Kind& kind, STREAMHDR*& at, int size) {
    const CsGuard guard(kind.lock);
    if (!kind.session || size < 0 || !kind.session->sync.mutex.lock()) return 0;
    SHSSBLK& words = kind.session->words();
    if (const int index = audio_index(words); index != kind.audio_index) {
        kind.audio_index = index;
        kind.audio_bytes = 0;
        words.audio_records[index] = 0;
    }
    ShStream* const stream = find_stream(kind, kShsAudioStream + kind.audio_index);
    if (stream && size <= kAudioCapacity - kind.audio_bytes && stream->Lock(at, kind.audio_bytes))
        return 1;
    kind.session->sync.mutex.unlock();
    return 0;
}

void ShsServer::announce_audio(Kind& kind, int size) {
    const CsGuard guard(kind.lock);
    if (!kind.session || !kind.session->sync.mutex.lock()) return;
    SHSSBLK& words = kind.session->words();
    if (audio_index(words) == kind.audio_index) {
        ++words.audio_records[kind.audio_index];
        words.event = kEvtData;
        kind.audio_bytes += size;
    }
    kind.session->sync.mutex.unlock();
}

void ShsServer::unlock_audio(Kind& kind) {
    const CsGuard guard(kind.lock);
    if (!kind.session) return;
    unlock_stream(kind, kShsAudioStream + kind.audio_index);
    kind.session->sync.mutex.unlock();
}

void ShsServer::get_audio(Kind& kind, uint64_t& channels) {
    const CsGuard guard(kind.lock);
    if (kind.session) channels = kind.session->audio;
}

void ShsServer::set_audio(Kind& kind, uint64_t channels) {
    const CsGuard guard(kind.lock);
    if (kind.session) kind.session->audio = channels;
}

void ShsServer::get_audio_id(Kind& kind, int32_t& id) {
    uint64_t channels = 0;
    get_audio(kind, channels);
    channels &= 0xFFFF;
    id = channels ? std::countr_zero(channels) : -1;
}

void ShsServer::add_audio(Kind& kind, int32_t id) {
    const CsGuard guard(kind.lock);
    if (kind.session) kind.session->audio |= bit(id);
}

}  // namespace zn
