#include "client/media/sources/queued_source.h"

#include "media/base/stream_header.h"

namespace zn {

STREAMHDR end_marker(strmdir direction) {
    STREAMHDR header{};
    SetVidStrmHdr(&header, ZNGUID{}, VIDDATFMT{}, 0, kStrmLast, direction, 0, sizeof kEndMarkerData,
                  sizeof kEndMarkerData, 0);
    return header;
}

int QueuedSource::WaitStream(int& count) {
    std::unique_lock lock(mutex_);
    handed_out_.clear();
    changed_.wait_for(lock, room_.patience,
                      [&] { return !filling_.blocks.empty() || (run_ != 0 && !started_); });
    std::swap(filling_, handed_out_);
    changed_.notify_all();
    count = static_cast<int>(handed_out_.blocks.size());
    return count > 0;
}

int QueuedSource::GetStream(int index, int32_t& stream, STREAMHDR*& header) {
    const std::lock_guard guard(mutex_);
    if (index < 0 || index >= std::ssize(handed_out_.blocks)) return 0;
    stream = handed_out_.blocks[index].stream;
    header = reinterpret_cast<STREAMHDR*>(&handed_out_.bytes[handed_out_.blocks[index].offset]);
    return 1;
}

// Keeps the bytes that were handed out, because the media process may still be reading a block.
void QueuedSource::EmptyStream() {
    const std::lock_guard guard(mutex_);
    filling_.clear();
    handed_out_.blocks.clear();
    changed_.notify_all();
}

QueuedSource::Run QueuedSource::begin_run() {
    const std::lock_guard guard(mutex_);
    changed_.notify_all();
    return ++run_;
}

bool QueuedSource::push(Run run, int32_t stream, const STREAMHDR& header, const uint8_t* data) {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return run != run_ || !is_full(); });
    if (run == run_) append(stream, header, data);
    return run == run_;
}

void QueuedSource::push_now(int32_t stream, const STREAMHDR& header, const uint8_t* data) {
    const std::lock_guard guard(mutex_);
    append(stream, header, data);
}

bool QueuedSource::has_room() {
    const std::lock_guard guard(mutex_);
    return !is_full();
}

size_t QueuedSource::queued_bytes() {
    const std::lock_guard guard(mutex_);
    return filling_.bytes.size();
}

bool QueuedSource::is_full() const {
    return filling_.bytes.size() > room_.bytes || filling_.blocks.size() >= room_.blocks;
}

void QueuedSource::append(int32_t stream, const STREAMHDR& header, const uint8_t* data) {
    std::vector<uint8_t>& bytes = filling_.bytes;
    const auto* head = reinterpret_cast<const uint8_t*>(&header);
    filling_.blocks.push_back({stream, bytes.size()});
    bytes.insert(bytes.end(), head, head + sizeof header);
    bytes.insert(bytes.end(), data, data + header.data_length + header.features_length);
    changed_.notify_all();
}

}  // namespace zn
