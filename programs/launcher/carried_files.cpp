#include "programs/launcher/carried_files.h"

#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

#include "client/media/backup/package/package_format.h"
#include "platform/text/utf.h"

namespace launcher {
namespace {

constexpr uint32_t kMostFiles = 1000, kLongestName = 520;  // bytes, with the ending 0

template <class Value>
bool read_at(int file, off_t offset, Value& value, size_t size = sizeof(Value)) {
    return pread(file, &value, size, offset) == static_cast<ssize_t>(size);
}

// "codec\record.dec" becomes "codec/record.dec". "" for a name that could lead out of the folder.
std::string path_of(const std::u16string& name) {
    std::string path = platform::to_utf8(name);
    if (path.find_first_of("/:") != path.npos || path.find('\0') != path.npos) return "";
    std::ranges::replace(path, '\\', '/');
    for (size_t begin = 0, end; begin <= path.size(); begin = end + 1) {
        end = std::min(path.find('/', begin), path.size());
        const std::string part = path.substr(begin, end - begin);
        if (part.empty() || part == "." || part == "..") return "";
    }
    return path;
}

std::optional<CarriedFile> read_record(int package, off_t offset, off_t end) {
    uint32_t name_size = 0, size = 0;
    if (!read_at(package, offset, name_size) || name_size < 4 || name_size > kLongestName ||
        name_size % 2 != 0) {
        return std::nullopt;
    }
    std::u16string name(name_size / 2, u'\0');
    const off_t data = offset + 8 + name_size;
    if (!read_at(package, offset + 4, name[0], name_size) || name.back() != 0 ||
        !read_at(package, data - 4, size) || data + size > end) {
        return std::nullopt;
    }
    name.pop_back();
    CarriedFile file{path_of(name), data, size};
    return file.name.empty() ? std::nullopt : std::optional(file);
}

bool unpack(int package, const CarriedFile& file, const std::string& folder) {
    const std::string path = folder + '/' + file.name;
    for (size_t end = folder.size(); (end = path.find('/', end + 1)) != path.npos;) {
        mkdir(path.substr(0, end).c_str(), 0700);
    }
    const int made = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC | O_NOFOLLOW, 0700);
    if (made < 0) return false;
    off_t offset = file.offset;
    const off_t end = offset + file.size;
    while (offset < end && sendfile(made, package, &offset, end - offset) > 0) {
    }
    return close(made) == 0 && offset == end;
}

}  // namespace

std::optional<std::vector<CarriedFile>> find_carried_files(int package) {
    const off_t size = lseek(package, 0, SEEK_END);
    zn::tagSfxTail tail;
    uint32_t count = 0;
    if (size < off_t{sizeof tail} || !read_at(package, size - sizeof tail, tail) ||
        tail.size != sizeof tail || !read_at(package, tail.file_table, count) || count == 0 ||
        count > kMostFiles) {
        return std::nullopt;
    }
    std::vector<uint32_t> offsets(count);
    if (!read_at(package, tail.file_table + off_t{4}, offsets[0], count * sizeof offsets[0])) {
        return std::nullopt;
    }
    std::vector<CarriedFile> files;
    for (const uint32_t offset : offsets) {
        const std::optional<CarriedFile> file = read_record(package, offset, size);
        if (!file) return std::nullopt;
        files.push_back(*file);
    }
    return files;
}

bool unpack(int package, const std::vector<CarriedFile>& files, const std::string& folder) {
    return std::ranges::all_of(
        files, [&](const CarriedFile& file) { return unpack(package, file, folder); });
}

}  // namespace launcher
