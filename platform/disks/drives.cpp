#include "platform/disks/drives.h"

#include <stdio.h>
#include <sys/stat.h>
#include <time.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <mutex>
#include <sstream>

#include "platform/disks/drive_lines.h"
#include "platform/disks/shared_counts.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"

namespace platform {
namespace {

constexpr std::string_view kDetached = "# detached: ";

std::string table_path() { return root_folder() + "/drives"; }

std::string read_table() {
    std::ifstream file(table_path());
    if (!file) {
        create_file(table_path(), kNewDriveTable);  // unless another program was faster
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
        std::optional<Drive> drive = parse_drive(line);
        if (!drive) {
            fprintf(stderr, "%s: line %d is not understood\n", table_path().c_str(), number);
            continue;
        }
        std::erase_if(table, [&](const Drive& old) { return old.letter == drive->letter; });
        table.push_back(std::move(*drive));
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
        if (line.starts_with(kDetached) && drive_letter(line.substr(kDetached.size())) == letter) {
            continue;
        }
        if (drive_letter(line) == letter) {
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
        if (drive.letter == upper_letter(letter)) return {table, &drive};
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
    return edit_line(upper_letter(drive.letter),
                     [&](const std::string&) { return drive_line(drive); });
}

bool detach_drive(char16_t letter) {
    if (!find_drive(letter)) return false;
    return edit_line(upper_letter(letter),
                     [](const std::string& line) { return std::string(kDetached) + line; }) &&
           !find_drive(letter);
}

}  // namespace platform
