#include "media/image/watermark.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <vector>

#include "common/ciphers/hash.h"
#include "common/files/file_io.h"

namespace zn {
namespace {

constexpr int kMarkSize = 16;
constexpr uint32_t kRead = kFileRead | kFileShareRead | kFileShareWrite;

int starts_with(const char16_t* path, std::string_view signature) {
    FileIO file;
    char start[4];
    const auto size = static_cast<uint32_t>(signature.size());
    return file.Open(path, kRead) && file.Read(start, size) == size &&
           signature == std::string_view(start, size);
}

// The digest of the first `size` bytes.
int digest_file(FileIO& file, int64_t size, uint8_t* mark) {
    ZnHashMD5 hash;
    hash.Init();
    std::vector<uint8_t> block(64 * 1024);
    for (int64_t done = 0; done < size;) {
        const auto wanted = static_cast<uint32_t>(std::min<int64_t>(size - done, block.size()));
        const uint32_t got = file.Read(block.data(), wanted);
        if (!got) return 0;
        hash.Update(block.data(), static_cast<int>(got));
        done += got;
    }
    hash.GetHashCode(mark);
    return 1;
}

}  // namespace

int GetWmarkLen() { return kMarkSize; }

int WmarkImg(const char16_t* path) {
    uint8_t mark[kMarkSize];
    FileIO file;
    if (!GetImgWmark(path, mark, 0) || !file.Open(path, kFileWrite)) return 0;
    const int64_t size = file.GetFileSize64();
    if (file.WriteAt(size, mark, kMarkSize) == kMarkSize) return 1;
    file.SetFileSize64(size);  // half a mark would spoil the file
    return 0;
}

int WmarkAvi(const char16_t* path) { return IsAviFile(path) && WmarkImg(path); }

int WmarkImg(const uint8_t* data, int length, uint8_t* mark) {
    return GetImgWmark(data, length, mark, 0);
}

int GetImgWmark(const uint8_t* data, int length, uint8_t* mark, int exclude_mark) {
    if (exclude_mark) length -= kMarkSize;
    if (length < 0) return 0;
    ZnHashMD5 hash;
    hash.Init();
    hash.Update(data, length);
    hash.GetHashCode(mark);
    return 1;
}

int GetImgWmark(const char16_t* path, uint8_t* mark, int exclude_mark) {
    FileIO file;
    if (!file.Open(path, kRead)) return 0;
    const int64_t size = file.GetFileSize64() - (exclude_mark ? kMarkSize : 0);
    return size >= 0 && digest_file(file, size, mark);
}

int GetWmarkedImg(const uint8_t* data, int length, uint8_t* mark) {
    if (length < kMarkSize) return 0;
    std::memcpy(mark, data + length - kMarkSize, kMarkSize);
    return 1;
}

int GetWmarkedImg(const char16_t* path, uint8_t* mark) {
    FileIO file;
    if (!file.Open(path, kRead)) return 0;
    const int64_t start = file.GetFileSize64() - kMarkSize;
    return start >= 0 && file.ReadAt(start, mark, kMarkSize) == kMarkSize;
}

int IsDamagedWmarkImg(const uint8_t* data, int length) {
    uint8_t mark[kMarkSize];
    return !GetImgWmark(data, length, mark, 1) ||
           std::memcmp(mark, data + length - kMarkSize, kMarkSize) != 0;
}

int IsDamagedWmarkImg(const char16_t* path) {
    uint8_t mark[kMarkSize], stored[kMarkSize];
    return !GetImgWmark(path, mark, 1) || !GetWmarkedImg(path, stored) ||
           std::memcmp(mark, stored, kMarkSize) != 0;
}

int IsBitmapFile(const char16_t* path) { return starts_with(path, "BM"); }
int IsJpegFile(const char16_t* path) { return starts_with(path, "\xFF\xD8"); }
int IsAviFile(const char16_t* path) { return starts_with(path, "RIFF"); }

}  // namespace zn
