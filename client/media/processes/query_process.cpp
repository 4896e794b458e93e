#include "client/media/processes/query_process.h"

#include <bit>

#include "media/image/motion/object_watch.h"

namespace zn {

MdProcQry::MdProcQry() : MdProc(kProcQuery) {}

MdProcQry::~MdProcQry() {
    SetCbFunc(nullptr);
    Destroy();
}

void MdProcQry::SetCam(uint64_t cameras) {
    const std::lock_guard guard(mutex_);
    cameras_ = cameras;
    for (int32_t camera = 0; camera < FrameBuf::kCameras; ++camera) {
        if (!(cameras >> camera & 1) || searchers_.contains(camera)) continue;
        if (const HOBJSCH searcher = CreateObjSch())
            searchers_[camera].reset(searcher, DestroyObjSch);
    }
}

int MdProcQry::GetCamCount() const { return std::popcount(cameras_.load()); }

int MdProcQry::SetQryParam(int kind, int32_t camera, const void* data) {
    const std::lock_guard guard(mutex_);
    if (!cameras_ || !searchers_.contains(camera)) return 0;
    if (!data && (kind == kQryZone || kind == kQrySensitivity || kind == kQryBlocks)) return 0;
    const HOBJSCH searcher = searchers_[camera].get();
    const auto* pair = static_cast<const ZoneValue*>(data);
    const auto* blocks = static_cast<const ZoneBlocks*>(data);
    if (kind == kQryZone) SetObjSchZone(searcher, pair->zone, pair->value);
    if (kind == kQryReset) ResetObjSch(searcher);
    if (kind == kQrySensitivity) SetObjSchSens(searcher, pair->zone, pair->value);
    if (kind == kQryBlocks)
        SetObjSchBlk(searcher, blocks->zone, blocks->rows, blocks->width, blocks->height);
    return 1;
}

void MdProcQry::SetPlayInfo(uint64_t cameras, int64_t from, int64_t to, int forward) {
    begin_request(cameras, from, forward);
    MdProc::SetPlayInfo(cameras, from, to, forward);
}

void MdProcQry::SetStepInfo(uint64_t cameras, int64_t from, int64_t to, int forward) {
    begin_request(cameras, from, forward);
    MdProc::SetStepInfo(cameras, from, to, forward);
}

void MdProcQry::SetGotoInfo(uint64_t cameras, int64_t time, int64_t to) {
    begin_request(cameras, time, 1);
    MdProc::SetGotoInfo(cameras, time, to);
}

void MdProcQry::begin_request(uint64_t cameras, utime from, int forward) {
    const std::lock_guard one(request_mutex_);
    if (IsStart()) Stop(kEveryCamera);  // only that makes the source drop what is on its way
    const std::lock_guard guard(mutex_);
    ++request_;
    frames_.Reset();
    frames_.SetDir(forward, 1);
    frames_.SetPos(from, 1);
    cameras_ = cameras;
    handled_ = 0;
    requested_ = true;
}

bool MdProcQry::is_current(uint64_t request) {
    return request == request_ && !IsState(kProcStopped, 0);
}

void MdProcQry::onStopStream(uint64_t cameras) {
    const std::lock_guard guard(mutex_);
    frames_.StopCams(cameras);
    if (IsState(kProcStopped, 0)) requested_ = false;
}

int MdProcQry::onStart() {
    last_camera_ = -1;
    last_time_ = 0;
    return 1;
}

// Keeps the frames in the source when a new request has come meanwhile, because they belong to it.
int MdProcQry::onStop() {
    const std::lock_guard guard(mutex_);
    return requested_ || MdProc::onStop();
}

int MdProcQry::onSrcChanged(int count) {
    const uint64_t request = request_;
    std::optional<MdEnd> end;
    bool behind = false;
    for (int i = 0; i < count && !behind; ++i) {
        // Once the request is over, this batch's indices may already name blocks of the next
        // request.
        std::unique_lock lock(mutex_);
        if (!is_current(request)) break;
        const BorrowedBlock block(*GetSrc(), i);
        lock.unlock();
        if (!block) continue;
        behind = !take(block, request);
        rate_.count();
        const STREAMHDR& header = block.header();
        if (behind || header.state == kStrmLast || header.state == kStrmNoFrame) {
            end = MdEnd{GetProcId(), block.camera(), is_marker(header)};
        }
    }
    if (!end) return 1;
    {
        const std::lock_guard one(request_mutex_);
        if (!is_current(request)) return 1;
        StopMedia(this, kEveryCamera);
    }
    notify(*this, kMdEnded, *end, behind ? kMdEndTooManyFrames : kMdEndOfStream);
    return 1;
}

// False when too many frames wait.
bool MdProcQry::take(const BorrowedBlock& block, uint64_t request) {
    const STREAMHDR& header = block.header();
    std::unique_lock lock(mutex_);
    if (is_current(request) && header.kind == kStrmVideo && block.is_coded() &&
        header.data_length > 0 && !is_marker(header)) {
        frames_.AddFrameBuffering(block.camera(), &header);
    }
    frames_.Decoding();
    hand_out(lock, request);
    return frames_.CamFrames(block.camera()) <= frame_limit_;
}

void MdProcQry::hand_out(std::unique_lock<std::mutex>& lock, uint64_t request) {
    while (is_current(request) && frames_.Front() && frames_.Front()->picture &&
           !(handled_ > 0 && IsState(kProcStepBackward, 0))) {
        const BufFrame picture = *frames_.Front()->picture;
        frames_.Release(0);
        ++handled_;
        const bool hit = is_hit(picture);
        lock.unlock();
        if (hit) notify_picture(*this, picture.data->data(), picture.format, picture.time);
        if (tell_times_) {
            last_camera_ = picture.camera;
            last_time_ = picture.time;
            notify_time(*this, kMdQueried, picture.time);
        }
        lock.lock();
    }
}

bool MdProcQry::is_hit(const BufFrame& picture) {
    if (type_ != kQryObjects) return type_ == kQryEveryPicture;
    const auto searcher = searchers_.find(picture.camera);
    return searcher != searchers_.end() &&
           ObjSch(searcher->second.get(), picture.data->data(), picture.format, picture.time) == 1;
}

}  // namespace zn
