// An open file, with share flags that all programs of the suite on this PC respect.
#pragma once

#include <sys/stat.h>

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace platform {

enum FileFlags : uint32_t {
    kFileRead = 0x1,
    kFileWrite = 0x2,
    kFileCreateNew = 0x4,     // fails when the file exists
    kFileCreateAlways = 0x8,  // empties an existing file; wins over kFileCreateNew
    kFileAppend = 0x10,       // every write goes to the end in one piece, even while others append
    kFileExactName = 0x20,    // see exact_path(); otherwise a name is found whatever its case
    kFileShareRead = 0x1000,
    kFileShareWrite = 0x2000,
    kFileShareDelete = 0x10000,
};

class File {
 public:
    // Null when it does not open. Only regular files do.
    static std::unique_ptr<File> open(std::u16string_view path, uint32_t flags);
    static std::unique_ptr<File> open_native(std::string path, uint32_t flags);
    ~File();
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    // Return how many bytes were read or written: fewer than `size` at the end of the file, on a
    // full drive and on errors.
    size_t read_at(int64_t position, void* buffer, size_t size);
    size_t write_at(int64_t position, const void* data, size_t size);
    int64_t size() const;  // -1 on failure
    // Reserves the space that it adds, so that writing there does not fail on a full disk. Some
    // file systems can't reserve space; then only the length changes.
    bool resize(int64_t size);
    bool flush();
    // Starts to write the file to the disk, and doesn't wait. To flush many files, call this for
    // all of them first.
    void begin_flush();
    // Closes the file of a drive that failed, so that the drive can be unmounted. Others may be
    // using this object at the moment: from now on it cannot read or write.
    void abandon();

 private:
    File(int fd, uint32_t flags, char16_t drive) : fd_(fd), flags_(flags), drive_(drive) {}
    bool is_usable(uint32_t access) const;

    int fd_;
    uint32_t flags_;
    char16_t drive_;
    // The file's length when this object last saw it. A write that ends within that length needs no
    // new space, because nobody shortens a file that others write, except to delete it.
    std::atomic<int64_t> seen_length_ = 0;
    std::mutex growth_;  // guards the length while it changes
};

// The right to delete, rename or replace a file. Nobody gets it while a program has the file open
// in a way that forbids this. While somebody has the right, nobody can open the file in such a way.
// Native paths.
class FileClaim {
 public:
    enum Purpose {
        kDelete,       // or rename; not while somebody has it open without kFileShareDelete
        kReplace,      // not while somebody writes it, who would lose his work
        kRemoveDrive,  // not while anybody has it open; doesn't keep others from opening it
    };
    FileClaim(const std::string& path, Purpose purpose);
    ~FileClaim();
    FileClaim(const FileClaim&) = delete;
    FileClaim& operator=(const FileClaim&) = delete;

    // Also true for what cannot be opened, such as a link. For a file that does not exist, false
    // with kDelete and true otherwise. Sets errno when false.
    bool granted() const { return granted_; }

 private:
    int fd_;
    bool granted_;
};

}  // namespace platform
