// The streams of a session: the recorder locks their buffers, and announces frames to the consoles.
#include <string.h>

#include "common/sync/objects.h"
#include "media/core/local/shs_session.h"

namespace zn {
namespace {

// A console may lock a recorded frame for as long as it shows it. After this many milliseconds the
// stream goes on in another buffer, where the console finds the next frame when it comes back.
constexpr int64_t kFramePatience = 2000;

}  // namespace

bool ShsSession::create_stream(int32_t id, int capacity) {
    ShStream* const stream = find(id);
    return stream && keys_.take([&](int key) { return stream->Create(key, capacity); });
}

ShStream* ShsSession::find(int32_t id) {
    return declared_ & stream_bit(id) ? &streams_[id] : nullptr;
}

// Moves the stream to a buffer that no console holds, and returns that buffer locked. The consoles
// find its key in the session block.
char* ShsSession::move_stream(int32_t id) {
    ShStream& stream = streams_[id];
    char* bytes = stream.LockOther();
    if (!bytes && create_stream(id, stream.capacity())) bytes = stream.Lock(0);
    const CsGuard guard(lock_);
    if (!bytes || !block_) return bytes;
    const size_t place = offsetof(SHSSBLK, video_keys) + id * sizeof(int32_t);
    const int32_t key = stream.key();
    memcpy(reinterpret_cast<char*>(&own_) + place, &key, sizeof key);
    block_->word(place) = key;
    return bytes;
}

int ShsSession::lock(int32_t id, STREAMHDR*& header, int64_t ms, int64_t patience) {
    ShStream* const stream = find(id);
    if (!stream) return 0;
    header = stream->LockFrame(ms);
    if (!header && stream->KeptMs() > patience) {
        header = reinterpret_cast<STREAMHDR*>(move_stream(id));
    }
    if (!header) return 0;
    header->capacity = stream->capacity();
    return 1;
}

int ShsSession::lock(int32_t id, STREAMHDR*& header) {
    return lock(id, header, kShsLockWait, kFramePatience);
}

void ShsSession::unlock(int32_t id) {
    if (id >= 0 && id < kShsStreams) streams_[id].Unlock();
}

int ShsSession::check(int32_t id, uint64_t (*wanted)(const ShsWishes&)) {
    if (!with([&](const ShsWishes& wishes) { return (wanted(wishes) & stream_bit(id)) != 0; }))
        return 0;
    STREAMHDR* header;
    if (!lock(id, header, 0, kFramePatience)) return 0;
    const bool free = header->data_length == 0;
    unlock(id);
    if (!free) announce_again(id);
    return free;
}

int ShsSession::check(int32_t id) {
    if (type_ != kShsQuery) return check(id, [](const ShsWishes& w) { return w.started; });
    return check(id, [](const ShsWishes& w) { return w.started & w.with_data; });
}

// Announces once more a frame that was announced and not taken.
void ShsSession::announce_again(int32_t id) {
    const CsGuard guard(lock_);
    const LockedWords words = lock_words();
    if (!words || words->event != kEvtNone) return;
    words->event = kEvtData;
    words->updates |= stream_bit(id);
}

int ShsSession::announce(int32_t id) {
    const CsGuard guard(lock_);
    const uint64_t wanted = wishes_.started | wishes_.stepping | wishes_.going;
    if (!(wanted & stream_bit(id))) return 0;
    const LockedWords words = lock_words();
    if (!words) return 0;
    const bool pending = words->event == kEvtData;
    if (type_ == kShsAdvQuery && pending) return 0;
    if (type_ != kShsLive && pending && words->updates & stream_bit(id)) return 0;
    words->event = kEvtData;
    words->updates |= stream_bit(id);
    if (type_ != kShsLive) evt_signal(block_->sync.third_event);
    return 1;
}

int ShsSession::drop_frame(int32_t id) {
    STREAMHDR* header;
    if (!is_open() || !lock(id, header)) return 0;
    header->data_length = 0;
    unlock(id);
    const CsGuard guard(lock_);
    const LockedWords words = lock_words();
    if (!words) return 0;
    words->event = kEvtNone;
    return 1;
}

// Keeps the mutex of the session's block locked until unlock_audio, because a console that took the
// buffer in between would mix old and new records.
int ShsSession::lock_audio(STREAMHDR*& at, int size) {
    const CsGuard guard(lock_);
    LockedWords words = lock_words();
    if (!words || size < 0) return 0;
    if (const int index = words->audio_index & 1; index != audio_index_) {
        audio_index_ = index;
        audio_bytes_ = words->audio_records[index] = audio_records_ = 0;
    }
    const int32_t id = kShsAudioStream + audio_index_;
    if (size > kAudioCapacity - audio_bytes_ || !find(id)) return 0;
    char* bytes = streams_[id].Lock(kShsLockWait);
    if (!bytes && streams_[id].KeptMs() > 0 && (bytes = move_stream(id))) {
        audio_bytes_ = words->audio_records[audio_index_] = audio_records_ = 0;
    }
    if (!bytes) return 0;
    at = reinterpret_cast<STREAMHDR*>(bytes + audio_bytes_);
    audio_words_ = std::move(words);
    return 1;
}

void ShsSession::announce_audio(int size) {
    const CsGuard guard(lock_);
    const LockedWords words = lock_words();
    if (!words || (words->audio_index & 1) != audio_index_) return;
    words->audio_records[audio_index_] = ++audio_records_;
    words->event = kEvtData;
    audio_bytes_ += size;
}

void ShsSession::unlock_audio() {
    for (int i = 0; i < 2; ++i) unlock(kShsAudioStream + i);
    LockedWords held;
    const CsGuard guard(lock_);
    held = std::move(audio_words_);
}

}  // namespace zn
