#include "media/core/local/local_source.h"

#include <string.h>

#include <algorithm>
#include <chrono>
#include <utility>

#include "platform/kernel/make_thread.h"

namespace zn {
namespace {

// The longest wait for a signal: a stop may go unnoticed for this long, and so may a frame whose
// signal another console has taken.
constexpr int64_t kFrameWaitMs = 10;
// The recorder does not signal live frames, because its capture threads would have to wake any
// number of consoles. So consoles look this often, and take all frames that have come.
constexpr std::chrono::milliseconds kLiveLook(8);
constexpr std::chrono::microseconds kFirstRetry(250), kLongestRetry(10'000);

}  // namespace

MdSrcProxyLocal::MdSrcProxyLocal()
    : sender_(platform::wait_for_thread([this] { send_requests(); })) {}

MdSrcProxyLocal::~MdSrcProxyLocal() {
    {
        const std::lock_guard guard(mutex_);
        quit_ = true;
    }
    queued_.notify_all();
    sender_.join();
}

int MdSrcProxyLocal::Connect(ZNGUID passport, int64_t) {
    const shstype kind = session_kind(GetAttr());
    if (kind == kShsNone) return 0;
    SetPassport(&passport);
    Close();
    return client_.Connect(listen_key_, kind, &passport);
}

void MdSrcProxyLocal::Close() {
    client_.Close();
    started_ = heard_ = 0;
    const std::lock_guard guard(mutex_);
    has_asked_ = false;
}

int MdSrcProxyLocal::QueryInfo(MEDINFO* info) {
    SHSSBLK* block = nullptr;
    if (!client_.SessionLock(block)) return 0;
    *info = block->info;
    client_.SessionUnlock(0);
    return 1;
}

int MdSrcProxyLocal::QueryStreamFmt(int32_t stream, STREAMFMT* format) {
    STREAMHDR* header;
    if (!client_.StreamLock(stream, header)) return 0;
    memcpy(format, &header->info_size, sizeof *format);
    client_.StreamUnlock(stream);
    return 1;
}

template <class Record>
int MdSrcProxyLocal::queue(shsreq code, const Record& record, uint64_t cameras) {
    if (!client_.IsConnected()) return 0;
    {
        const std::lock_guard guard(mutex_);
        // Stops the session first: all consoles share it, and one that was killed may have left it
        // playing.
        if (!std::exchange(has_asked_, true) && client_.kind() != kShsLive)
            add(kReqStop, MediaBits{~uint64_t{0}}, true);
        add(code, record, code == kReqStop && !started_);
        started_ |= cameras;  // before their first frame can come
    }
    queued_.notify_one();
    return 1;
}

template <class Record>
void MdSrcProxyLocal::add(shsreq code, const Record& record, bool stops_all) {
    Request request{code, stops_all, {}};
    memcpy(request.parameters, &record, sizeof record);
    requests_.push_back(request);
    stops_ += stops_all;
    stops_made_ += stops_all;
}

int MdSrcProxyLocal::Query(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                           int32_t extra) {
    return queue(kReqQuery, MediaRange{cameras, from, to, direction, extra});
}

int MdSrcProxyLocal::Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                           int32_t extra) {
    // Forgets which pictures were taken: a console that starts a camera also wants the picture that
    // is there already.
    for (int id = 0; id < kShsVideoStreams; ++id) {
        if (cameras >> id & 1) taken_[id] = 0;
    }
    return queue(kReqStart, MediaRange{cameras, from, to, direction, extra}, cameras);
}

int MdSrcProxyLocal::StartAudio(uint64_t channels) {
    if (!queue(kReqAudioStart, MediaBits{channels})) return 0;
    heard_ |= channels;
    return 1;
}

int MdSrcProxyLocal::Stop(uint64_t cameras) {
    if (!started_) return 0;
    started_ &= ~cameras;
    const uint64_t own_sound = heard_ & cameras;
    if (own_sound && session_kind(GetAttr()) == kShsLive) StopAudio(own_sound);
    return queue(kReqStop, MediaBits{cameras});
}

int MdSrcProxyLocal::StopAudio(uint64_t channels) {
    heard_ &= ~channels;
    return queue(kReqAudioStop, MediaBits{channels});
}

int MdSrcProxyLocal::Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int step,
                          int32_t extra) {
    return queue(kReqStep, MediaStep{cameras, from, to, direction, step, extra}, cameras);
}

int MdSrcProxyLocal::GoTo(uint64_t cameras, int64_t time, int64_t other_time, int a, int b) {
    return queue(kReqGoto, MediaGoto{cameras, time, other_time, {a, b}}, cameras);
}

void MdSrcProxyLocal::send_requests() {
    std::unique_lock lock(mutex_);
    bool after_stop = false;
    for (auto retry = kFirstRetry; !quit_;) {
        if (requests_.empty()) {
            queued_.wait(lock);
            continue;
        }
        const Request request = requests_.front();
        lock.unlock();
        const bool sent = send(request);
        lock.lock();
        if (sent) {
            requests_.pop_front();
            // This request could be sent only after the recorder had taken the one before it. If
            // that one was a stop of all cameras, it is no longer pending.
            stops_ -= std::exchange(after_stop, request.stops_all);
            retry = kFirstRetry;
        } else {  // the recorder has not taken the last request yet, or there is no connection
            queued_.wait_for(lock, retry);
            retry = std::min(2 * retry, kLongestRetry);
        }
    }
}

bool MdSrcProxyLocal::send(const Request& request) {
    SHSSBLK* block = nullptr;
    if (!client_.SessionLock(block)) return false;
    const bool taken = block->request == kReqNone;
    if (taken) {
        memcpy(block->parameters, request.parameters, sizeof block->parameters);
        block->request = request.code;
    }
    client_.SessionUnlock(taken);
    return taken;
}

int MdSrcProxyLocal::WaitStream(int& count) {
    entries_.clear();
    if (client_.kind() != kShsLive && started_) client_.WaitForFrame(kFrameWaitMs);
    if (client_.kind() == kShsLive) {
        std::this_thread::sleep_until(last_look_ + kLiveLook);
        last_look_ = std::chrono::steady_clock::now();
    }
    if (is_stop_pending()) return count = 0;
    uint64_t cameras = 0;
    int records = 0, audio_index = 0;
    if (takes_news() && client_.EvtLock(cameras, records, audio_index)) {
        take_sound(audio_index, records);
        client_.EvtUnlock();
    }
    // Copied after EvtLock. Otherwise a stop in between would make GetStream refuse newer frames,
    // which the recorder might never announce again.
    stops_before_entries_ = stops_made_;
    if (is_stop_pending()) {  // the news may be about frames of an earlier request
        entries_.clear();
        return count = 0;
    }
    if (client_.kind() == kShsLive) cameras = new_live_frames();
    for (int id = 0; id < kShsVideoStreams; ++id) {
        if (cameras >> id & 1) entries_.push_back({id, false, 0});
    }
    count = static_cast<int>(entries_.size());
    return count != 0;
}

// Whether the recorder's buffers may still hold frames of an earlier request. Until the recorder
// has taken the stop, they must not be shown as frames of the next request. Before this console's
// first request, the buffers hold frames that another console asked for.
bool MdSrcProxyLocal::is_stop_pending() {
    if (client_.kind() == kShsLive || !client_.IsConnected()) return false;
    const std::lock_guard guard(mutex_);
    return stops_ > 0 || !has_asked_;
}

// All consoles share the news of a session, and the first one that looks takes them. In a live
// session consoles need the news only for sound, so only a console that has asked for sound may
// take them.
bool MdSrcProxyLocal::takes_news() const { return client_.kind() != kShsLive || heard_; }

uint64_t MdSrcProxyLocal::new_live_frames() {
    uint64_t cameras = 0;
    for (int id = 0; id < kShsVideoStreams; ++id) {
        if (!(started_ >> id & 1)) continue;
        const int64_t time = client_.StreamTime(id);
        if (time != 0 && time != taken_[id]) cameras |= uint64_t{1} << id;
    }
    return cameras;
}

// Another process can write into the shared memory at any time. So each header is copied first, and
// the copy is checked and used.
void MdSrcProxyLocal::take_sound(int audio_index, int records) {
    STREAMHDR* start;
    int size;
    if (records <= 0 || !client_.AudioStreamLock(audio_index, start, &size)) return;
    const char* const bytes = reinterpret_cast<const char*>(start);
    sound_.clear();
    for (int at = 0; records > 0 && at + int{sizeof(AudioRecord)} <= size; --records) {
        AudioRecord record = *reinterpret_cast<const AudioRecord*>(bytes + at);
        if (!frame_fits(record.header, size - at - int{sizeof record.channel})) break;
        record.header.features_length = 0;  // sound has none
        entries_.push_back({static_cast<int32_t>(record.channel), true, at});
        const char* const head = reinterpret_cast<const char*>(&record);
        sound_.insert(sound_.end(), head, head + sizeof record);
        at += sizeof record;
        sound_.insert(sound_.end(), bytes + at, bytes + at + record.header.data_length);
        at += record.header.data_length;
    }
    client_.AudioStreamUnlock(audio_index);
}

int MdSrcProxyLocal::GetStream(int index, int32_t& stream, STREAMHDR*& header) {
    if (index < 0 || index >= static_cast<int>(entries_.size())) return 0;
    if (stops_before_entries_ != stops_made_) return 0;
    const Entry& entry = entries_[index];
    stream = entry.stream;
    if (entry.audio) {
        header = &reinterpret_cast<AudioRecord*>(sound_.data() + entry.offset)->header;
        return 1;
    }
    if (!client_.StreamLock(entry.stream, header)) return 0;
    const bool live = client_.kind() == kShsLive;
    if (live) taken_[entry.stream] = header->time;
    if (live ? header->time != 0 : header->data_length != 0) return 1;
    client_.StreamUnlock(entry.stream);  // another console has taken the frame, or it was damaged
    return 0;
}

void MdSrcProxyLocal::ReleaseStream(int index) {
    if (index < 0 || index >= static_cast<int>(entries_.size())) return;
    if (!entries_[index].audio) client_.StreamUnlock(entries_[index].stream);
}

// Looks for a listen block, because the session's block outlives a killed recorder: shared memory
// stays as long as anybody has it open. Consoles keep the session's block open, but a listen block
// only while they ask for a session.
bool MdSrcProxyLocal::IsCutOff() {
    return !client_.IsConnected() || !ListenBlock().open(listen_block_key(listen_key_, 0));
}

void MdSrcProxyLocal::EmptyStream() {
    entries_.clear();
    // StreamUnlock empties the buffer. Gives up after a second, because a recorder that hangs with
    // a lock would cost a long wait for every stream. The recorder empties the buffers that are
    // left when it takes the stop.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    for (int id = 0; client_.kind() != kShsLive && id < client_.GetStreamCount(); ++id) {
        if (std::chrono::steady_clock::now() > end) break;
        STREAMHDR* header;
        if (client_.StreamLock(id, header)) client_.StreamUnlock(id);
    }
    uint64_t cameras;
    int records, audio_index;
    if (takes_news()) client_.WaitEvt(cameras, records, audio_index);
}

}  // namespace zn
