#include "media/core/local/shs_client.h"

#include "common/sync/objects.h"

namespace zn {
namespace {

constexpr int64_t kAnswerWait = 20'000;
// Others hold the session for microseconds, unless one was stopped just then.
constexpr int64_t kSessionWait = 1000;

constexpr uint64_t bit(int32_t id) { return id >= 0 && id < 64 ? uint64_t{1} << id : 0; }

}  // namespace

// The key of a session's block; -1 when there is no recorder or it refuses.
int ShsClient::ask(int listen_key, shstype kind, const ZNGUID* passport) {
    SharedBlock listen;
    if (!listen.open(listen_key, sizeof(SHSLBLK))) return -1;
    auto& block = *reinterpret_cast<SHSLBLK*>(listen.data());
    ShsBlkSync sync;
    // The mutex lets one console ask at a time.
    if (block.size != sizeof(SHSLBLK) || !sync.Create(listen_key) || !sync.mutex.lock(kAnswerWait))
        return -1;
    evt_no_signal(sync.answer_event);  // a late answer to somebody who has given up
    block.answer = -1;
    block.passport = passport ? *passport : ZNGUID{};
    block.kind = kind;
    evt_signal(sync.request_event);
    int key = -1;
    if (evt_timewait(sync.answer_event, kAnswerWait)) {
        key = block.answer;
        block.answer = -1;
    }
    sync.mutex.unlock();
    return key;
}

int ShsClient::Connect(int listen_key, shstype kind, const ZNGUID* passport) {
    Close();
    const int key = ask(listen_key, kind, passport);
    const CsGuard guard(lock_);
    if (key < 0 || !block_.open(key, sizeof(SHSSBLK)) || !sync_.Create(key) ||
        words().size != sizeof(SHSSBLK) || words().kind != static_cast<uint32_t>(kind)) {
        return release(), 0;
    }
    kind_ = kind;
    for (int id = 0; id < words().info.stream_count && id < kShsVideoStreams; ++id) streams_[id];
    for (int i = 0; i < 2; ++i) streams_[kShsAudioStream + i];
    connected_key_ = listen_key;
    return 1;
}

void ShsClient::Close() {
    if (IsConnected()) Request(kReqLeave);
    const CsGuard guard(lock_);
    release();
}

void ShsClient::release() {
    connected_key_ = -1;
    streams_.clear();
    sync_.Destroy();
    block_.close();
}

SHSSBLK* ShsClient::lock_session() {
    lock_.Lock();
    if (IsConnected() && sync_.mutex.lock(kSessionWait)) return &words();
    lock_.Unlock();
    return nullptr;
}

int ShsClient::SessionLock(SHSSBLK*& block) {
    block = lock_session();
    return block != nullptr;
}

void ShsClient::SessionUnlock(int signal) {
    sync_.mutex.unlock();
    if (signal) SendReq();
    lock_.Unlock();
}

int ShsClient::SendReq() {
    const CsGuard guard(lock_);
    if (IsConnected() && kind_ != kShsLive) evt_signal(sync_.request_event);
    return 1;
}

void ShsClient::Request(shsreq code) {
    SHSSBLK* const block = lock_session();
    if (!block) return;
    if (code != kReqAnswer || block->request == kReqNone) block->request = code;
    SessionUnlock(1);
}

int ShsClient::WaitRsp(shsrsp& response, shsresult& result) {
    if (!IsConnected() || !evt_timewait(sync_.answer_event, kAnswerWait)) return 0;
    SHSSBLK* const block = lock_session();
    if (!block) return 0;
    response = block->response;
    result = block->response_result;
    block->response = block->response_result = 0;
    SessionUnlock(0);
    return 1;
}

int ShsClient::EvtLock(uint64_t& cameras, int& audio_records, int& audio_index) {
    while (SHSSBLK* const block = lock_session()) {
        const int32_t event = block->event;
        const int index = block->audio_index & 1;
        cameras = block->updates;
        audio_records = block->audio_records[index];
        block->event = kEvtNone;
        block->updates = 0;
        block->audio_records[index] = 0;
        if (audio_records != 0) {
            audio_index = index;
            block->audio_index = 1 - index;  // the recorder goes on in the other buffer
        }
        if (event == kEvtData) return 1;
        if (event == kEvtAsk && block->request == kReqNone) block->request = kReqAnswer;
        SessionUnlock(0);
        if (event != kEvtAsk) break;
    }
    return 0;
}

void ShsClient::EvtUnlock() { SessionUnlock(0); }

int ShsClient::WaitEvt(uint64_t& cameras, int& audio_records, int& audio_index) {
    if (!EvtLock(cameras, audio_records, audio_index)) return 0;
    EvtUnlock();
    return 1;
}

ShStream* ShsClient::open_stream(int32_t id) {
    const auto found = streams_.find(id);
    if (found == streams_.end()) return nullptr;
    ShStream& stream = found->second;
    if (stream.IsOpen()) return &stream;
    const int key =
        id < kShsAudioStream ? words().video_keys[id] : words().audio_keys[id - kShsAudioStream];
    return key >= 0 && stream.Open(key) ? &stream : nullptr;
}

int ShsClient::StreamLock(int32_t id, STREAMHDR*& header) {
    const CsGuard guard(lock_);
    ShStream* const stream = IsConnected() && id < kShsAudioStream ? open_stream(id) : nullptr;
    return stream && stream->Lock(header);
}

void ShsClient::StreamUnlock(int32_t id) {
    const CsGuard guard(lock_);
    ShStream* const stream = IsConnected() ? open_stream(id) : nullptr;
    if (!stream) return;
    STREAMHDR* header;
    if (kind_ != kShsLive && stream->Lock(header)) {
        header->data_length = 0;
        if (SHSSBLK* const block = lock_session()) {
            block->updates &= ~bit(id);
            SessionUnlock(0);
        }
        stream->Unlock();
    }
    stream->Unlock();
}

int64_t ShsClient::StreamTime(int32_t id) {
    const CsGuard guard(lock_);
    const ShStream* const stream = IsConnected() ? open_stream(id) : nullptr;
    return stream ? stream->PeekTime() : 0;
}

int ShsClient::AudioStreamLock(int index, STREAMHDR*& start, int* size) {
    const CsGuard guard(lock_);
    ShStream* const stream = IsConnected() && (index == 0 || index == 1)
                                 ? open_stream(kShsAudioStream + index)
                                 : nullptr;
    if (!stream || !stream->Lock(start)) return 0;
    if (size) *size = stream->capacity();
    return 1;
}

void ShsClient::AudioStreamUnlock(int index) {
    const CsGuard guard(lock_);
    ShStream* const stream = IsConnected() ? open_stream(kShsAudioStream + (index & 1)) : nullptr;
    if (stream) stream->Unlock();
}

}  // namespace zn
