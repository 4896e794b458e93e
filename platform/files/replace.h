// Files that are whole or not there, whatever happens while they are written. Native paths.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// The old content or the new, never less, and durable when it returns true. Programs that read the
// old file keep it. False while one writes it.
bool replace_file(const std::string& path, std::string_view content);
// The same for a file that counts only while the PC runs. It doesn't wait for the disk.
bool replace_unflushed(const std::string& path, std::string_view content);
// The same as replace_file() for a file that must not exist yet.
bool create_file(const std::string& path, std::string_view content);

// A file that is written beside its place and then put there.
class FileBeside {
 public:
    explicit FileBeside(const std::string& path);
    ~FileBeside();  // removes what was not put in its place
    FileBeside(const FileBeside&) = delete;
    FileBeside& operator=(const FileBeside&) = delete;

    int fd() const { return fd_; }  // -1 when there is none
    // True when all that was written is on the disk, under the file's name.
    bool put(bool replace);
    bool put_unflushed(bool replace);  // not on the disk yet

 private:
    std::string path_, beside_;
    int fd_ = -1;
};

// Whether a name is that of a file that is being written beside its place. Searches leave it out.
bool is_beside(std::string_view name);

// Fails with EEXIST when something has the new name.
bool rename_to_new(const std::string& from, const std::string& to);
// Makes the names in the folder of `path` durable.
bool flush_folder_of(const std::string& path);
// Makes all durable that lies on the disk of `path`. Those that people pull out may have a file,
// and for half a minute not yet the folders above it.
bool flush_disk_of(const std::string& path);
bool write_all(int fd, std::string_view content);

}  // namespace platform
