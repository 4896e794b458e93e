#include "media/core/local/shs_client.h"

#include <algorithm>

#include "common/sync/objects.h"
#include "common/time/clocks.h"

namespace zn {
namespace {

constexpr int64_t kAnswerWait = 20'000;
// ms. Outlasts a console that keeps the session's block locked: after a second, the recorder moves
// the session to another block.
constexpr int64_t kLongWait = 1500;

// Waits until the recorder has answered the request in the block.
bool wait_until_answered(const ListenBlock& block) {
    const auto kind = block.word(offsetof(SHSLBLK, kind));
    const int64_t end = hqtime_now_ms() + kAnswerWait;
    while (kind != kShsNone) {
        const int64_t left = end - hqtime_now_ms();
        if (left <= 0 || !evt_timewait(block.sync.answer_event, left)) return false;
    }
    return true;
}

// The caller has the block's mutex. Returns the key of a session's block; -1 when the recorder
// refuses or does not answer.
int ask_at(const ListenBlock& block, shstype kind, const ZNGUID* passport) {
    // Another console may have died after it wrote its request and before it woke the recorder.
    // Wakes the recorder, which then answers and frees the block.
    evt_signal(block.sync.request_event);
    if (!wait_until_answered(block)) return -1;
    SHSLBLK& words = block.words();
    words.passport = passport ? *passport : ZNGUID{};
    words.answer = -1;
    block.word(offsetof(SHSLBLK, kind)) = static_cast<int32_t>(kind);
    evt_signal(block.sync.request_event);
    if (!wait_until_answered(block)) return -1;
    const int key = words.answer;
    words.answer = -1;
    return key;
}

}  // namespace

// Returns the key of a session's block; -1 when no recorder answers, or it refuses.
int ShsClient::ask(int listen_key, shstype kind, const ZNGUID* passport) {
    const int64_t end = hqtime_now_ms() + kAnswerWait;
    for (int i = 0; hqtime_now_ms() < end; i = (i + 1) % kListenBlocks) {
        ListenBlock block;
        if (!block.open(listen_block_key(listen_key, i))) return -1;
        // The mutex gives the block to one console at a time. The others try the next block.
        if (!block.sync.mutex.lock(kShsLockWait)) continue;
        const int key = ask_at(block, kind, passport);
        block.sync.mutex.unlock();
        return key;
    }
    return -1;
}

int ShsClient::Connect(int listen_key, shstype kind, const ZNGUID* passport) {
    Close();
    const int key = ask(listen_key, kind, passport);
    auto session = std::make_shared<SessionBlock>();
    if (key < 0 || !session->open(key) || session->words().kind != static_cast<uint32_t>(kind))
        return 0;
    const CsGuard guard(lock_);
    kind_ = kind;
    stream_count_ = std::clamp(session->words().info.stream_count, 0, kShsVideoStreams) + 2;
    session_ = std::move(session);
    return 1;
}

void ShsClient::Close() {
    Request(kReqLeave);
    const CsGuard guard(lock_);
    session_.reset();
    stream_count_ = 0;
    for (ShStream& stream : streams_) stream.Destroy();
}

int ShsClient::IsConnected() {
    const CsGuard guard(lock_);
    return session() != nullptr;
}

// The words of the session's block; null without a session, or when it is over. The caller has
// lock_.
SHSSBLK* ShsClient::session() {
    if (!session_) return nullptr;
    const int successor = session_->word(offsetof(SHSSBLK, successor));
    if (successor == kSessionOver) return nullptr;
    if (successor != 0) {
        auto next = std::make_shared<SessionBlock>();
        if (next->open(successor) && next->words().kind == session_->words().kind)
            session_ = std::move(next);
    }
    return &session_->words();
}

SHSSBLK* ShsClient::lock_session(int64_t ms) {
    const int64_t end = hqtime_now_ms() + ms;
    do {
        lock_.Lock();
        SHSSBLK* const words = session();
        if (words && session_->sync.mutex.lock(kShsLockWait)) return words;
        lock_.Unlock();
        if (!words) return nullptr;
    } while (hqtime_now_ms() < end);
    return nullptr;
}

int ShsClient::SessionLock(SHSSBLK*& block) {
    block = lock_session(kLongWait);
    return block != nullptr;
}

void ShsClient::SessionUnlock(int signal) {
    session_->sync.mutex.unlock();
    if (signal) SendReq();
    lock_.Unlock();
}

int ShsClient::SendReq() {
    const CsGuard guard(lock_);
    if (session_ && kind_ != kShsLive) evt_signal(session_->sync.request_event);
    return 1;
}

void ShsClient::Request(shsreq code) {
    SHSSBLK* const block = lock_session(kShsLockWait);
    if (!block) return;
    // Doesn't replace a request that still waits in the block, because it may be another console's.
    if (block->request == kReqNone) block->request = code;
    SessionUnlock(1);
}

int ShsClient::WaitRsp(shsrsp& response, shsresult& result) {
    std::shared_ptr<SessionBlock> asked;
    {
        const CsGuard guard(lock_);
        asked = session_;
    }
    if (!asked || !evt_timewait(asked->sync.answer_event, kAnswerWait)) return 0;
    SHSSBLK* const block = lock_session(kLongWait);
    if (!block) return 0;
    response = block->response;
    result = block->response_result;
    block->response = block->response_result = 0;
    SessionUnlock(0);
    return 1;
}

int ShsClient::EvtLock(uint64_t& cameras, int& audio_records, int& audio_index) {
    while (SHSSBLK* const block = lock_session(0)) {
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

void ShsClient::WaitForFrame(int64_t ms) {
    std::shared_ptr<SessionBlock> block;
    {
        const CsGuard guard(lock_);
        block = session_;
    }
    if (block) evt_timewait(block->sync.third_event, ms);
}

// The stream with the buffer that it uses now.
ShStream* ShsClient::open_stream(int32_t id) {
    const CsGuard guard(lock_);
    if (id < 0 || id >= kShsStreams || !session()) return nullptr;
    const int key = session_->word(offsetof(SHSSBLK, video_keys) + id * sizeof(int32_t));
    return streams_[id].Open(key) ? &streams_[id] : nullptr;
}

int ShsClient::StreamLock(int32_t id, STREAMHDR*& header) {
    ShStream* const stream = id < kShsAudioStream ? open_stream(id) : nullptr;
    // Waits only briefly for a live frame: when somebody keeps it, the recorder puts the next one
    // into another buffer.
    return stream && (header = stream->LockFrame(kind_ == kShsLive ? kShsLockWait : kLongWait));
}

void ShsClient::StreamUnlock(int32_t id) {
    if (id < 0 || id >= kShsAudioStream) return;
    int key;
    STREAMHDR* const header = streams_[id].Held(key);
    if (header && kind_ != kShsLive) {
        header->data_length = 0;
        if (SHSSBLK* const block = lock_session(kLongWait)) {
            // Another key means that the stream has moved to a new buffer. Then the bit stays,
            // because it announces a frame in that one.
            if (block->video_keys[id] == key) block->updates &= ~stream_bit(id);
            SessionUnlock(0);
        }
    }
    streams_[id].Unlock();
    if (header && kind_ != kShsLive) SendReq();  // the recorder waits for a free buffer
}

int64_t ShsClient::StreamTime(int32_t id) {
    const ShStream* const stream = open_stream(id);
    return stream ? stream->PeekTime() : 0;
}

int ShsClient::AudioStreamLock(int index, STREAMHDR*& start, int* size) {
    ShStream* const stream =
        index == 0 || index == 1 ? open_stream(kShsAudioStream + index) : nullptr;
    char* const bytes = stream ? stream->Lock(kShsLockWait) : nullptr;
    if (!bytes) return 0;
    start = reinterpret_cast<STREAMHDR*>(bytes);
    if (size) *size = stream->capacity();
    return 1;
}

void ShsClient::AudioStreamUnlock(int index) {
    if (index == 0 || index == 1) streams_[kShsAudioStream + index].Unlock();
}

}  // namespace zn
