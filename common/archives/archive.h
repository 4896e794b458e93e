// Zip and tar archives: upgrade packages come in them.
//
// Files are only ever unpacked below the target folder: names that lead elsewhere are left out, and
// nothing is written through an existing link.
#pragma once

#include "common/types.h"

namespace zn {

enum ArchiveResult {
    kArchiveDone = 0,
    kArchiveNotOpened = 1,
    kArchiveNoSource = 4,  // nothing to pack
    kArchiveUnreadable = 5,
    kArchiveMissing = 7,  // the zip to unpack doesn't exist, or its path or the folder's is null
    kArchiveFailed = 8,   // not everything was packed or unpacked; files already unpacked stay
};

class Compressor {
 public:
    virtual ~Compressor() = default;
    virtual int GetComprsLevel() const = 0;
    virtual void SetComprsLevel(int level) = 0;
    // Packs all that a folder holds, except links to folders and names that begin with a dot.
    virtual int Compress(const char16_t* archive, const char16_t* folder) = 0;
    // Packs files, named by their paths below `base`.
    virtual int Compress(const char16_t* archive, const char16_t* const* files, int count,
                         const char16_t* base) = 0;
    // Makes the folder when it is missing. An old file is replaced only when the new one is
    // complete.
    virtual int Decompress(const char16_t* archive, const char16_t* folder) = 0;
};

class ZipComprs : public Compressor {
 public:
    int GetComprsLevel() const override { return level_; }
    void SetComprsLevel(int level) override { level_ = level; }
    int Compress(const char16_t* archive, const char16_t* folder) override;
    int Compress(const char16_t* archive, const char16_t* const* files, int count,
                 const char16_t* base) override;
    int Decompress(const char16_t* archive, const char16_t* folder) override;

 private:
    int level_ = -1;  // zlib's own choice
};

// Only unpacks: Compress does nothing, and returns kArchiveDone.
class TarComprs : public Compressor {
 public:
    int GetComprsLevel() const override { return 0; }
    void SetComprsLevel(int) override {}
    int Compress(const char16_t*, const char16_t*) override { return 0; }
    int Compress(const char16_t*, const char16_t* const*, int, const char16_t*) override {
        return 0;
    }
    int Decompress(const char16_t* archive, const char16_t* folder) override;
};

}  // namespace zn
