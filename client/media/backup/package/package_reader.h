// Reads a package (package_format.h). Packages come from anywhere, so every count, offset and
// length is checked against the file. Once it is open, any thread may read.
#pragma once

#include <atomic>
#include <optional>
#include <vector>

#include "client/media/backup/package/package_format.h"
#include "common/files/file_io.h"

namespace zn {

class PackageReader {
 public:
    struct Block {
        uint64_t offset;
        tagSfxHdr header;
    };

    // False when the file cannot be opened. A file that is no package counts as an empty one.
    bool open(const char16_t* path);
    const tagSfxInfo& info() const { return end_.info; }
    const std::vector<tagSfxIdx>& index() const { return index_; }
    // The place in the index of the last key frame up to that picture; -1 when there is none.
    int key_frame_of(int64_t number) const;

    // These return nothing beyond the package's first and last block. Where the file is damaged,
    // at() and before() also return nothing, but the others go on at the next key frame that can be
    // read. Every walk ends, even in a damaged file.
    std::optional<Block> at(uint64_t offset);
    std::optional<Block> key_frame_from(uint64_t offset);
    std::optional<Block> first();
    std::optional<Block> after(const Block& block);
    std::optional<Block> before(const Block& block);
    bool read_data(const Block& block, std::vector<uint8_t>& data);
    // Whether anything that was asked for so far could not be read.
    bool is_damaged() const { return damaged_; }

 private:
    bool read_end();
    bool read_index();

    FileIO file_;
    PackageEnd end_;
    std::vector<tagSfxIdx> index_;
    std::atomic<bool> damaged_ = false;
};

}  // namespace zn
