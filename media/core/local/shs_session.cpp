#include "media/core/local/shs_session.h"

#include <string.h>

#include <algorithm>
#include <bit>

#include "common/sync/objects.h"

namespace zn {
namespace {

// ms. A console that runs keeps the lock only for microseconds.
constexpr int64_t kSessionPatience = 1000;
constexpr size_t kConstantPart = offsetof(SHSSBLK, request);

template <class Record>
Record parameters(const SHSSBLK& words) {
    static_assert(sizeof(Record) <= sizeof words.parameters);
    Record record;
    memcpy(&record, words.parameters, sizeof record);
    return record;
}

}  // namespace

bool ShsKeys::take(const std::function<bool(int key)>& make) {
    const std::lock_guard guard(mutex_);
    const int first = listen_key_ + 1;
    int key = ShsNewKey(std::max(next_key_, first));
    if (key < 0 || key >= first + kShsKeys) key = ShsNewKey(first);
    next_key_ = key + 1;
    return key >= 0 && make(key);
}

int ShsSession::open(const MEDINFO& info) {
    const CsGuard guard(lock_);
    if (!block_) {
        own_ = {};
        own_.size = sizeof own_;
        own_.kind = type_;
        own_.info = info;
        for (int id = 0; id < kShsVideoStreams; ++id) own_.video_keys[id] = streams_[id].key();
        for (int i = 0; i < 2; ++i) own_.audio_keys[i] = streams_[kShsAudioStream + i].key();
        block_ = new_block(own_);
        if (block_) opened_.release();
    }
    return block_ ? block_->key() : -1;
}

void ShsSession::close() {
    const CsGuard guard(lock_);
    if (block_) block_->word(offsetof(SHSSBLK, successor)) = kSessionOver;
    block_.reset();
    wishes_ = {};
    declared_ = 0;
    for (ShStream& stream : streams_) stream.Destroy();
    audio_index_ = audio_bytes_ = audio_records_ = 0;
}

bool ShsSession::is_open() {
    const CsGuard guard(lock_);
    return block_ != nullptr;
}

std::shared_ptr<SessionBlock> ShsSession::new_block(const SHSSBLK& words) {
    auto block = std::make_shared<SessionBlock>();
    if (!keys_.take([&](int key) { return block->create(key); })) return nullptr;
    block->words() = words;
    return block;
}

LockedWords ShsSession::lock_words() {
    if (!block_) return {};
    // Waits only once for a lock that a console keeps. Later tries return at once.
    const int64_t kept = block_->sync.mutex.kept_ms();
    if (!block_->sync.mutex.lock(kept ? 0 : kShsLockWait)) {
        if (kept <= kSessionPatience) return {};
        move_session();
        if (!block_->sync.mutex.lock(0)) return {};
    }
    // A console may have written over the part that it should only read.
    SHSSBLK& words = block_->words();
    if (memcmp(&words, &own_, kConstantPart)) memcpy(&words, &own_, kConstantPart);
    if (words.successor) words.successor = 0;
    return LockedWords(block_);
}

// Moves the session to a new block, and leaves the old one to the console that keeps it locked. The
// other consoles follow.
void ShsSession::move_session() {
    SHSSBLK words = own_;
    const SHSSBLK& old = block_->words();
    words.request = old.request;  // another console's request may wait there
    memcpy(words.parameters, old.parameters, sizeof words.parameters);
    words.event = kEvtData;  // what was announced may not have been taken
    words.updates = ~uint64_t{0};
    words.audio_index = 1 - audio_index_;  // that console may still read the current buffer
    const std::shared_ptr<SessionBlock> next = new_block(words);
    if (!next) return;
    block_->word(offsetof(SHSSBLK, successor)) = next->key();
    block_ = next;
}

int ShsSession::take_request(shsreq& code) {
    code = kReqNone;
    const CsGuard guard(lock_);
    if (const LockedWords words = lock_words(); words && words->request != kReqNone) {
        code = static_cast<shsreq>(words->request);
        handle(*words);
        memset(words->parameters, 0, sizeof words->parameters);
        words->request = kReqNone;
    }
    return 1;
}

bool ShsSession::is_stop_waiting() {
    const CsGuard guard(lock_);
    if (!block_) return false;
    auto code = static_cast<shsreq>(block_->word(offsetof(SHSSBLK, request)).load());
    // Takes requests for sound, because a stop may wait behind one.
    if (code == kReqAudioStart || code == kReqAudioStop) take_request(code);
    return code == kReqStop;
}

void ShsSession::wait_for_console(int64_t ms) {
    std::shared_ptr<SessionBlock> block;
    with([&](const ShsWishes&) { return block = block_, 1; });
    if (block) {
        evt_timewait(block->sync.request_event, ms);
    } else {
        opened_.acquire();
    }
}

// Notes in wishes_ what the request asks for. Drops requests for which this kind of session has no
// use.
void ShsSession::handle(SHSSBLK& words) {
    switch (words.request) {
        case kReqStart:
            for (int id = 0; id < kShsStreams; ++id) {
                const uint64_t bit = uint64_t{1} << id;
                if (has_buffer(id)) wishes_.started |= parameters<MediaRange>(words).cameras & bit;
            }
            [[fallthrough]];
        case kReqQuery:
            wishes_.range = parameters<MediaRange>(words);
            wishes_.extra = wishes_.range.extra;
            return;
        case kReqAudioStart:
            wishes_.audio |= parameters<MediaBits>(words).bits;
            return;
        case kReqStop:
            return stop(words, parameters<MediaBits>(words).bits);
        case kReqAudioStop:
            return stop_audio(words, parameters<MediaBits>(words).bits);
        case kReqStep:
            if (type_ != kShsQuery) return;
            wishes_.step = parameters<MediaStep>(words);
            wishes_.stepping = wishes_.step.cameras;
            wishes_.extra = wishes_.step.extra;
            return;
        case kReqGoto:
            if (type_ != kShsQuery) return;
            wishes_.go_to = parameters<MediaGoto>(words);
            wishes_.going = wishes_.go_to.cameras;
            return;
        case kReqThumbSearch:
            if (type_ == kShsAdvQuery) wishes_.search = parameters<ThumbSearch>(words);
            return;
        case kReqThumbRetrieve:
            if (type_ == kShsAdvQuery) wishes_.retrieval = parameters<ThumbRetrieval>(words);
            return;
    }
}

void ShsSession::stop(SHSSBLK& words, uint64_t cameras) {
    cameras &= (uint64_t{1} << std::popcount(declared())) - 1;
    wishes_.started &= ~cameras;
    wishes_.with_data &= ~cameras;
    // In a live session several consoles watch at once, and the sound may be another console's. So
    // each stops its own sound.
    if (type_ != kShsLive) wishes_.audio &= ~cameras;
    words.updates &= ~cameras;
    if (!wishes_.started) {
        words.event = kEvtNone;
        if (type_ != kShsLive) stop_audio(words, 0);  // drops what has not been taken
    }
    wishes_.stepping = wishes_.going = 0;
}

void ShsSession::stop_audio(SHSSBLK& words, uint64_t channels) {
    wishes_.audio &= ~channels;
    words.audio_records[0] = words.audio_records[1] = words.audio_index = 0;
    audio_index_ = audio_bytes_ = audio_records_ = 0;
}

int32_t ShsSession::audio_id() {
    uint64_t channels = 0;
    get(&ShsWishes::audio, channels);
    channels &= 0xFFFF;
    return channels ? std::countr_zero(channels) : -1;
}

void ShsSession::add_audio(int32_t id) {
    if (id < 0 || id > 63) return;
    with([&](ShsWishes& wishes) { return wishes.audio |= uint64_t{1} << id, 1; });
}

}  // namespace zn
