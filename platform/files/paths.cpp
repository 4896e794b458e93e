#include "platform/files/paths.h"

#include <fcntl.h>
#include <limits.h>
#include <unistd.h>

#include <algorithm>

#include "platform/disks/drives.h"
#include "platform/files/names.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

bool is_slash(char16_t c) { return c == '\\' || c == '/'; }

bool exists(const std::string& path) {
    return faccessat(AT_FDCWD, path.c_str(), F_OK, AT_SYMLINK_NOFOLLOW) == 0;
}

// Corrects the case of the names in `native` after its first `base` characters. Those are the
// drive's own folder, and stay as they are. False when the path does not exist.
bool find_names_below(size_t base, std::string& native) {
    if (exists(native)) return true;
    const size_t slash = native.rfind('/');
    if (slash == native.npos || slash < base) return false;
    std::string folder = native.substr(0, slash);
    const bool found = find_names_below(base, folder);
    native.replace(0, slash, folder);
    if (!found) return false;
    const std::string name = other_case(folder, native.substr(slash + 1));
    if (!name.empty()) native.replace(slash + 1, native.npos, name);
    return !name.empty();
}

// Appends the names of `path`; ".." never leads above the drive.
void append_names(std::u16string& full, std::u16string_view path) {
    while (!path.empty()) {
        const size_t end = std::find_if(path.begin(), path.end(), is_slash) - path.begin();
        const std::u16string_view name = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (name == u"..") {
            full.resize(std::max<size_t>(full.rfind('\\') + 1, 3) - 1);
        } else if (!name.empty() && name != u".") {
            full += u'\\';
            full += name;
        }
    }
}

}  // namespace

std::u16string full_path(std::u16string_view path) {
    std::u16string full;
    if (path.empty() || (path.size() > 1 && is_slash(path[0]) && is_slash(path[1]))) return full;
    // Refuses a path that is too long for the system, or that holds a zero. The system would stop
    // reading at the zero: it would take the name "..<zero>a" for "..", and might leave the drive.
    if (path.size() >= PATH_MAX || path.find(u'\0') != path.npos) return full;
    if (path.size() > 1 && path[1] == ':') {
        if (!drive_letter(path[0])) return full;
        full = {drive_letter(path[0]), u':'};
        path.remove_prefix(2);
    } else {
        full = is_slash(path[0]) ? u"C:" : kProgramFolder;
    }
    append_names(full, path);
    if (full.size() == 2) full += u'\\';
    return full;
}

std::string native_path(std::u16string_view path) {
    const std::u16string full = full_path(path);
    const auto drive = full.empty() ? nullptr : find_drive(full[0]);
    if (!drive) return "";
    std::string native = to_utf8(std::u16string_view(full).substr(2));
    std::replace(native.begin(), native.end(), '\\', '/');
    return drive->folder + native;
}

bool find_names(std::string& native) {
    if (exists(native)) return true;
    const auto drive = find_drive(drive_of(native));
    return drive && find_names_below(drive->folder.size(), native);
}

std::string find_path(std::u16string_view path) {
    std::string native = native_path(path);
    find_names(native);
    return native;
}

std::string exact_path(std::u16string_view path) {
    const std::string native = native_path(path);
    const size_t slash = native.rfind('/');
    if (slash == native.npos) return native;
    std::string folder = native.substr(0, slash);
    find_names(folder);
    return folder + native.substr(slash);
}

std::u16string suite_path(std::string_view native) {
    const auto drive = find_drive(drive_of(native));
    if (!native.starts_with('/') || !drive) return u"";
    std::u16string path = to_utf16(native.substr(drive->folder.size()));
    std::replace(path.begin(), path.end(), u'/', u'\\');
    return std::u16string{drive->letter, u':'} + (path.empty() ? u"\\" : path);
}

std::u16string folder_to_write(const std::u16string& folder) {
    const auto drive = folder.size() == 3 ? find_drive(folder[0]) : nullptr;
    return drive && drive->place != drive->folder ? suite_path(drive->place) : folder;
}

}  // namespace platform
