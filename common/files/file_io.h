// Files of the suite, by paths with a drive letter.
#pragma once

#include <memory>

#include "common/types.h"
#include "platform/files/file.h"

namespace zn {

using enum platform::FileFlags;

// Not thread-safe, except ReadAt, WriteAt and Abandon: these don't use the current position, and
// may run on several threads at once.
class FileIO {
 public:
    // Closes an open file first. Returns 1 when the file is open, otherwise 0.
    int Open(const char16_t* path, uint32_t flags);
    int IsOpen() const { return file_ != nullptr; }
    void Close() { file_.reset(); }

    // Return the number of bytes read or written: fewer than `size` at the end of the file, on a
    // full drive and on errors.
    uint32_t Read(void* buffer, uint32_t size);
    uint32_t Write(const void* buffer, uint32_t size);
    uint32_t ReadAt(int64_t position, void* buffer, uint32_t size);
    uint32_t WriteAt(int64_t position, const void* buffer, uint32_t size);

    // Move by `distance` from the start (0), the current position (1) or the end (2), and return
    // the new position.
    uint32_t Seek32(int32_t distance, int method);  // 0xFFFFFFFF on failure
    int64_t Seek64(int64_t distance, int method);   // 0 on failure
    uint32_t Tell32();
    int64_t Tell64();

    int SetEOF();
    int64_t GetFileSize64();
    uint32_t GetFileSize32();
    // Reserve the disk space that is added, if the file system can, and move to the new end.
    int SetFileSize64(int64_t size);
    int SetFileSize32(uint32_t size);
    // Waits until all that was written is on the disk.
    int Flush();
    // Starts to write to the disk what Flush() then waits for. Before flushing many files, call it
    // for all of them: that is faster.
    void BeginFlush();
    // Closes a file on a drive that failed, so that the drive can be unmounted. Other threads may
    // be using the file: from now on they can't read or write it.
    void Abandon();

 private:
    // Returns false for a position before the start.
    bool seek(int64_t distance, int method);

    std::unique_ptr<platform::File> file_;
    int64_t position_ = 0;
};

}  // namespace zn
