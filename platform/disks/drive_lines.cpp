#include "platform/disks/drive_lines.h"

#include <stdlib.h>

#include <algorithm>
#include <vector>

#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace platform {

const char kNewDriveTable[] =
    R"(# The drives of this PC, one a line. The file is read again whenever it changes.
#
#     letter: kind folder [label=TEXT] [limit=SIZE] [usb] [format]
#
# kind    fixed, removable, network or disc
# folder  where the files of the drive lie; one that does not begin with / lies beside this file
# label   the name of the drive
# limit   how much may lie on it: 500G, 800M or a number of bytes. Without one: what the disk has
# usb     the drive is attached over USB
# format  the drive may be formatted. This deletes ALL that lies in its folder!
#
# For example, 500 GB of a larger disk for recordings:
#
#     D: fixed "/srv/my recordings" label=Recordings limit=500G format
#
# C: is always the folder c beside this file, and Z: is always / with all files of this system.

C: fixed c label=System
)";

namespace {

constexpr const char* kKinds[] = {"fixed", "removable", "network", "disc"};

// The words of a line; quotes hold blanks together, also behind a "label=".
std::vector<std::string> words_of(const std::string& line) {
    std::vector<std::string> words;
    std::string word;
    bool quoted = false, begun = false;
    for (const char c : line + ' ') {
        if (c == '"') {
            quoted = !quoted;
            begun = true;
        } else if (quoted || (c != ' ' && c != '\t' && c != '\r')) {
            word += c;
            begun = true;
        } else if (begun) {
            words.push_back(std::move(word));
            word.clear();
            begun = false;
        }
    }
    return words;
}

bool parse_size(const std::string& text, uint64_t& size) {
    char* unit;
    size = strtoull(text.c_str(), &unit, 10);
    if (unit == text.c_str()) return false;
    static constexpr std::string_view kUnits = "KMGT";
    const size_t place = *unit ? kUnits.find(upper_letter(*unit)) : kUnits.npos;
    if (place != kUnits.npos) {
        size <<= 10 * (place + 1);
        ++unit;
    }
    return !*unit;
}

bool parse_option(const std::string& word, Drive& drive) {
    if (word == "usb") return drive.usb = true;
    if (word == "format") return drive.formattable = true;
    if (word.starts_with("label=")) {
        drive.label = to_utf16(word.substr(6));
        return true;
    }
    return word.starts_with("limit=") && parse_size(word.substr(6), drive.limit);
}

std::string absolute_folder(std::string folder) {
    while (folder.ends_with('/')) folder.pop_back();
    return folder.starts_with('/') || folder.empty() ? folder : root_folder() + '/' + folder;
}

}  // namespace

char16_t drive_letter(const std::string& line) {
    const size_t start = line.find_first_not_of(" \t");
    if (start == line.npos || start + 1 >= line.size() || line[start + 1] != ':') return 0;
    const char16_t letter = upper_letter(line[start]);
    return letter >= 'A' && letter <= 'Z' ? letter : 0;
}

std::optional<Drive> parse_drive(const std::string& line) {
    const std::vector<std::string> words = words_of(line);
    Drive drive{};
    drive.letter = drive_letter(line);
    if (!drive.letter || words.size() < 3) return {};
    const auto kind = std::find(std::begin(kKinds), std::end(kKinds), words[1]);
    if (kind == std::end(kKinds)) return {};
    drive.kind = static_cast<DriveKind>(kind - kKinds);
    drive.folder = absolute_folder(words[2]);
    for (size_t i = 3; i < words.size(); ++i) {
        if (!parse_option(words[i], drive)) return {};
    }
    return drive;
}

std::string drive_line(const Drive& drive) {
    std::string label = to_utf8(drive.label);
    std::erase_if(label, [](char c) { return c == '"' || (c >= 0 && c < ' '); });
    // Folders below the root stay there when it is moved.
    std::string folder = drive.folder + '/';
    if (folder.starts_with(root_folder() + '/')) folder.erase(0, root_folder().size() + 1);
    std::string line{static_cast<char>(drive.letter), ':', ' '};
    line += kKinds[static_cast<int>(drive.kind)];
    line += " \"" + folder + '"';
    if (!label.empty()) line += " label=\"" + label + '"';
    if (drive.limit) line += " limit=" + std::to_string(drive.limit);
    if (drive.usb) line += " usb";
    if (drive.formattable) line += " format";
    return line;
}

}  // namespace platform
