#include "platform/files/root.h"

#include <dlfcn.h>
#include <errno.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "platform/files/entries.h"
#include "platform/shell/user_folders.h"

namespace platform {
namespace {

std::string chosen_root() {
    const char* root = getenv("ZORVANE_ROOT");
    if (root && *root) {
        std::error_code error;
        const std::filesystem::path full = std::filesystem::absolute(root, error);
        std::string folder = (error ? root : full).lexically_normal();
        while (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
        return folder;
    }
    return data_home() + "/zorvane";
}

bool belongs_to_users(const std::string& folder, const std::string& name) {
    if (name == "codec" || name == "ptz" || name == "res" || name == "web") return true;
    struct stat info;
    return !name.ends_with("_test") && !name.ends_with("_bench") && name.find(".so") == name.npos &&
           stat((folder + '/' + name).c_str(), &info) == 0 && S_ISREG(info.st_mode) &&
           info.st_mode & S_IXUSR;
}

bool exists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

// Points `link` to `target`. What is no link stays as it is, and with `gaps_only` also a link that
// leads somewhere.
void point(const std::string& link, const std::string& target, bool gaps_only) {
    char old[4096];
    const ssize_t length = readlink(link.c_str(), old, sizeof old);
    if (length < 0 && errno == EINVAL) return;
    if (length >= 0 && (target == std::string_view(old, length) || (gaps_only && exists(link)))) {
        return;
    }
    const std::string beside = link + "." + std::to_string(getpid());
    if (symlink(target.c_str(), beside.c_str()) != 0 || rename(beside.c_str(), link.c_str()) != 0) {
        unlink(beside.c_str());
    }
}

std::string* made_root() {
    auto* root = new std::string(chosen_root());
    make_folders(*root + "/c/zorvane/setup");
    if (access(root->c_str(), W_OK) != 0) perror(root->c_str());
    link_programs(built_folder(), *root + "/c/zorvane");
    return root;
}

}  // namespace

std::string built_folder() {
    Dl_info own;
    if (!dladdr(reinterpret_cast<void*>(&root_folder), &own)) return "";
    std::error_code error;
    return std::filesystem::canonical(own.dli_fname, error).parent_path();
}

// The installer leaves this list beside the programs, also in a folder that the owner has chosen.
bool is_installed() { return exists(built_folder() + "/flist.lst"); }

int watch_root() {
    const int watch = inotify_init1(IN_CLOEXEC | IN_NONBLOCK);
    // IN_ATTRIB tells when a file got another owner or other rights, so that this program may be
    // able to read it again. IN_EXCL_UNLINK leaves out a new file that could not be written and was
    // deleted again: otherwise a program that tries to write a file whenever it is woken would wake
    // itself for ever. Both calls fail when the user has too many watches.
    constexpr uint32_t kNews = IN_CLOSE_WRITE | IN_MOVED_TO | IN_ATTRIB | IN_EXCL_UNLINK;
    if (inotify_add_watch(watch, root_folder().c_str(), kNews) >= 0) return watch;
    if (watch >= 0) close(watch);
    return -1;
}

bool make_folders(const std::string& path) {
    for (size_t end = path.find('/', 1);; end = path.find('/', end + 1)) {
        const bool made = make_folder(path.substr(0, end)) || errno == EEXIST;
        if (end == std::string::npos) return made;
    }
}

void link_programs(const std::string& from, const std::string& program_folder) {
    std::error_code error;
    // On an installed PC both folders are the same, and each link would lead to itself. A folder
    // with setup.inf is an installer's, and may be gone after the installation.
    if (std::filesystem::equivalent(from, program_folder, error) || exists(from + "/setup.inf")) {
        return;
    }
    const bool gaps_only = !exists(from + "/znkrostdsvr");
    for (const std::string& name : names_in(from)) {
        if (!belongs_to_users(from, name)) continue;
        point(program_folder + '/' + name, from + '/' + name, gaps_only);
    }
}

const std::string& root_folder() {
    // Never destroyed, because clean-up code at exit uses it.
    static const std::string& root = *made_root();
    return root;
}

}  // namespace platform
