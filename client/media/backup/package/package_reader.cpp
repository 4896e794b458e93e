#include "client/media/backup/package/package_reader.h"

#include <algorithm>

#include "media/records/stream_header.h"

namespace zn {
namespace {

// The largest package has no room for more key frames than this.
constexpr uint32_t kMostKeyFrames = kLargestPackage / (sizeof(tagSfxHdr) + sizeof(tagSfxIdx));

}  // namespace

bool PackageReader::open(const char16_t* path) {
    if (!file_.Open(path, kFileRead | kFileShareRead | kFileShareDelete)) return false;
    if (!read_end() || !read_index()) {
        end_ = {};
        index_.clear();
        damaged_ = true;
    }
    return true;
}

bool PackageReader::read_end() {
    const int64_t summary = file_.GetFileSize64() - int64_t{sizeof end_};
    if (summary < 0 || file_.ReadAt(summary, &end_, sizeof end_) != sizeof end_) return false;
    const tagSfxInfo& info = end_.info;
    const tagSfxTail& tail = end_.tail;
    const int64_t index = summary - int64_t{info.index_count} * int64_t{sizeof(tagSfxIdx)};
    return info.size == sizeof info && tail.size == sizeof tail && index >= tail.first_frame &&
           tail.index == static_cast<uint64_t>(index) && info.frames_end == tail.index &&
           info.index_count <= std::min(kMostKeyFrames, uint32_t{info.all_frames}) &&
           info.counted_frames <= info.all_frames &&
           info.all_frames <= (tail.index - tail.first_frame) / sizeof(tagSfxHdr);
}

bool PackageReader::read_index() {
    index_.resize(end_.info.index_count);
    const uint32_t size = index_.size() * sizeof(tagSfxIdx);
    if (size && file_.ReadAt(end_.tail.index, index_.data(), size) != size) return false;
    int64_t last = -1;
    std::erase_if(index_, [&](const tagSfxIdx& item) {
        const bool usable = item.time > 0 && item.offset != 0 && item.number > last;
        if (usable) last = item.number;
        return !usable;
    });
    return true;
}

int PackageReader::key_frame_of(int64_t number) const {
    const auto behind = std::ranges::partition_point(
        index_, [&](const tagSfxIdx& item) { return item.number <= number; });
    return static_cast<int>(behind - index_.begin()) - 1;
}

std::optional<PackageReader::Block> PackageReader::at(uint64_t offset) {
    Block block{offset, {}};
    tagSfxHdr& header = block.header;
    const uint64_t end = end_.info.frames_end;
    if (offset < end_.tail.first_frame || offset >= end) return {};
    // A picture with a later time than `last_frame`, the package's last picture, would end the
    // play, so it counts as damage.
    if (file_.ReadAt(offset, &header, sizeof header) != sizeof header ||
        header.size != sizeof header || header.data_length > kLargestPackageBlock ||
        sizeof header + header.data_length > end - offset ||
        (header.kind == kStrmVideo && header.time > end_.info.last_frame)) {
        damaged_ = true;
        return {};
    }
    return block;
}

std::optional<PackageReader::Block> PackageReader::key_frame_from(uint64_t offset) {
    for (const tagSfxIdx& item : index_) {
        if (item.offset < offset) continue;
        if (const std::optional<Block> block = at(item.offset)) return block;
        offset = item.offset + 1;  // no place is tried twice
    }
    return {};
}

std::optional<PackageReader::Block> PackageReader::first() {
    const std::optional<Block> block = at(end_.tail.first_frame);
    return block ? block : key_frame_from(end_.tail.first_frame);
}

std::optional<PackageReader::Block> PackageReader::after(const Block& block) {
    const std::optional<Block> next =
        at(block.offset + sizeof block.header + block.header.data_length);
    return next ? next : key_frame_from(block.offset + 1);
}

std::optional<PackageReader::Block> PackageReader::before(const Block& block) {
    const uint32_t length = block.header.previous_length;
    if (length < sizeof block.header || length > block.offset) return {};
    return at(block.offset - length);
}

bool PackageReader::read_data(const Block& block, std::vector<uint8_t>& data) {
    data.resize(block.header.data_length);
    const bool read = data.empty() || file_.ReadAt(block.offset + sizeof block.header, data.data(),
                                                   data.size()) == data.size();
    if (!read) damaged_ = true;
    return read;
}

}  // namespace zn
