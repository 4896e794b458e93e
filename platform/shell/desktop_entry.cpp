#include "platform/shell/desktop_entry.h"

#include <sys/stat.h>

#include "platform/files/path_parts.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/shell/user_folders.h"

namespace platform {
namespace {

// Escapes a value of the file, so that a line break in it does not end the line.
std::string value(const std::string& text) {
    std::string escaped;
    for (const char c : text) {
        if (c == '\n') {
            escaped += "\\n";
        } else {
            escaped += c == '\\' ? "\\\\" : std::string(1, c);
        }
    }
    return escaped;
}

// Quotes a word of a command. It is escaped twice, because the desktop first reads the value, then
// the command. A single percent sign would stand for something else.
std::string word(const std::string& text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (c == '"' || c == '`' || c == '$' || c == '\\') quoted += '\\';
        if (c == '%') quoted += '%';
        quoted += c;
    }
    return value(quoted + '"');
}

}  // namespace

// The desktop finds the entry of a window by the window's class, which is the program's name.
bool write_desktop_entry(const std::string& path, const DesktopEntry& entry) {
    const std::string content =
        "[Desktop Entry]\nType=Application\nName=" + value(entry.name) + "\nExec=env " +
        word("ZORVANE_ROOT=" + root_folder()) + ' ' + word(entry.program) +
        "\nPath=" + value(folder_above(entry.program)) + "\nIcon=" + value(entry.icon) +
        "\nStartupWMClass=" + value(name_of(entry.program)) + "\nCategories=AudioVideo;Video;\n";
    const std::string place = folder_above(path);
    if (!make_folders(place) || !replace_file(path, content)) return false;
    // On the desktop itself, an entry that may not be run is shown as a text file.
    return place != desktop_folder() || chmod(path.c_str(), 0700) == 0;
}

}  // namespace platform
