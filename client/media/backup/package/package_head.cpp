#include "client/media/backup/package/package_head.h"

#include <vector>

#include "client/media/backup/backup_files.h"
#include "common/files/fs.h"

namespace zn {
namespace {

constexpr char16_t kLauncher[] = u"znextviewer";
constexpr char16_t kViewer[] = u"znkroviewer", kOtherViewer[] = u"zncviewer";
constexpr char16_t kPluginFolder[] = u"codec";

// Behind the viewer and the plug-ins. The last removes the unpacked files, and is not the suite's.
constexpr const char16_t* kCarried[] = {
    u"libznafcmn.so",    u"libznafcon.so",   u"libznappcmn.so",   u"libznappcon.so",
    u"libznapppnl.so",   u"libznbase.so",    u"libznbdb.so",      u"libzncmn.so",
    u"libzncrash.so",    u"libzndb.so",      u"libzngui.so",      u"libznimg.so",
    u"libznmedia.so",    u"libznnet.so",     u"libznres.so",      u"libznsetup.so",
    u"libznplatform.so", u"libzndesktop.so", u"libznpictures.so", u"libznsound.so",
    u"zndelfile.exe"};

std::vector<std::u16string> carried_names(int viewer_choice) {
    const bool other = !viewer_choice && !find_suite_file(kOtherViewer).empty();
    std::vector<std::u16string> names{other ? kOtherViewer : kViewer};
    const std::u16string plugins = find_suite_file(kPluginFolder);
    ffdata found;
    if (const Param search =
            plugins.empty() ? 0 : fs_find_first((plugins + u"\\*").c_str(), &found)) {
        do {
            names.push_back(kPluginFolder + std::u16string(u"\\") + found.name);
        } while (fs_find_next(search, &found));
        fs_find_close(search);
    }
    names.insert(names.end(), std::begin(kCarried), std::end(kCarried));
    return names;
}

bool open_suite_file(FileIO& file, const std::u16string& name) {
    const std::u16string path = find_suite_file(name);
    return !path.empty() &&
           file.Open(path.c_str(), kFileRead | kFileShareRead | kFileShareWrite | kFileShareDelete);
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
    if (!open_suite_file(file, kLauncher) || !put_content(package, file, file.GetFileSize32()))
        return false;
    std::vector<uint32_t> records;
    for (const std::u16string& name : carried_names(viewer_choice)) {
        if (!open_suite_file(file, name)) {
            if (records.empty()) return false;  // the launcher would start what comes next
            continue;
        }
        records.push_back(package.Tell32());
        if (!put_record(package, name, file)) return false;
    }
    tail.file_table = package.Tell32();
    if (!put_number(package, records.size()) ||
        !put(package, records.data(), records.size() * sizeof records[0])) {
        return false;
    }
    tail.first_frame = package.Tell32();
    return true;
}

}  // namespace zn
