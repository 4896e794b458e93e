#include "platform/files/owner/last_good.h"

#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/replace.h"
#include "platform/files/root.h"

namespace platform {

std::string last_good_copy(std::string_view name) {
    return root_folder() + "/last-good/" + std::string(name);
}

bool keep_last_good(std::string_view name, std::string_view content) {
    const std::string folder = root_folder() + "/last-good", path = last_good_copy(name);
    make_folders(folder);
    give_to_owner(folder);
    return replace_file(path, content) && give_to_owner(path);
}

// One that is his already is left alone: whoever watches the root would take it for news.
bool give_to_owner(const std::string& path) {
    struct stat root, file;
    if (geteuid() != 0) return true;
    if (stat(root_folder().c_str(), &root) != 0 || lstat(path.c_str(), &file) != 0) return false;
    return (file.st_uid == root.st_uid && file.st_gid == root.st_gid) ||
           lchown(path.c_str(), root.st_uid, root.st_gid) == 0;
}

}  // namespace platform
