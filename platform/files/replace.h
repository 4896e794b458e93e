// Files that are whole or not there, whatever happens while they are written. Native paths.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// After a crash, the file has either its old content or the new. True when the new one is on the
// disk. Programs that have the old file open go on reading that. Fails while a program writes it.
bool replace_file(const std::string& path, std::string_view content);
// The same without waiting for the disk, for a file that nobody needs after a crash of the PC.
bool replace_unflushed(const std::string& path, std::string_view content);
// The same as replace_file() for a file that must not exist yet.
bool create_file(const std::string& path, std::string_view content);

// A file that is written under a temporary name in the same folder, and then renamed to its own.
class FileBeside {
 public:
    explicit FileBeside(const std::string& path);
    ~FileBeside();  // removes what was not put in its place
    FileBeside(const FileBeside&) = delete;
    FileBeside& operator=(const FileBeside&) = delete;

    int fd() const { return fd_; }  // -1 when there is none
    // True when all that was written is on the disk, under the file's name.
    bool put(bool replace);
    bool put_unflushed(bool replace);  // without waiting for the disk

 private:
    std::string path_, beside_;
    int fd_ = -1;
};

// Whether a name is such a temporary name. Searches leave these files out.
bool is_beside(std::string_view name);

// Fails with EEXIST when something has the new name.
bool rename_to_new(const std::string& from, const std::string& to);
// Makes the names in the folder of `path` durable.
bool flush_folder_of(const std::string& path);
// Writes all that waits for the disk of `path`. For disks that people pull out: without this, a new
// file may reach the disk half a minute before the folders above it do.
bool flush_disk_of(const std::string& path);
bool write_all(int fd, std::string_view content);

}  // namespace platform
