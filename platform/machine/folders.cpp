#include "platform/machine/folders.h"

#include "platform/files/paths.h"
#include "platform/files/root.h"

namespace platform {
namespace {

std::u16string made(const char16_t* folder) {
    make_folders(find_path(folder));
    return folder;
}

}  // namespace

std::u16string temp_folder() { return made(u"C:\\temp"); }
std::u16string app_data_folder() { return made(u"C:\\appdata"); }

}  // namespace platform
