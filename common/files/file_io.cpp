#include "common/files/file_io.h"

#include <algorithm>

namespace zn {

int FileIO::Open(const char16_t* path, uint32_t flags) {
    Close();
    position_ = 0;
    if (path) file_ = platform::File::open(path, flags);
    return IsOpen();
}

uint32_t FileIO::Read(void* buffer, uint32_t size) {
    const uint32_t done = ReadAt(position_, buffer, size);
    position_ += done;
    return done;
}

uint32_t FileIO::Write(const void* buffer, uint32_t size) {
    const uint32_t done = WriteAt(position_, buffer, size);
    position_ += done;
    return done;
}

uint32_t FileIO::ReadAt(int64_t position, void* buffer, uint32_t size) {
    return file_ && buffer ? file_->read_at(position, buffer, size) : 0;
}

uint32_t FileIO::WriteAt(int64_t position, const void* buffer, uint32_t size) {
    return file_ && buffer ? file_->write_at(position, buffer, size) : 0;
}

bool FileIO::seek(int64_t distance, int method) {
    if (!file_ || method < 0 || method > 2) return false;
    const int64_t from = method == 0 ? 0 : method == 1 ? position_ : file_->size();
    int64_t target;
    if (from < 0 || __builtin_add_overflow(from, distance, &target) || target < 0) return false;
    position_ = target;
    return true;
}

uint32_t FileIO::Seek32(int32_t distance, int method) {
    return seek(distance, method) ? position_ : 0xFFFFFFFF;
}

int64_t FileIO::Seek64(int64_t distance, int method) {
    return seek(distance, method) ? position_ : 0;
}

uint32_t FileIO::Tell32() { return Seek32(0, 1); }

int64_t FileIO::Tell64() { return Seek64(0, 1); }

int FileIO::SetEOF() { return file_ && file_->resize(position_); }

int64_t FileIO::GetFileSize64() { return file_ ? std::max<int64_t>(file_->size(), 0) : 0; }

uint32_t FileIO::GetFileSize32() { return GetFileSize64(); }

int FileIO::SetFileSize64(int64_t size) { return seek(size, 0) && SetEOF(); }

int FileIO::SetFileSize32(uint32_t size) { return SetFileSize64(size); }

int FileIO::Flush() { return file_ && file_->flush(); }
void FileIO::BeginFlush() {
    if (file_) file_->begin_flush();
}
void FileIO::Abandon() {
    if (file_) file_->abandon();
}

}  // namespace zn
