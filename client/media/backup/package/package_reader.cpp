#include "client/media/backup/package/package_reader.h"

#include <algorithm>

namespace zn {
namespace {

// More than the largest package has room for.
constexpr uint32_t kMostKeyFrames = kLargestPackage / (sizeof(tagSfxHdr) + sizeof(tagSfxIdx));

}  // namespace

bool PackageReader::open(const char16_t* path) {
    if (!file_.Open(path, kFileRead | kFileShareRead | kFileShareDelete)) return false;
    if (!read_end() || !read_index()) {
        end_ = {};
        index_.clear();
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
    if (offset < end_.tail.first_frame || offset >= end ||
        file_.ReadAt(offset, &header, sizeof header) != sizeof header ||
        header.size != sizeof header || header.data_length > kLargestPackageBlock ||
        sizeof header + header.data_length > end - offset) {
        return {};
    }
    return block;
}

std::optional<PackageReader::Block> PackageReader::after(const Block& block) {
    return at(block.offset + sizeof block.header + block.header.data_length);
}

std::optional<PackageReader::Block> PackageReader::before(const Block& block) {
    const uint32_t length = block.header.previous_length;
    if (length < sizeof block.header || length > block.offset) return {};
    return at(block.offset - length);
}

bool PackageReader::read_data(const Block& block, std::vector<uint8_t>& data) {
    data.resize(block.header.data_length);
    return data.empty() || file_.ReadAt(block.offset + sizeof block.header, data.data(),
                                        data.size()) == data.size();
}

}  // namespace zn
