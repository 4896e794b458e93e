// The parts of a path as texts: whether anything lies there does not matter. A native path is
// narrow and has slashes; a path of the suite is wide, may begin with a drive, and has backslashes
// or slashes.
#pragma once

#include <algorithm>
#include <string_view>

namespace platform {

inline size_t name_start(std::string_view path) { return path.rfind('/') + 1; }
inline size_t name_start(std::u16string_view path) {
    const size_t behind_drive = path.size() > 1 && path[1] == ':' ? 2 : 0;
    return std::max(path.find_last_of(u"\\/") + 1, behind_drive);
}

// Of "C:\a\b" these are "C:\a\" and "b". Together they are always the whole path: of "b", the
// folder is "".
template <class Path>
Path folder_of(const Path& path) {
    return path.substr(0, name_start(path));
}
template <class Path>
Path name_of(const Path& path) {
    return path.substr(name_start(path));
}

// One level up each time: "C:\a" of "C:\a\b", then "C:\", and above a root "". "C:\a\" only loses
// its last backslash.
template <class Path>
Path folder_above(const Path& path) {
    const size_t root = path.size() > 1 && path[1] == ':' ? 3 : 1, end = name_start(path);
    if (end > root) return path.substr(0, end - 1);
    return end < path.size() ? path.substr(0, end) : Path();
}

}  // namespace platform
