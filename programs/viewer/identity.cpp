#include "programs/viewer/identity.h"

#include <cstring>

#include "client/media/backup/package/package_format.h"
#include "common/files/file_io.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr uint32_t kLongestPath = 520;  // bytes, with the ending 0
constexpr uint32_t kApplicationBits = 0x3F;

std::u16string own_folder() { return platform::suite_path(platform::built_folder()); }

bool open(FileIO& file, const std::u16string& path) {
    return !path.empty() && file.Open(path.c_str(), kFileRead | kFileShareRead | kFileShareWrite);
}

bool read_writer(const std::u16string& package, uint32_t& id) {
    FileIO file;
    tagSfxTail tail;
    const int64_t place = open(file, package) ? file.GetFileSize64() - int64_t{sizeof tail} : -1;
    if (place < 0 || file.ReadAt(place, &tail, sizeof tail) != sizeof tail ||
        tail.size != sizeof tail || tail.first_frame >= place || tail.index > uint64_t(place)) {
        return false;
    }
    id = tail.app_id;
    return true;
}

}  // namespace

uint32_t read_identity(const std::u16string& package) {
    uint32_t id = 0;
    FileIO described;
    if (!read_writer(package, id) && open(described, own_folder() + u"\\oemdesc.dat") &&
        described.Read(&id, sizeof id) != sizeof id) {
        id = 0;
    }
    return id ? (id & ~kApplicationBits) | kAppViewer : 0;
}

std::u16string removing_program() {
    FileIO file;
    uint32_t size = 0;
    if (!open(file, own_folder() + u"\\zndelfile.dat") ||
        file.Read(&size, sizeof size) != sizeof size || size % 2 != 0 || size < 4 ||
        size > kLongestPath) {
        return u"";
    }
    std::u16string path(size / 2, u'\0');
    if (file.Read(path.data(), size) != size || path.back() != 0) return u"";
    path.pop_back();
    const std::string native = platform::to_utf8(path), folder = platform::built_folder();
    const std::string beside = platform::folder_of(folder) + "zndelfile_";
    const bool known = native.starts_with(beside) && native.find('/', beside.size()) == native.npos;
    return known ? platform::suite_path(native) : u"";
}

}  // namespace zn
