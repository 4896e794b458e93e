#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <memory>
#include <numeric>

#include "common/archives/archive.h"
#include "common/archives/unpacking.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr uint32_t kBlock = 512;

// Stands in front of each member. The member's data follow in whole blocks. A block of zeros ends
// the archive.
struct TarHeader {
    char name[100];
    char mode[8], uid[8], gid[8], size[12], mtime[12], checksum[8];  // octal texts
    char type;
    char link_name[100];
    char magic[6];  // "ustar" and a zero: then `folder` has the first part of the path
    char others[82];
    char folder[155];
    char padding[12];
};
static_assert(sizeof(TarHeader) == kBlock);

// Returns -1 when the field is no octal number.
template <size_t N>
int64_t octal(const char (&field)[N]) {
    const char* p = field;
    const char* end = field + N;
    while (p < end && *p == ' ') ++p;
    if (p == end || *p < '0' || *p > '7') return -1;
    int64_t value = 0;
    for (; p < end && *p >= '0' && *p <= '7'; ++p) value = value * 8 + (*p - '0');
    while (p < end && *p == ' ') ++p;
    return p == end || !*p ? value : -1;
}

template <size_t N>
std::string text_of(const char (&field)[N]) {
    return std::string(field, strnlen(field, N));
}

bool is_valid(const TarHeader& header) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(&header);
    const auto* sum = reinterpret_cast<const uint8_t*>(header.checksum);
    // The bytes of the checksum itself count as blanks.
    return octal(header.checksum) ==
           std::accumulate(bytes, bytes + kBlock, 0) - std::accumulate(sum, sum + 8, 0) + 8 * ' ';
}

template <class... Args>
void print(FILE* stream, const char* pattern, const Args&... args) {
    fputs(platform::format(pattern, args...).c_str(), stream);
}

class TarReader {
 public:
    TarReader(const char16_t* archive, const char16_t* folder) : folder_(folder) {
        if (!file_.Open(archive, kFileRead | kFileShareRead | kFileShareDelete)) {
            print(stderr, "Error opening '%ls': %s\n", archive, strerror(errno));
        }
    }

    // Unpacks the archive. Returns false when a member is damaged, of an unknown type or can't be
    // written, or when the mark at the archive's end is missing. Links, and names that lead out of
    // the folder, are left out, which is no failure.
    bool run() {
        bool all = true;
        TarHeader header;
        while (file_.IsOpen() && file_.Read(&header, kBlock) == kBlock) {
            if (!header.name[0]) return all;
            if (!is_valid(header)) {
                print(stderr, "Bad tar header, skipping\n");
                all = false;
                continue;
            }
            const int64_t size = octal(header.size);
            if (size < 0 || !is_known(header.type)) return false;
            const int64_t data_end =
                file_.Tell64() + (has_data(header) ? (size + kBlock - 1) / kBlock * kBlock : 0);
            all &= unpack(header, size);
            if (data_end > file_.GetFileSize64()) {
                print(stderr, "tar: Unexpected EOF in archive\n");
                return false;
            }
            file_.Seek64(data_end, 0);
        }
        return false;
    }

 private:
    static bool is_known(char type) { return !type || (type >= '0' && type <= '6'); }
    static bool has_data(const TarHeader& header) { return !header.type || header.type == '0'; }

    bool unpack(const TarHeader& header, int64_t size) {
        std::string name = text_of(header.name);
        if (text_of(header.magic) == "ustar" && header.folder[0])
            name = text_of(header.folder) + '/' + name;
        if (name.starts_with('/')) {
            static std::atomic_flag told;
            if (!told.test_and_set()) {
                print(stderr, "tar: Removing leading '/' from member names\n");
            }
            name.erase(0, name.find_first_not_of('/'));
        }
        print(stdout, "%s\n", name);
        const auto place = folder_.place_of(name);
        if (!place) return true;
        if (header.type == '5' || (has_data(header) && name.ends_with('/'))) {
            if (folder_.is_usable(*place) && fs_mak_dir(place->c_str())) return true;
            print(stderr, "tar: %s: Cannot mkdir: %s\n", name, strerror(errno));
            return false;
        }
        if (header.type == '2') {
            print(stderr, "tar: %s: Cannot create symlink to '%s': %s\n", name,
                  text_of(header.link_name), "symlinks not supported");
        }
        if (!has_data(header)) return true;
        const int64_t mode = octal(header.mode);
        return folder_.is_usable(*place) &&
               unpack_file(*place, size, mode < 0 ? 0600 : static_cast<unsigned>(mode));
    }

    bool unpack_file(const std::u16string& place, int64_t rest, unsigned permissions) {
        UnpackedFile out(place);
        const auto block = std::make_unique<char[]>(128 * kBlock);
        while (out.is_open() && rest > 0) {
            const uint32_t size = file_.Read(block.get(), std::min<int64_t>(128 * kBlock, rest));
            if (!size || !out.write(block.get(), size)) return false;
            rest -= size;
        }
        return out.is_open() && out.finish(permissions);
    }

    const UnpackFolder folder_;
    FileIO file_;
};

}  // namespace

int TarComprs::Decompress(const char16_t* archive, const char16_t* folder) {
    if (!archive || !folder || !fs_mak_dir(folder)) return kArchiveFailed;
    if (TarReader(archive, folder).run()) return kArchiveDone;
    print(stderr, "tar: Error exit delayed from previous errors\n");
    return kArchiveFailed;
}

}  // namespace zn
