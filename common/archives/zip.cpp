#include <minizip/unzip.h>
#include <minizip/zip.h>

#include <algorithm>
#include <memory>
#include <utility>

#include "common/archives/archive.h"
#include "common/archives/unpacking.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr uint32_t kShareAll = kFileShareRead | kFileShareWrite | kFileShareDelete;
constexpr unsigned kUtf8Names = 0x800;
constexpr unsigned kFolderAttribute = 0x10;
constexpr unsigned kMadeOnUnix = 3;
constexpr unsigned kStored = 0;
constexpr int kBlock = 64 * 1024;

// ---- minizip's access to files, through the suite's file layer

voidpf open_file(voidpf, const void* path, int mode) {
    auto file = std::make_unique<FileIO>();
    const uint32_t flags = mode & ZLIB_FILEFUNC_MODE_CREATE
                               ? kFileRead | kFileWrite | kFileCreateAlways | kFileShareRead
                               : kFileRead | kFileShareRead | kFileShareDelete;
    return file->Open(static_cast<const char16_t*>(path), flags) ? file.release() : nullptr;
}
uLong read_file(voidpf, voidpf file, void* buffer, uLong size) {
    return static_cast<FileIO*>(file)->Read(buffer, static_cast<uint32_t>(size));
}
uLong write_file(voidpf, voidpf file, const void* data, uLong size) {
    return static_cast<FileIO*>(file)->Write(data, static_cast<uint32_t>(size));
}
ZPOS64_T tell_file(voidpf, voidpf file) { return static_cast<FileIO*>(file)->Tell64(); }
long seek_file(voidpf, voidpf file, ZPOS64_T offset, int origin) {
    const int from = origin == ZLIB_FILEFUNC_SEEK_SET   ? 0
                     : origin == ZLIB_FILEFUNC_SEEK_CUR ? 1
                                                        : 2;
    const auto distance = static_cast<int64_t>(offset);
    const int64_t place = static_cast<FileIO*>(file)->Seek64(distance, from);
    return place == 0 && distance != 0 ? -1 : 0;
}
int close_file(voidpf, voidpf file) {
    delete static_cast<FileIO*>(file);
    return 0;
}
int file_error(voidpf, voidpf) { return 0; }  // short reads and writes show errors

zlib_filefunc64_def suite_files() {
    return {open_file, read_file,  write_file, tell_file,
            seek_file, close_file, file_error, nullptr};
}

// ---- Packing

class ZipWriter {
 public:
    ZipWriter(const char16_t* archive, int level) : level_(level) {
        zlib_filefunc64_def files = suite_files();
        zip_ = zipOpen2_64(archive, APPEND_STATUS_CREATE, nullptr, &files);
    }
    ~ZipWriter() { close(); }
    ZipWriter(const ZipWriter&) = delete;
    ZipWriter& operator=(const ZipWriter&) = delete;

    bool is_open() const { return zip_; }
    bool close() { return !zip_ || zipClose(std::exchange(zip_, nullptr), nullptr) == ZIP_OK; }

    bool add_file(const std::u16string& path, const std::u16string& name) {
        FileIO file;
        if (!file.Open(path.c_str(), kFileRead | kShareAll)) return false;
        if (!begin(path, name, file.GetFileSize64())) return false;
        bool good = true;
        const auto block = std::make_unique<char[]>(kBlock);
        int64_t rest = file.GetFileSize64();
        while (good && rest > 0) {
            const uint32_t size = file.Read(block.get(), std::min<int64_t>(kBlock, rest));
            good = size && zipWriteInFileInZip(zip_, block.get(), size) == ZIP_OK;
            rest -= size;
        }
        return zipCloseFileInZip(zip_) == ZIP_OK && good;
    }

    // Adds what the folder holds, except links to folders and names that begin with a dot. `prefix`
    // is put in front of the names.
    bool add_content(const std::u16string& folder, const std::u16string& prefix) {
        bool all = true;
        ffdata entry;
        const Param search = fs_find_first((folder + u"\\*.*").c_str(), &entry);
        // Finding nothing is right in an empty folder, but a failure in one that can't be read.
        if (!search) return fs_is_dir_empty(folder.c_str());
        for (int more = search != 0; more; more = fs_find_next(search, &entry)) {
            if (entry.name[0] == '.') continue;
            const std::u16string path = folder + u'\\' + entry.name, name = prefix + entry.name;
            if (!(entry.attributes & kAttrFolder)) {
                all &= add_file(path, name);
            } else if (!is_link(path)) {  // a link may lead back here, without end
                all &= begin(path, name, 0) && zipCloseFileInZip(zip_) == ZIP_OK &&
                       add_content(path, name + u'\\');
            }
        }
        fs_find_close(search);
        return all;
    }

 private:
    bool begin(const std::u16string& path, const std::u16string& name, int64_t size) {
        uint32_t attributes = 0;
        fs_attr_get(path.c_str(), &attributes);
        zip_fileinfo info = {};
        info.external_fa = attributes & (kAttrReadOnly | kAttrHidden | kAttrSystem);
        if (attributes & kAttrFolder) info.external_fa |= kFolderAttribute;
        return zipOpenNewFileInZip4_64(zip_, platform::to_utf8(name).c_str(), &info, nullptr, 0,
                                       nullptr, 0, nullptr, Z_DEFLATED, level_, 0, -MAX_WBITS,
                                       DEF_MEM_LEVEL, Z_DEFAULT_STRATEGY, nullptr, 0, 0, kUtf8Names,
                                       size >= 0xFFFFFFFF) == ZIP_OK;
    }

    zipFile zip_;
    const int level_;
};

// ---- Unpacking

struct ZipCloser {
    void operator()(void* zip) const { unzClose(zip); }
};
using ZipReader = std::unique_ptr<void, ZipCloser>;

// Unpacks the current entry into `file`. Checks method, length and sum itself: minizip checks the
// sum only when the data reach their stated length, and returns the packed data when it doesn't
// know the method.
bool unpack_data(unzFile zip, const unz_file_info64& info, UnpackedFile& file) {
    const bool known = info.compression_method == kStored || info.compression_method == Z_DEFLATED;
    if (!known || unzOpenCurrentFile(zip) != UNZ_OK) return false;
    const auto block = std::make_unique<char[]>(kBlock);
    uint64_t length = 0;
    uLong sum = 0;
    int size;
    while ((size = unzReadCurrentFile(zip, block.get(), kBlock)) > 0) {
        if (!file.write(block.get(), size)) break;
        length += size;
        sum = crc32(sum, reinterpret_cast<const Bytef*>(block.get()), size);
    }
    return unzCloseCurrentFile(zip) == UNZ_OK && size == 0 && length == info.uncompressed_size &&
           sum == info.crc;
}

bool unpack_entry(unzFile zip, const UnpackFolder& folder) {
    unz_file_info64 info;
    if (unzGetCurrentFileInfo64(zip, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) {
        return false;
    }
    std::string name(info.size_filename, 0);
    unzGetCurrentFileInfo64(zip, nullptr, name.data(), name.size(), nullptr, 0, nullptr, 0);
    const auto place = folder.place_of(name.c_str());
    if (!place) return true;
    if (!folder.is_usable(*place)) return false;
    if (name.ends_with('/') || name.ends_with('\\') || info.external_fa & kFolderAttribute) {
        return fs_mak_dir(place->c_str());
    }
    if (fs_is_dir(place->c_str())) return true;
    UnpackedFile file(*place);
    if (!file.is_open() || !unpack_data(zip, info, file)) return false;
    const bool from_unix = info.version >> 8 == kMadeOnUnix;
    return file.finish(from_unix ? info.external_fa >> 16 | 0600 : 0600);
}

}  // namespace

int ZipComprs::Compress(const char16_t* archive, const char16_t* folder) {
    if (!archive || !folder || !fs_is_dir(folder)) return kArchiveNoSource;
    ZipWriter zip(archive, level_);
    if (!zip.is_open()) return kArchiveNotOpened;
    std::u16string source = folder;
    if (source.ends_with(u'\\')) source.pop_back();
    const bool all = zip.add_content(source, u"");
    return zip.close() && all ? kArchiveDone : kArchiveFailed;
}

int ZipComprs::Compress(const char16_t* archive, const char16_t* const* files, int count,
                        const char16_t* base) {
    if (!archive || !files || count <= 0) return kArchiveNoSource;
    ZipWriter zip(archive, level_);
    if (!zip.is_open()) return kArchiveNotOpened;
    bool all = true;
    for (int i = 0; i < count; ++i) {
        if (!files[i]) continue;
        std::u16string name = files[i];
        if (base && name.starts_with(base)) {
            name.erase(0, std::u16string_view(base).size());
            if (name.starts_with(u'\\')) name.erase(0, 1);
        }
        if (!name.empty()) all &= zip.add_file(files[i], name);
    }
    return zip.close() && all ? kArchiveDone : kArchiveFailed;
}

int ZipComprs::Decompress(const char16_t* archive, const char16_t* folder) {
    if (!archive || !folder || !fs_is_exist(archive)) return kArchiveMissing;
    zlib_filefunc64_def files = suite_files();
    const ZipReader zip(unzOpen2_64(archive, &files));
    if (!zip) return kArchiveNotOpened;
    unz_global_info64 info;
    if (unzGetGlobalInfo64(zip.get(), &info) != UNZ_OK) return kArchiveUnreadable;
    if (!fs_mak_dir(folder)) return kArchiveFailed;
    const UnpackFolder target(folder);
    for (ZPOS64_T i = 0; i < info.number_entry; ++i) {
        const int moved = i ? unzGoToNextFile(zip.get()) : unzGoToFirstFile(zip.get());
        if (moved != UNZ_OK || !unpack_entry(zip.get(), target)) return kArchiveFailed;
    }
    return kArchiveDone;
}

}  // namespace zn
