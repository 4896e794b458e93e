#include "platform/files/drives.h"

#include <stdio.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <time.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <mutex>
#include <sstream>

#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/files/shared_counts.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

constexpr char kNewTable[] =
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

constexpr std::string_view kDetached = "# detached: ";

constexpr const char* kKinds[] = {"fixed", "removable", "network", "disc"};

std::string table_path() { return root_folder() + "/drives"; }

char16_t upper(char16_t letter) {
    return letter >= 'a' && letter <= 'z' ? letter - ('a' - 'A') : letter;
}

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

// The letter at the beginning of a line that describes a drive, else 0.
char16_t letter_of(const std::string& line) {
    const size_t start = line.find_first_not_of(" \t");
    if (start == line.npos || start + 1 >= line.size() || line[start + 1] != ':') return 0;
    const char16_t letter = upper(line[start]);
    return letter >= 'A' && letter <= 'Z' ? letter : 0;
}

bool parse_size(const std::string& text, uint64_t& size) {
    char* unit;
    size = strtoull(text.c_str(), &unit, 10);
    if (unit == text.c_str()) return false;
    static constexpr std::string_view kUnits = "KMGT";
    const size_t place = *unit ? kUnits.find(upper(*unit)) : kUnits.npos;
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

bool parse_drive(const std::string& line, Drive& drive) {
    const std::vector<std::string> words = words_of(line);
    drive.letter = letter_of(line);
    if (!drive.letter || words.size() < 3) return false;
    const auto kind = std::find(std::begin(kKinds), std::end(kKinds), words[1]);
    if (kind == std::end(kKinds)) return false;
    drive.kind = static_cast<DriveKind>(kind - kKinds);
    drive.folder = absolute_folder(words[2]);
    return std::all_of(words.begin() + 3, words.end(),
                       [&](const std::string& word) { return parse_option(word, drive); });
}

std::string line_of(const Drive& drive) {
    std::string label = to_utf8(drive.label);
    std::erase_if(label, [](char c) { return c == '"' || (c >= 0 && c < ' '); });
    // Folders below the root stay there when it is moved.
    std::string folder = drive.folder + '/';
    if (folder.starts_with(root_folder() + '/')) folder.erase(0, root_folder().size() + 1);
    std::string line = std::string(1, static_cast<char>(drive.letter)) + ": " +
                       kKinds[static_cast<int>(drive.kind)] + " \"" + folder + '"';
    if (!label.empty()) line += " label=\"" + label + '"';
    if (drive.limit) line += " limit=" + std::to_string(drive.limit);
    if (drive.usb) line += " usb";
    if (drive.formattable) line += " format";
    return line;
}

std::string read_table() {
    std::ifstream file(table_path());
    if (!file) {
        create_file(table_path(), kNewTable);  // unless another program was faster
        file.open(table_path());
    }
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
}

DriveTable parse_table(const std::string& text) {
    DriveTable table = {{u'C', DriveKind::kFixed, false, false, u"", "", 0},
                        {u'Z', DriveKind::kNetwork, false, false, u"", "", 0}};
    std::istringstream lines(text);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        const size_t start = line.find_first_not_of(" \t\r");
        if (start == line.npos || line[start] == '#') continue;
        Drive drive{};
        if (!parse_drive(line, drive)) {
            fprintf(stderr, "%s: line %d is not understood\n", table_path().c_str(), number);
            continue;
        }
        std::erase_if(table, [&](const Drive& old) { return old.letter == drive.letter; });
        table.push_back(std::move(drive));
    }
    for (Drive& drive : table) {
        if (drive.letter == 'C') drive.folder = root_folder() + "/c";
        if (drive.letter == 'Z') drive.folder = "";
    }
    std::sort(table.begin(), table.end(),
              [](const Drive& a, const Drive& b) { return a.letter < b.letter; });
    return table;
}

std::atomic<uint32_t> attached_letters, limited_letters;

uint32_t bit_of(char16_t letter) { return 1u << ((letter - 'A') & 31); }

void publish_letters(const DriveTable& table) {
    uint32_t attached = 0, limited = 0;
    for (const Drive& drive : table) {
        attached |= bit_of(drive.letter);
        if (drive.limit) limited |= bit_of(drive.letter);
    }
    attached_letters = attached;
    limited_letters = limited;
}

constexpr int64_t kLookInterval = 100;  // ms

int64_t rough_time() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC_COARSE, &now);
    return now.tv_sec * 1000 + now.tv_nsec / 1'000'000;
}

// Tells one state of the table's file from another.
struct FileMark {
    ino_t inode = 0;
    off_t size = 0;
    int64_t modified = 0, changed = 0;
    bool operator==(const FileMark&) const = default;
};

FileMark mark_of(const std::string& path) {
    struct stat info;
    if (stat(path.c_str(), &info) != 0) return {};
    constexpr int64_t kSecond = 1'000'000'000;
    return {info.st_ino, info.st_size, info.st_mtim.tv_sec * kSecond + info.st_mtim.tv_nsec,
            info.st_ctim.tv_sec * kSecond + info.st_ctim.tv_nsec};
}

// Rewrites the line of a drive with what `change` makes of it ("" when there is none yet).
template <class Change>
bool edit_line(char16_t letter, Change change) {
    std::istringstream lines(read_table());
    std::string text, line;
    bool found = false;
    while (std::getline(lines, line)) {
        if (line.starts_with(kDetached) && letter_of(line.substr(kDetached.size())) == letter) {
            continue;
        }
        if (letter_of(line) == letter) {
            line = found ? "" : change(line);
            found = true;
        }
        text += line + '\n';
    }
    if (!found) text += change("") + '\n';
    const bool written = replace_file(table_path(), text);
    ++shared_counts().table_edits;
    return written;
}

}  // namespace

std::shared_ptr<const DriveTable> drives() {
    struct Known {
        std::mutex lock;  // guards the rest
        std::shared_ptr<const DriveTable> table;
        FileMark mark;
        uint32_t edits;
        int64_t next_look;
    };
    static Known& known = *new Known{};

    const std::lock_guard guard(known.lock);
    const uint32_t edits = shared_counts().table_edits;
    const int64_t now = rough_time();
    if (known.table && known.edits == edits && now < known.next_look) return known.table;
    known.edits = edits;
    known.next_look = now + kLookInterval;
    // The mark is older than the text: a change in between is found at the next look.
    const FileMark mark = mark_of(table_path());
    if (known.table && known.mark == mark && mark != FileMark{}) return known.table;
    known.mark = mark;
    known.table = std::make_shared<const DriveTable>(parse_table(read_table()));
    publish_letters(*known.table);
    return known.table;
}

std::shared_ptr<const Drive> find_drive(char16_t letter) {
    const auto table = drives();
    for (const Drive& drive : *table) {
        if (drive.letter == upper(letter)) return {table, &drive};
    }
    return nullptr;
}

char16_t drive_of(std::string_view native_path) {
    const auto table = drives();
    const Drive* best = nullptr;
    for (const Drive& drive : *table) {
        const size_t length = drive.folder.size();
        if (best && best->folder.size() >= length) continue;
        if (!native_path.starts_with(drive.folder)) continue;
        if (native_path.size() == length || native_path[length] == '/') best = &drive;
    }
    return best ? best->letter : 0;
}

bool is_attached(char16_t letter) { return attached_letters & bit_of(letter); }

bool is_limited(char16_t letter) { return limited_letters & bit_of(letter); }

bool set_drive(const Drive& drive) {
    return edit_line(upper(drive.letter), [&](const std::string&) { return line_of(drive); });
}

bool detach_drive(char16_t letter) {
    if (!find_drive(letter)) return false;
    return edit_line(upper(letter),
                     [](const std::string& line) { return std::string(kDetached) + line; }) &&
           !find_drive(letter);
}

}  // namespace platform
