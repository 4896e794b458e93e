// Files of the suite, by paths with a drive letter.
#pragma once

#include <memory>

#include "common/types.h"
#include "platform/files/file.h"

namespace zn {

using enum platform::FileFlags;

// One owner at a time. ReadAt and WriteAt carry their position and may run beside each other.
class FileIO {
 public:
    // Closes an open file first. 1 when open, else 0.
    int Open(const char16_t* path, uint32_t flags);
    int IsOpen() const { return file_ != nullptr; }
    void Close() { file_.reset(); }

    // Bytes read or written, 0 on failure.
    uint32_t Read(void* buffer, uint32_t size);
    uint32_t Write(const void* buffer, uint32_t size);
    uint32_t ReadAt(int64_t position, void* buffer, uint32_t size);
    uint32_t WriteAt(int64_t position, const void* buffer, uint32_t size);

    // From the start (0), the current position (1) or the end (2); the new position.
    uint32_t Seek32(int32_t distance, int method);  // 0xFFFFFFFF on failure
    int64_t Seek64(int64_t distance, int method);   // 0 on failure
    uint32_t Tell32();
    int64_t Tell64();

    int SetEOF();
    int64_t GetFileSize64();
    uint32_t GetFileSize32();
    // Space that is added is reserved. Both move to the new end.
    int SetFileSize64(int64_t size);
    int SetFileSize32(uint32_t size);
    // Forces what was written to the disk.
    int Flush();
    // Begins with it and does not wait. Whoever flushes many files begins with all of them first.
    void BeginFlush();
    // Lets go of a file on a drive that failed, also while another thread uses it.
    void Abandon();

 private:
    // False for a place before the start.
    bool seek(int64_t distance, int method);

    std::unique_ptr<platform::File> file_;
    int64_t position_ = 0;
};

}  // namespace zn
