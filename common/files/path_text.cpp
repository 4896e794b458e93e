// Works on paths as texts: whether anything lies there does not matter.
#include <algorithm>
#include <string>
#include <string_view>

#include "common/files/fs.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

using View = std::u16string_view;

View view(const char16_t* text) { return text ? View(text) : View(); }

void put(char16_t* out, View text) {
    if (!out) return;
    const size_t length = std::min<size_t>(text.size(), kPathSize - 1);
    std::copy_n(text.data(), length, out);
    out[length] = 0;
}

// "C:", "\a\b\", "name", ".txt": together they are the path again.
struct Parts {
    std::u16string drive, folder, name, extension;

    explicit Parts(View path) {
        const size_t folder_start = path.size() > 1 && path[1] == ':' ? 2 : 0;
        const size_t name_start = platform::name_start(path);
        const size_t dot = path.rfind(u'.');
        const size_t name_end = dot == View::npos || dot < name_start ? path.size() : dot;
        drive = path.substr(0, folder_start);
        folder = path.substr(folder_start, name_start - folder_start);
        name = path.substr(name_start, name_end - name_start);
        extension = path.substr(name_end);
    }
};

std::u16string without_slash(std::u16string path) {
    const size_t size = path.size();
    if (size > 1 && path[size - 1] == '\\' && path[size - 2] != ':') path.pop_back();
    return path;
}

// Puts in the backslash after the folder and the dot before the extension where they are missing.
std::u16string joined(View drive, View folder, View name, View extension) {
    std::u16string path;
    if (!drive.empty()) path = {drive[0], u':'};
    path += folder;
    if (!folder.empty() && folder.back() != '\\' && folder.back() != '/') path += u'\\';
    path += name;
    if (!extension.empty() && extension[0] != '.') path += u'.';
    path += extension;
    return without_slash(path);
}

}  // namespace

void fs_path_split(const char16_t* path, char16_t* drive, char16_t* folder, char16_t* name,
                   char16_t* extension) {
    const Parts parts(view(path));
    put(drive, parts.drive);
    put(folder, without_slash(parts.folder));
    put(name, parts.name);
    put(extension, View(parts.extension).substr(!parts.extension.empty()));
}

void fs_path_make(char16_t* out, const char16_t* drive, const char16_t* folder,
                  const char16_t* name, const char16_t* extension) {
    put(out, joined(view(drive), view(folder), view(name), view(extension)));
}

void fs_get_fn(char16_t* out, const char16_t* path) {
    const Parts parts(view(path));
    put(out, parts.name + parts.extension);
}

void fs_chg_fn(char16_t* path, const char16_t* file_name) {
    const Parts parts(view(path));
    put(path, joined(parts.drive, parts.folder, view(file_name), u""));
}

void fs_add_fn(char16_t* path, const char16_t* name) {
    std::u16string text(view(path));
    put(path, (text += u'\\') += view(name));
}

void fs_del_fn(char16_t* path) { fs_chg_fn(path, u""); }

void fs_get_ext(char16_t* out, const char16_t* path) {
    fs_path_split(path, nullptr, nullptr, nullptr, out);
}

void fs_chg_ext(char16_t* path, const char16_t* extension) {
    const Parts parts(view(path));
    put(path, joined(parts.drive, parts.folder, parts.name, view(extension)));
}

void fs_add_ext(char16_t* path, const char16_t* extension) {
    View added = view(extension);
    if (added.empty()) return;
    std::u16string text(view(path));
    const bool has_dot = text.ends_with(u'.');
    if (has_dot && added[0] == '.') added.remove_prefix(1);
    if (!has_dot && added[0] != '.') text += u'.';
    put(path, text += added);
}

void fs_del_ext(char16_t* path) { fs_chg_ext(path, u""); }

void fs_chg_dir_up(char16_t* path) {
    const Parts parts(view(path));
    const Parts folder(without_slash(parts.folder));
    put(path, joined(parts.drive, folder.folder, parts.name, parts.extension));
}

void fs_chg_dir_dn(char16_t* path, const char16_t* folder) {
    const Parts parts(view(path));
    std::u16string inner = parts.folder;
    put(path, joined(parts.drive, inner += view(folder), parts.name, parts.extension));
}

void fs_dir_to_fn(char16_t* path) { put(path, without_slash(std::u16string(view(path)))); }

void fs_fn_to_dir(char16_t* path) {
    const View text = view(path);
    if (text.empty() || text.back() == '\\' || text.size() >= kPathSize - 1) return;
    put(path, std::u16string(text) += u'\\');
}

int fs_path_full(char16_t* out, const char16_t* path) {
    const std::u16string full = platform::full_path(view(path));
    if (full.empty() || full.size() >= kPathSize) return 0;
    put(out, full);
    return 1;
}

}  // namespace zn
