#include "media/core/remote/sks_server.h"

#include <algorithm>
#include <new>
#include <utility>
#include "media/records/frame_kinds.h"

namespace zn {

int SkStream::Create(int size) {
    for (int i = 0; i < 3; ++i) {
        if (!FitSize(i, size)) return Destroy(), 0;
    }
    return 1;
}

int SkStream::FitSize(int buffer, int size) {
    if (size <= 0 || (buffers_[buffer] && header(buffer)->capacity == size)) return 1;
    buffers_[buffer].reset(new (std::nothrow) char[sizeof(STREAMHDR) + size]);
    if (!buffers_[buffer]) return 0;
    *header(buffer) = {};
    header(buffer)->capacity = size;
    return 1;
}

void SkStream::Destroy() {
    for (auto& buffer : buffers_) buffer.reset();
}

void SkStream::publish(int16_t frame_kind) {
    if (!free_buffer() || (frame_kind != kStrmKeyFrame && frame_kind != kStrmDependentFrame))
        return;
    header(follow_)->time = 0;
    if (frame_kind == kStrmKeyFrame) header(key_)->time = 0;
    std::swap(frame_kind == kStrmKeyFrame ? key_ : follow_, free_);
}

STREAMHDR* SkStream::newer(int64_t time) {
    if (!free_buffer()) return nullptr;
    if (header(key_)->time > time) return header(key_);
    return header(follow_)->time > time ? header(follow_) : nullptr;
}

SkStream* SksServer::stream(int32_t index) const {
    return index >= 0 && index < LiveGetStreamCount() ? streams_[index].get() : nullptr;
}

int SksServer::LiveSetStreamCount(int count) {
    if (count < 0) return 0;
    streams_.resize(count);
    for (auto& item : streams_) {
        if (!item) item = std::make_unique<SkStream>();
    }
    return 1;
}

int SksServer::LiveCreateStream(int32_t index, int size) {
    return size > 0 && stream(index) && stream(index)->Create(size);
}

int SksServer::LiveStreamLock(int32_t index) {
    if (!stream(index)) return 0;
    stream(index)->lock.Lock();
    return 1;
}

void SksServer::LiveStreamUnlock(int32_t index) {
    if (stream(index)) stream(index)->lock.Unlock();
}

STREAMHDR* SksServer::LiveStreamGetFree(int32_t index) {
    return stream(index) ? stream(index)->free_buffer() : nullptr;
}

void SksServer::LiveStreamReleaseFree(int32_t index, int16_t frame_kind) {
    if (stream(index)) stream(index)->publish(frame_kind);
}

STREAMHDR* SksServer::LiveStreamAccessNewer(int32_t index, int64_t time) {
    return stream(index) ? stream(index)->newer(time) : nullptr;
}

int SksServer::PassportReg(const ZNGUID* passport) {
    const CsGuard guard(passport_lock_);
    passports_.push_back(*passport);
    return 1;
}

void SksServer::PassportUnreg(const ZNGUID* passport) {
    const CsGuard guard(passport_lock_);
    const auto found = std::ranges::find(passports_, *passport);
    if (found != passports_.end()) passports_.erase(found);
}

int SksServer::PassportCheck(const ZNGUID* passport) {
    const CsGuard guard(passport_lock_);
    return std::ranges::find(passports_, *passport) != passports_.end();
}

void SksServer::makeup_mi(MEDINFO* info, skstype kind) const {
    info->size = sizeof *info;
    info->kind = kMediaSource | kMediaRemote | kind;
    info->stream_count = LiveGetStreamCount();
    info->camera_bits = makeup_cambit();
}

uint64_t SksServer::makeup_cambit() const {
    const int count = LiveGetStreamCount();
    return count >= 64 ? ~uint64_t{0} : (uint64_t{1} << count) - 1;
}

void SksServer::Destroy() {
    Close();
    const CsGuard guard(passport_lock_);
    passports_.clear();
}

}  // namespace zn
