#include "programs/launcher/unpacked.h"

#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <ftw.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <vector>

#include "platform/files/path_parts.h"
#include "platform/text/utf.h"

namespace launcher {
namespace {

constexpr char kFolder[] = "znsfxvwr_", kRemovers[] = "zndelfile_";
constexpr int kMostFolders = 100'000'000;

std::string numbered(const std::string& base, int number, const std::string& ending = "") {
    std::string digits = std::to_string(number);
    return base + std::string(8 - std::min<size_t>(digits.size(), 8), '0') + digits + ending;
}

// Whether programs may run in the folder `place`, and this user has `room` bytes there.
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

std::vector<std::string> places() {
    std::vector<std::string> places{setting("TMPDIR"), "/tmp", setting("HOME") + "/.cache"};
    for (std::string& place : places) {
        while (place.size() > 1 && place.ends_with('/')) place.pop_back();
    }
    return places;
}

// Locks the folder. -1 when a viewer has locked it, or somebody has just removed it.
int lock_folder(const std::string& folder) {
    const int lock = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW);
    struct stat locked, there;
    if (lock < 0 || (flock(lock, LOCK_EX | LOCK_NB) == 0 && fstat(lock, &locked) == 0 &&
                     lstat(folder.c_str(), &there) == 0 && locked.st_ino == there.st_ino)) {
        return lock;
    }
    close(lock);
    return -1;
}

// The path of the folder's remover, the program that deletes the folder when its viewer has ended.
// kRemoverFile in the folder holds this path. "" when that file is not there yet, or when it names
// anything but a "zndelfile_..." beside the folder.
std::string remover_of(const std::string& folder) {
    char16_t path[4096] = {};
    uint32_t size = 0;
    FILE* const file = fopen((folder + '/' + kRemoverFile).c_str(), "re");
    if (!file) return "";
    const bool known = fread(&size, sizeof size, 1, file) == 1 && size < sizeof path &&
                       fread(path, size, 1, file) == 1;
    fclose(file);
    const std::string remover = known ? platform::to_utf8(path) : "";
    const std::string beside = platform::folder_of(folder) + kRemovers;
    return remover.starts_with(beside) && remover.find('/', beside.size()) == remover.npos ? remover
                                                                                           : "";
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
    for (const std::string& place : places()) {
        if (!is_fit(place, room)) continue;
        for (int number = 0; number < kMostFolders; ++number) {
            const std::string folder = numbered(place + '/' + kFolder, number);
            if (mkdir(folder.c_str(), 0700) != 0) {
                if (errno != EEXIST) break;
            } else if (lock_folder(folder) >= 0) {
                return folder;
            }
        }
    }
    return "";
}

void remove_abandoned_folders() {
    for (const std::string& place : places()) {
        DIR* const entries = opendir(place.c_str());
        while (const dirent* entry = entries ? readdir(entries) : nullptr) {
            const std::string folder = place + '/' + entry->d_name;
            const int lock =
                strncmp(entry->d_name, kFolder, sizeof kFolder - 1) == 0 ? lock_folder(folder) : -1;
            if (lock < 0) continue;
            const std::string remover = remover_of(folder);
            if (remove_unpack_folder(folder) && !remover.empty()) unlink(remover.c_str());
            close(lock);
        }
        if (entries) closedir(entries);
    }
}

bool remove_unpack_folder(const std::string& folder) {
    const std::string name = platform::name_of(folder);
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
