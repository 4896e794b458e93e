#include "programs/launcher/unpacked.h"

#include <errno.h>
#include <ftw.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>

namespace launcher {
namespace {

constexpr char kFolder[] = "znsfxvwr_";
constexpr int kMostFolders = 100'000'000;

std::string numbered(const std::string& base, int number, const std::string& ending = "") {
    std::string digits = std::to_string(number);
    return base + std::string(8 - std::min<size_t>(digits.size(), 8), '0') + digits + ending;
}

// Whether programs may run there, and how much room its user has.
bool is_fit(const std::string& place, uint64_t room) {
    struct statvfs about;
    return place.starts_with('/') && statvfs(place.c_str(), &about) == 0 &&
           !(about.f_flag & ST_NOEXEC) && uint64_t{about.f_bavail} * about.f_frsize >= room &&
           access(place.c_str(), W_OK | X_OK) == 0;
}

std::string setting(const char* name) {
    const char* const value = getenv(name);
    return value ? value : "";
}

}  // namespace

std::string UniqueName(const std::string& path) {
    const size_t slash = path.rfind('/'), dot = path.rfind('.');
    const bool ends = slash != path.npos && dot != path.npos && dot > slash + 1;
    const std::string base = path.substr(0, ends ? dot : path.npos) + '_';
    const std::string ending = ends ? path.substr(dot) : "";
    struct stat about;
    int number = 0;
    while (lstat(numbered(base, number, ending).c_str(), &about) == 0) ++number;
    return numbered(base, number, ending);
}

std::string make_unpack_folder(uint64_t room) {
    const std::string home = setting("HOME");
    for (std::string place : {setting("TMPDIR"), std::string("/tmp"), home + "/.cache"}) {
        while (place.size() > 1 && place.ends_with('/')) place.pop_back();
        if (!is_fit(place, room)) continue;
        for (int number = 0; number < kMostFolders; ++number) {
            const std::string folder = numbered(place + '/' + kFolder, number);
            if (mkdir(folder.c_str(), 0700) == 0) return folder;
            if (errno != EEXIST) break;
        }
    }
    return "";
}

bool remove_unpack_folder(const std::string& folder) {
    const std::string name = folder.substr(folder.rfind('/') + 1);
    struct stat about;
    if (!folder.starts_with('/') || !name.starts_with(kFolder) ||
        name.size() != sizeof kFolder - 1 + 8 ||
        !std::all_of(name.end() - 8, name.end(), [](char c) { return c >= '0' && c <= '9'; }) ||
        lstat(folder.c_str(), &about) != 0 || !S_ISDIR(about.st_mode) ||
        about.st_uid != geteuid()) {
        return false;
    }
    constexpr int kMostOpen = 20;
    return nftw(
               folder.c_str(),
               [](const char* path, const struct stat*, int, FTW*) { return ::remove(path); },
               kMostOpen, FTW_DEPTH | FTW_PHYS) == 0;
}

}  // namespace launcher
