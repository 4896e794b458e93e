#include "client/media/backup/package/package_head.h"

#include <algorithm>
#include <vector>

#include "client/media/backup/backup_files.h"
#include "common/files/fs.h"

namespace zn {
namespace {

constexpr char16_t kLauncher[] = u"znextviewer";
constexpr char16_t kViewer[] = u"znkroviewer", kOtherViewer[] = u"zncviewer";
// The folder with all that a viewer needs on a PC without the suite; the build fills it.
constexpr char16_t kFolder[] = u"viewer";
// A package carries this PC's time zone, so that the viewer shows the times as they were here.
constexpr char16_t kZone[] = u"localtime", kZoneHere[] = u"Z:\\etc\\localtime";

void list_files(const std::u16string& folder, const std::u16string& below,
                std::vector<std::u16string>& names) {
    ffdata found;
    const Param search = fs_find_first((folder + u'\\' + below + u'*').c_str(), &found);
    if (!search) return;
    do {
        const std::u16string name = below + found.name;
        if (found.attributes & kAttrFolder) {
            list_files(folder, name + u'\\', names);
        } else {
            names.push_back(name);
        }
    } while (fs_find_next(search, &found));
    fs_find_close(search);
}

// The viewer comes first: the launcher starts it.
std::vector<std::u16string> carried_names(const std::u16string& folder, int viewer_choice) {
    std::vector<std::u16string> names;
    list_files(folder, u"", names);
    const bool other = !viewer_choice && std::ranges::count(names, kOtherViewer);
    const auto viewer = std::ranges::find(names, other ? kOtherViewer : kViewer);
    if (viewer == names.end()) return {};
    std::rotate(names.begin(), viewer, viewer + 1);
    return names;
}

bool open(FileIO& file, const std::u16string& path) {
    return file.Open(path.c_str(), kFileRead | kFileShareRead | kFileShareWrite | kFileShareDelete);
}

bool put(FileIO& package, const void* data, uint32_t size) {
    return package.Write(data, size) == size;
}

bool put_number(FileIO& package, uint32_t number) { return put(package, &number, sizeof number); }

bool put_content(FileIO& package, FileIO& file, uint32_t size) {
    std::vector<uint8_t> piece(std::min<uint32_t>(size, 256 << 10));
    for (uint32_t length; size > 0; size -= length) {
        length = std::min<uint32_t>(size, piece.size());
        if (file.Read(piece.data(), length) != length || !put(package, piece.data(), length))
            return false;
    }
    return true;
}

bool put_record(FileIO& package, const std::u16string& name, FileIO& file) {
    const uint32_t name_size = (name.size() + 1) * sizeof(char16_t), size = file.GetFileSize32();
    return put_number(package, name_size) && put(package, name.c_str(), name_size) &&
           put_number(package, size) && put_content(package, file, size);
}

}  // namespace

bool write_package_head(FileIO& package, int viewer_choice, tagSfxTail& tail) {
    FileIO file;
    if (!open(file, find_suite_file(kLauncher)) ||
        !put_content(package, file, file.GetFileSize32())) {
        return false;
    }
    const std::u16string folder = find_suite_file(kFolder);
    std::vector<uint32_t> records;
    for (const std::u16string& name : carried_names(folder, viewer_choice)) {
        records.push_back(package.Tell32());
        if (!open(file, folder + u'\\' + name) || !put_record(package, name, file)) return false;
    }
    if (!records.empty() && open(file, kZoneHere)) {
        records.push_back(package.Tell32());
        if (!put_record(package, kZone, file)) return false;
    }
    tail.file_table = package.Tell32();
    if (records.empty() || !put_number(package, records.size()) ||
        !put(package, records.data(), records.size() * sizeof records[0])) {
        return false;
    }
    tail.first_frame = package.Tell32();
    return true;
}

uint64_t package_head_size() { return size_of_folder(find_suite_file(kFolder)); }

}  // namespace zn
