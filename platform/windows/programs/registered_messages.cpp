// Messages that programs know by name.
#include <errno.h>
#include <unistd.h>

#include <climits>

#include "platform/files/entries.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"

namespace platform {
namespace {

constexpr uint32_t kFirst = 0xC000;
constexpr uint32_t kLast = 0xFFFF;

}  // namespace

// The folder "messages" of the root holds a link for each number, which points to the name. A link
// is made in one step or not at all, and never removed. So all programs that look for a name pass
// the same links and arrive at the same number.
uint32_t register_message(const std::u16string& name) {
    const std::string text = to_utf8(name);
    make_folder(root_folder() + "/messages");
    const std::string folder = root_folder() + "/messages/";
    for (uint32_t number = kFirst; number <= kLast; ++number) {
        const std::string link = folder + std::to_string(number);
        if (symlink(text.c_str(), link.c_str()) == 0) return number;
        if (errno != EEXIST) return 0;
        char taken[PATH_MAX];
        const ssize_t length = readlink(link.c_str(), taken, sizeof taken);
        if (length >= 0 && text == std::string_view(taken, length)) return number;
    }
    return 0;
}

}  // namespace platform
