#include "platform/disks/drive_lines.h"

#include <errno.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <map>
#include <optional>
#include <sstream>
#include <utility>
#include <vector>

#include "platform/disks/mounts.h"
#include "platform/files/root.h"
#include "platform/shell/user_folders.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

constexpr char kNewDriveTable[] =
    R"(# The drives of this PC, one a line. The file is read again whenever it changes.
#
#     letter: kind folder [label=TEXT] [limit=SIZE] [usb] [format] [mounted] [off]
#
# letter   D to Y; A and B also work, but only for recordings
# kind     fixed, removable, network or disc. Recordings go to fixed drives. A network folder (NAS)
#          for backups must be called removable, because drives called network take no backups
# folder   where the files of the drive lie; one that does not begin with / lies beside this file,
#          and is made when it is missing. $USER is your user's name
# label    the name of the drive
# limit    how much may lie on it: 500G or 800M. Without one: what the disk has. A smaller one than
#          before may delete recordings, so it must stand there twice: limit=300G limit=300G. Of two
#          that differ the larger one counts
# usb      a disk on USB for backups, which can be ejected. One for recordings lacks this word
# format   the drive may be formatted. This deletes ALL that lies in its folder!
# mounted  a disk is mounted at the folder. While there is none, the drive is gone, and nothing is
#          written to the disk below. The suite adds this word once it has seen a disk there: when
#          the drive is to be a plain folder from now on, take the word away
# off      a program has ejected the drive. It comes back when you take this word away, or when its
#          disk has been unmounted and mounted again
#
# For example, 500 GB of a larger disk for recordings, and all USB sticks that the desktop mounts:
#
#     D: fixed "/srv/my recordings" label=Recordings limit=500G format
#     U: removable /media/$USER label=Sticks
#
# A CD/DVD recorder is named by its device. With a folder in its place, discs are burnt into the
# file disc.iso there, as large as the limit or as a DVD; take the file away for a blank disc:
#
#     R: disc /dev/sr0
#     S: disc discs limit=700M
#
# C: is always the folder c beside this file, and Z: is always / with all files of this system.

C: fixed c label=System
)";

constexpr std::string_view kKinds[] = {"fixed", "removable", "network", "disc"};

constexpr std::string_view kUnits = "BKMGT";

// The least limit without a unit. "500" is a slip for "500G": as bytes, it would end all
// recordings.
constexpr uint64_t kLeastBytes = 1 << 20;

// The power of 1024 that a unit such as "G", "GB" or "gb" stands for, or -1.
int unit_of(std::string_view word) {
    if (word.size() == 2 && drive_letter(word[1]) == 'B' && drive_letter(word[0]) != 'B') {
        word.remove_suffix(1);
    }
    const size_t place = word.size() == 1 ? kUnits.find(drive_letter(word[0])) : kUnits.npos;
    return place == kUnits.npos ? -1 : static_cast<int>(place);
}

bool parse_size(const std::string& text, uint64_t& size) {
    const char* const end = text.data() + text.size();
    const auto [behind, error] = std::from_chars(text.data(), end, size);
    if (error != std::errc()) return false;
    constexpr uint64_t kMost = INT64_MAX;
    if (behind == end) return size <= kMost && (size == 0 || size >= kLeastBytes);
    const int unit = unit_of({behind, end});
    if (unit < 0 || size > kMost >> 10 * unit) return false;
    size <<= 10 * unit;
    return true;
}

// The size as a line names it, such as "500G", "1500000" or "1000B". Only a number of bytes below
// kLeastBytes gets a "B", because parse_size() refuses it without a unit. Larger numbers do
// without: when this version of the suite fails, the previous one takes over again, and may not
// know "B".
std::string size_text(uint64_t size) {
    if (size % 1024 && size >= kLeastBytes) return std::to_string(size);
    size_t unit = 0;
    for (; size % 1024 == 0 && unit + 1 < kUnits.size(); ++unit) size /= 1024;
    return std::to_string(size) + kUnits[unit];
}

// The text as a word of a line, in quotes where it needs them.
std::string as_word(const std::string& text) {
    const bool plain = !text.empty() && text.find_first_of(" \t\r#") == text.npos;
    return plain ? text : '"' + text + '"';
}

bool parse_option(const std::string& word, Drive& drive) {
    if (word == "usb") return drive.usb = true;
    if (word == "format") return drive.formattable = true;
    if (word == "mounted") return drive.mounted = true;
    if (word == "off") return drive.off = true;
    if (word.starts_with("label=")) {
        drive.label = to_utf16(word.substr(6));
        return true;
    }
    uint64_t limit = 0;
    if (!word.starts_with("limit=") || !parse_size(word.substr(6), limit)) return false;
    // The larger of two limits counts: one that was lowered stands there twice, and an owner who
    // raises it later may forget one of the two.
    drive.limit = std::max(drive.limit, limit);
    return true;
}

// Returns the path with another name, `to`, for the first folder in it that is called `from`. With
// "ann" and "$USER", /media/ann/disk becomes /media/$USER/disk. A folder right below / keeps its
// name.
std::string renamed(std::string path, const std::string& from, const std::string& to) {
    const size_t place = (path + '/').find('/' + from + '/', 1);
    return place == path.npos ? path : path.replace(place + 1, from.size(), to);
}

constexpr char kUser[] = "$USER";

std::string absolute_folder(const std::string& folder) {
    const bool is_at_home = folder == "~" || folder.starts_with("~/");  // as in a shell
    const auto beside_table = std::filesystem::path(root_folder()) /
                              (is_at_home ? home_folder() + folder.substr(1) : folder);
    std::string full = beside_table.lexically_normal();
    while (full.ends_with('/')) full.pop_back();
    return renamed(full, kUser, user_name());
}

// The letter of a line that describes a drive, otherwise 0.
char16_t letter_of(const std::string& line) {
    const size_t start = line.find_first_not_of(" \t");
    const bool found = start != line.npos && start + 1 < line.size() && line[start + 1] == ':';
    return found ? drive_letter(line[start]) : 0;
}

// Nothing for a line that is not understood; then `wrong` says what.
std::optional<Drive> parse_drive(const std::string& line, std::string& wrong) {
    wrong.clear();
    const std::vector<std::string> words = words_of(line);
    Drive drive{};
    drive.letter = letter_of(line);
    const auto kind = std::ranges::find(kKinds, words.size() < 2 ? "" : words[1]);
    if (!drive.letter || words[0].size() != 2) {
        wrong = as_shown(words[0]);
    } else if (words.size() < 3) {
        wrong = as_shown(line) + " (it names no folder)";
    } else if (kind == std::end(kKinds)) {
        wrong = as_shown(words[1]);
    }
    if (!wrong.empty()) return {};
    drive.kind = static_cast<DriveKind>(kind - kKinds);
    drive.folder = absolute_folder(words[2]);
    drive.usb = drive.mounted = drive.folder == sticks_folder();
    for (size_t i = 3; i < words.size(); ++i) {
        std::string word = words[i];
        const bool is_split = word.starts_with("limit=") && i + 1 < words.size();
        if (is_split && unit_of(words[i + 1]) >= 0) word += words[++i];
        if (parse_option(word, drive)) continue;
        wrong = as_shown(word);
        return {};
    }
    return drive;
}

OwnerLine read_line(const std::string& line) {
    OwnerLine read;
    if (const char16_t letter = letter_of(line)) read.subject = static_cast<char>(letter);
    parse_drive(line, read.wrong);
    return read;
}

bool has_folder(const Drive& drive) { return access((drive.folder + '/').c_str(), F_OK) == 0; }

// The first folder on the way to this one that does not let the recorder's user through, such as
// the home of another user; "" without any.
std::string closed_on_the_way(const std::string& folder) {
    for (size_t end = folder.find('/', 1); end != folder.npos; end = folder.find('/', end + 1)) {
        const std::string above = folder.substr(0, end);
        if (access(above.c_str(), X_OK) != 0) return errno == EACCES ? above : "";
    }
    return "";
}

// Whether the owner has confirmed the limit by writing it twice. A limit that stands there once may
// be a slip, and 2G in place of 2T would delete nearly everything.
bool is_limit_confirmed(const std::string& line) {
    const auto is_limit = [](const std::string& word) { return word.starts_with("limit="); };
    return std::ranges::count_if(words_of(line), is_limit) > 1;
}

std::string weigh_limit(const std::string& line, const Drive& old, Drive drive,
                        std::string& doubt) {
    const bool is_smaller = drive.limit && (!old.limit || drive.limit < old.limit);
    if (!is_smaller || is_limit_confirmed(line)) return line;
    // The text has no "=", because the event log leaves it out.
    doubt = "a limit of " + size_text(drive.limit) + " may delete recordings, so " +
            (old.limit ? "the old one still holds" : "it does not hold yet") +
            ". if you want the new one, write \"limit\" and its size into the line twice.";
    drive.limit = old.limit;
    return drive_line(drive);
}

std::string weigh_line(const std::string& line, const std::string& before, std::string& doubt) {
    std::string wrong;
    const std::optional<Drive> old = parse_drive(before, wrong), drive = parse_drive(line, wrong);
    if (!old || !drive) return line;
    constexpr char kGoesOn[] = ", so the old line still holds. if you want the new one, ";
    // Keeps a slip from turning a drive for recordings into one that takes none: nothing would be
    // recorded there after the next start.
    if (is_for_recordings(*old) && !is_for_recordings(*drive)) {
        const bool is_fixed = drive->kind == DriveKind::kFixed;
        doubt = "a " + as_shown(is_fixed ? "usb" : words_of(line)[1]) +
                " drive takes no recordings" + kGoesOn +
                "put an empty line in its place, save, and write it again.";
        return before;
    }
    if (drive->kind == DriveKind::kDisc) return line;
    // A folder that is mistyped would end the recording, or begin it anew where nobody looks. So a
    // new folder must be there. A folder that stays the same isn't looked at, because its disk may
    // hang just now.
    const bool is_moved = drive->folder != old->folder;
    const bool is_there = !is_moved || has_folder(*drive);
    const bool lacks_disk = is_moved && drive->mounted && drive->folder != sticks_folder() &&
                            !is_mount_point(drive->folder);
    if ((!is_there || lacks_disk) && (old->mounted || has_folder(*old))) {
        const std::string folder = as_shown(drive->folder);
        const std::string closed = closed_on_the_way(drive->folder);
        if (is_there) {
            doubt = "no disk is mounted at " + folder + kGoesOn +
                    "mount a disk there, or take the word \"mounted\" away.";
        } else if (closed.empty()) {
            doubt = folder + " is not there" + kGoesOn + "make that folder, or mount its disk.";
        } else {
            doubt = folder + " is closed to the recorder's user" + kGoesOn +
                    "open the way there: sudo chmod o+x \"" + closed + '"';
        }
        return before;
    }
    return weigh_limit(line, *old, *drive, doubt);
}

// Why the table must not take the place of its last good copy: with a mistyped letter, the
// recordings would lose their drive.
std::string why_not(const std::string& text, const std::string& copy) {
    const DriveTable known = parse_drives(copy);
    for (const Drive& drive : parse_drives(text)) {
        const Drive* other = nullptr;
        for (const Drive& before : known) {
            if (before.folder != drive.folder || before.kind != DriveKind::kFixed) continue;
            other = &before;
            if (before.letter == drive.letter) break;
        }
        if (other && other->letter != drive.letter && drive.kind != DriveKind::kDisc) {
            constexpr char kOther[] =
                "gives drive %c: the folder of drive %c:. if you want that, put an empty line in "
                "the place of both, save, and write drive %c: again";
            return format(kOther, drive.letter, other->letter, drive.letter);
        }
    }
    return "";
}

}  // namespace

const OwnerFile kDriveFile = {.name = "drives",
                              .first_text = kNewDriveTable,
                              .read_line = read_line,
                              .why_not = why_not,
                              .weigh = weigh_line,
                              .recording_needs_it = true};

DriveTable parse_drives(const std::string& text) {
    std::map<char16_t, Drive> table;
    table[u'C'] = {u'C', DriveKind::kFixed, false, false, u"", "", 0};
    table[u'Z'] = {u'Z', DriveKind::kNetwork, false, false, u"", "", 0};
    std::istringstream lines(text);
    for (std::string line, wrong; std::getline(lines, line);) {
        if (!letter_of(line)) continue;
        if (const auto drive = parse_drive(line, wrong)) table[drive->letter] = *drive;
    }
    table[u'C'].folder = root_folder() + "/c";
    table[u'Z'].folder = "";
    table[u'C'].mounted = table[u'Z'].mounted = false;
    table[u'C'].off = table[u'Z'].off = false;

    DriveTable sorted;
    for (auto& [letter, drive] : table) sorted.push_back(std::move(drive));
    return sorted;
}

std::string without_doubtful_limit(const std::string& line) {
    if (line.empty() || is_limit_confirmed(line)) return line;
    std::string wrong;
    std::optional<Drive> drive = parse_drive(line, wrong);
    if (!drive) return line;
    drive->limit = 0;
    return drive_line(*drive);
}

std::string change_drive_line(const std::string& text, char16_t letter,
                              const std::function<std::string(const std::string&)>& change) {
    std::istringstream lines(text);
    std::string changed, line, old, wrong;
    size_t place = text.npos;
    while (std::getline(lines, line)) {
        if (letter_of(line) == letter && (old.empty() || parse_drive(line, wrong))) {
            place = changed.size();
            old = line;
        } else {
            changed += line + '\n';
        }
    }
    const std::string now = change(old);
    if (place == text.npos && now.empty()) return text;
    return changed.insert(std::min(place, changed.size()), now + '\n');
}

std::string drive_line(const Drive& drive) {
    std::string label = to_utf8(drive.label);
    std::erase_if(label, [](char c) { return c == '"' || (c >= 0 && c < ' '); });
    // A folder below the root is written without the root's path, so that it moves with the root,
    // also to another user.
    std::string folder = drive.folder + '/';
    if (folder.starts_with(root_folder() + '/')) {
        folder.erase(0, root_folder().size() + 1);
    } else if (folder.starts_with(home_folder() + '/')) {
        // Written as "~" and not with $USER: when the user is renamed, his home folder may keep the
        // old name, and $USER would no longer lead to it.
        folder.replace(0, home_folder().size(), "~");
    } else {
        folder = renamed(folder, user_name(), kUser);
    }
    if (folder.size() > 1) folder.pop_back();
    std::string line{static_cast<char>(drive.letter), ':', ' '};
    line += kKinds[static_cast<int>(drive.kind)];
    line += ' ' + as_word(folder);
    if (!label.empty()) line += " label=" + as_word(label);
    if (drive.limit) line += " limit=" + size_text(drive.limit);
    if (drive.usb) line += " usb";
    if (drive.formattable) line += " format";
    if (drive.mounted) line += " mounted";
    if (drive.off) line += " off";
    return line;
}

}  // namespace platform
