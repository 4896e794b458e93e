// What the four writers of backups have in common. Each serves one job, one call at a time.
// Results are 1 and 0; a 0 means that the backup is not whole.
#pragma once

#include <span>

#include "client/media/backup/backup_item.h"
#include "media/records/stream_header.h"

namespace zn {

// Describes a decoded picture, whose pixels are square, or a decoded sound block.
struct tagStrmFmt {
    bool is_audio = false;
    utime time = 0;
    int width = 0, height = 0;
    AUDDATFMT audio{};
};

class MdBak {
 public:
    virtual ~MdBak() = default;
    MdBak(const MdBak&) = delete;
    MdBak& operator=(const MdBak&) = delete;

    // The job has cameras and a full path, and outlives the writer.
    virtual int InitBackup(const BakupItem& job, int viewer_choice) = 0;
    // A writer has one of these two functions. InsertBakup takes blocks as they were recorded, with
    // their data after the header. InsertDecoded takes decoded pictures and sound.
    virtual int InsertBakup(int32_t /*camera*/, const STREAMHDR&) { return 0; }
    virtual int InsertDecoded(int32_t /*camera*/, std::span<const uint8_t>, const tagStrmFmt&) {
        return 0;
    }
    // Closes the files, so that they can be opened and played. Returns 1 when what was written is
    // on the drive. Packages and still pictures return 1 also when nothing was written.
    virtual int StopBackup() = 0;
    // The cameras of which it has written pictures that lie in the range. Always 0 for formats
    // with one camera.
    uint64_t copied_cameras() const { return copied_cameras_; }
    // Whether it has refused a block because the copy would get too large.
    virtual bool IsTooLarge() const { return false; }
    // Whether to double the rows of pictures that are at least twice as wide as high. Off in all
    // programs: only tests switch it on.
    virtual void SetConversion(int) {}

    BakWriterKind GetBakupType() const { return kind_; }
    int IsBakupType(uint32_t kind) const { return kind == kind_; }

 protected:
    explicit MdBak(BakWriterKind kind) : kind_(kind) {}

    uint64_t copied_cameras_ = 0;

 private:
    const BakWriterKind kind_;
};

inline bool is_half_height(const tagStrmFmt& picture) { return picture.width / picture.height > 1; }

// The bytes of a planar 4:2:0 picture.
constexpr size_t planar_size(int width, int height) { return size_t{3} * width * height / 2; }

inline bool is_planar_picture(std::span<const uint8_t> data, const tagStrmFmt& format) {
    return format.width > 0 && format.height > 0 && format.width % 4 == 0 &&
           format.height % 2 == 0 && data.size() >= planar_size(format.width, format.height);
}

}  // namespace zn
