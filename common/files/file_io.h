// Files of the suite, by paths with a drive letter.
#pragma once

#include <memory>

#include "common/types.h"

namespace platform {
class File;
}

namespace zn {

enum FileFlags : uint32_t {
    kFileRead = 0x1,
    kFileWrite = 0x2,
    kFileCreateNew = 0x4,     // fails when the file exists
    kFileCreateAlways = 0x8,  // empties an existing file; wins over kFileCreateNew
    kFileShareRead = 0x1000,
    kFileShareWrite = 0x2000,
    kFileShareDelete = 0x10000,
};

// One owner at a time. ReadAt and WriteAt carry their position and may run beside each other.
class FileIO {
 public:
    FileIO();
    ~FileIO();
    FileIO(const FileIO&) = delete;
    FileIO& operator=(const FileIO&) = delete;

    // Closes an open file first. 1 when open, else 0.
    int Open(const char16_t* path, uint32_t flags);
    int IsOpen() const;
    void Close();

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
    int SetFileSize64(int64_t size);
    int SetFileSize32(uint32_t size);
    // Forces what was written to the disk.
    int Flush();

 private:
    std::unique_ptr<platform::File> file_;
};

}  // namespace zn
