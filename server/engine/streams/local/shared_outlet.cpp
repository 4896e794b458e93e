#include "server/engine/streams/local/shared_outlet.h"

#include <algorithm>
#include <cstring>

#include "common/time/clocks.h"

namespace zn {

namespace {

constexpr int64_t kWaitMs = 100;
constexpr int64_t kPatienceMs = 3000;
constexpr int kMarkerCamera = 15;  // gets the marker when no camera is started

}  // namespace

SharedOutlet::SharedOutlet(DvrSvrCtx& ctx, shstype kind, const std::atomic<bool>& stop)
    : session_(ctx.shs().session(kind)),
      cameras_(cameras_of((uint64_t{1} << ctx.GetCamCount()) - 1)),
      stop_(stop) {}

void SharedOutlet::Run(const std::function<void(shsreq)>& serve,
                       const std::function<bool()>& send_next) {
    while (!stop_) {
        const shsreq request = TakeRequest();
        serve(request);
        if (!send_next() && request == kReqNone) Wait();
    }
}

void SharedOutlet::Wait() {
    Announce();
    session_.wait_for_console(kWaitMs);
}

shsreq SharedOutlet::TakeRequest() {
    shsreq request;
    session_.take_request(request);
    return request;
}

uint32_t SharedOutlet::started() const {
    uint64_t cameras = 0;
    session_.get(&ShsWishes::started, cameras);
    return cameras_of(cameras) & cameras_;
}

void SharedOutlet::SetStarted(uint32_t cameras) { session_.set(&ShsWishes::started, cameras); }

uint32_t SharedOutlet::heard() const {
    uint64_t cameras = 0;
    session_.get(&ShsWishes::audio, cameras);
    return cameras_of(cameras);
}

// When the console has missed a block, session_.check also announces it again.
bool SharedOutlet::IsEmpty(int camera) {
    if (session_.check(camera)) return true;
    STREAMHDR* header;
    if (!session_.lock(camera, header)) return false;
    const bool empty = header->data_length == 0;
    session_.unlock(camera);
    return empty;
}

// True when there is nothing left to announce. In a search, the next block can be announced only
// when the console has taken the last announcement.
bool SharedOutlet::Announce() {
    if (unannounced_ >= 0 && (session_.announce(unannounced_) || IsEmpty(unannounced_))) {
        unannounced_ = -1;
    }
    return unannounced_ < 0;
}

bool SharedOutlet::CanTake(int camera) { return Announce() && IsEmpty(camera); }

void SharedOutlet::Put(int camera, const Block& block) {
    const size_t size = block_size(block.header());
    STREAMHDR* header;
    if (size > sizeof *header + kVideoCapacity) return;
    // Tries again while a console holds the lock, for example to look whether the buffer is empty.
    if (!WaitFor([&] { return session_.lock(camera, header); })) return;
    const int32_t capacity = header->capacity;
    std::memcpy(header, &block.header(), size);
    header->capacity = capacity;
    session_.unlock(camera);
    unannounced_ = camera;
    Announce();
}

void SharedOutlet::PutSound(int camera, const Block& sound) {
    const size_t size = block_size(sound.header());
    const int record_size = static_cast<int>(offsetof(AudioRecord, header) + size);
    STREAMHDR* place;
    if (!session_.lock_audio(place, record_size)) return;
    AudioRecord* const record = reinterpret_cast<AudioRecord*>(place);
    record->channel = camera;
    std::memcpy(&record->header, &sound.header(), size);
    // Announced before the buffer is unlocked: otherwise the console could take it without this
    // record.
    session_.announce_audio(record_size);
    session_.unlock_audio();
}

bool SharedOutlet::TryMarker(uint32_t cameras, const Block& marker, int camera) {
    cameras &= cameras_;
    for (int other = 0; other < kMostCameras; ++other) {
        if (cameras & camera_bit(other) && !CanTake(other)) return false;
    }
    if (camera < 0) camera = highest_camera(cameras);
    if (camera < 0) {
        // Consoles read started cameras only.
        camera = std::min(kMarkerCamera, highest_camera(cameras_));
        SetStarted(camera_bit(camera));
    }
    Put(camera, marker);
    Flush();
    return true;
}

void SharedOutlet::Empty(uint32_t cameras) {
    for (int camera = 0; camera < kMostCameras; ++camera) {
        STREAMHDR* header;
        if (!(cameras & camera_bit(camera)) || !session_.lock(camera, header)) continue;
        header->data_length = header->features_length = 0;
        header->time = 0;
        session_.unlock(camera);
    }
}

template <class Condition>
bool SharedOutlet::WaitFor(Condition done) {
    const int64_t end = hqtime_now_ms() + kPatienceMs;
    while (!done()) {
        if (stop_ || hqtime_now_ms() > end) return false;
        session_.wait_for_console(kWaitMs);
    }
    return true;
}

// Gives up when the console has asked for a stop: it takes nothing more, and its next request is
// waiting already.
template <class Condition>
bool SharedOutlet::WaitUnlessStopped(Condition done) {
    bool is_done = false;
    WaitFor([&] { return session_.is_stop_waiting() || (is_done = done()); });
    return is_done;
}

SendBlock SharedOutlet::sender() {
    return [this](int camera, const Block& block) {
        if (stop_ || !(cameras_ & camera_bit(camera))) return false;
        if (!WaitUnlessStopped([&] { return CanTake(camera); })) return false;
        Put(camera, block);
        return true;
    };
}

void SharedOutlet::SendMarker(uint32_t cameras, const Block& marker) {
    if (WaitUnlessStopped([&] { return TryMarker(cameras, marker); })) return;
    if (session_.is_stop_waiting()) return;
    Empty(cameras);
    TryMarker(cameras, marker);
}

void SharedOutlet::Flush() {
    WaitUnlessStopped([&] { return Announce(); });
}

}  // namespace zn
