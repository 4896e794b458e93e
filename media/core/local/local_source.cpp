#include "media/core/local/local_source.h"

#include <string.h>

#include <chrono>

namespace zn {

MdSrcProxyLocal::MdSrcProxyLocal() : sender_(&MdSrcProxyLocal::send_requests, this) {}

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
    if (!client_.Connect(listen_key_, kind, &passport)) return 0;
    memset(taken_, 0, sizeof taken_);
    return 1;
}

void MdSrcProxyLocal::Close() { client_.Close(); }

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
int MdSrcProxyLocal::queue(shsreq code, const Record& record) {
    if (!client_.IsConnected()) return 0;
    Request request{code, {}};
    memcpy(request.parameters, &record, sizeof record);
    {
        const std::lock_guard guard(mutex_);
        requests_.push_back(request);
    }
    queued_.notify_one();
    return 1;
}

int MdSrcProxyLocal::Query(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                           int32_t extra) {
    return queue(kReqQuery, MediaRange{cameras, from, to, direction, extra});
}

int MdSrcProxyLocal::Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                           int32_t extra) {
    if (!queue(kReqStart, MediaRange{cameras, from, to, direction, extra})) return 0;
    started_ |= cameras;
    return 1;
}

int MdSrcProxyLocal::StartAudio(uint64_t channels) {
    return queue(kReqAudioStart, MediaBits{channels});
}

int MdSrcProxyLocal::Stop(uint64_t cameras) {
    if (!started_ || !queue(kReqStop, MediaBits{cameras})) return 0;
    started_ &= ~cameras;
    return 1;
}

int MdSrcProxyLocal::StopAudio(uint64_t channels) {
    return queue(kReqAudioStop, MediaBits{channels});
}

int MdSrcProxyLocal::Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int step,
                          int32_t extra) {
    if (!queue(kReqStep, MediaStep{cameras, from, to, direction, step, extra})) return 0;
    started_ |= cameras;
    return 1;
}

int MdSrcProxyLocal::GoTo(uint64_t cameras, int64_t time, int64_t other_time, int a, int b) {
    if (!queue(kReqGoto, MediaGoto{cameras, time, other_time, {a, b}})) return 0;
    started_ |= cameras;
    return 1;
}

void MdSrcProxyLocal::send_requests() {
    std::unique_lock lock(mutex_);
    while (!quit_) {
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
        } else {  // the recorder has not taken the one before, or there is no connection
            queued_.wait_for(lock, std::chrono::milliseconds(10));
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
    std::this_thread::yield();
    entries_.clear();
    uint64_t cameras = 0;
    int records = 0;
    if (client_.EvtLock(cameras, records, audio_index_)) {
        if (records > 0) list_audio(records);
        client_.EvtUnlock();
    }
    if (client_.kind() == kShsLive) {
        // All consoles share the news, and the first to look takes them: the frames' times tell the
        // others.
        cameras = 0;
        for (int id = 0; id < kShsVideoStreams; ++id) {
            const uint64_t camera = uint64_t{1} << id;
            if (started_ & camera && client_.StreamTime(id) != taken_[id]) cameras |= camera;
        }
    }
    list_cameras(cameras);
    count = static_cast<int>(entries_.size());
    return count != 0;
}

// Finds the records of the filled buffer. What another process counts and measures is checked.
void MdSrcProxyLocal::list_audio(int records) {
    STREAMHDR* start;
    int size;
    if (!client_.AudioStreamLock(audio_index_, start, &size)) return;
    const char* const bytes = reinterpret_cast<const char*>(start);
    for (int offset = 0; records > 0 && offset + int{sizeof(AudioRecord)} <= size; --records) {
        const auto& record = *reinterpret_cast<const AudioRecord*>(bytes + offset);
        if (!frame_fits(record.header, size - offset - int{sizeof record.channel})) break;
        entries_.push_back({static_cast<int32_t>(record.channel), true, offset});
        offset += sizeof record + record.header.data_length;
    }
    client_.AudioStreamUnlock(audio_index_);
}

void MdSrcProxyLocal::list_cameras(uint64_t cameras) {
    for (int id = 0; id < kShsVideoStreams; ++id) {
        if (cameras >> id & 1) entries_.push_back({id, false, 0});
    }
}

int MdSrcProxyLocal::GetStream(int index, int32_t& stream, STREAMHDR*& header) {
    if (index < 0 || index >= static_cast<int>(entries_.size())) return 0;
    const Entry& entry = entries_[index];
    stream = entry.stream;
    int room = sizeof(STREAMHDR) + kVideoCapacity;
    if (!(entry.audio ? client_.AudioStreamLock(audio_index_, header, &room)
                      : client_.StreamLock(entry.stream, header))) {
        // Somebody keeps the frame: wait for the camera's next one.
        if (!entry.audio) taken_[entry.stream] = client_.StreamTime(entry.stream);
        return 0;
    }
    if (entry.audio) {
        header =
            &reinterpret_cast<AudioRecord*>(reinterpret_cast<char*>(header) + entry.offset)->header;
        room -= entry.offset + int{sizeof AudioRecord::channel};
    } else {
        taken_[entry.stream] = header->time;
    }
    if (frame_fits(*header, room)) return 1;
    ReleaseStream(index);
    return 0;
}

void MdSrcProxyLocal::ReleaseStream(int index) {
    if (index < 0 || index >= static_cast<int>(entries_.size())) return;
    const Entry& entry = entries_[index];
    entry.audio ? client_.AudioStreamUnlock(audio_index_) : client_.StreamUnlock(entry.stream);
}

void MdSrcProxyLocal::EmptyStream() {
    if (client_.kind() != kShsLive) {
        for (int id = 0; id < client_.GetStreamCount(); ++id) {
            STREAMHDR* header;
            if (client_.StreamLock(id, header)) client_.StreamUnlock(id);
        }
    }
    uint64_t cameras;
    int records;
    client_.WaitEvt(cameras, records, audio_index_);
    entries_.clear();
}

}  // namespace zn
