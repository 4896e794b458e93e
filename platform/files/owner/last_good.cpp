#include "platform/files/owner/last_good.h"

#include "platform/files/replace.h"
#include "platform/files/root.h"

namespace platform {

std::string last_good_copy(std::string_view name) {
    return root_folder() + "/last-good/" + std::string(name);
}

bool keep_last_good(std::string_view name, std::string_view content) {
    make_folders(root_folder() + "/last-good");
    return replace_file(last_good_copy(name), content);
}

}  // namespace platform
