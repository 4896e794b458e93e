#include "platform/disks/drives.h"

#include <errno.h>
#include <fcntl.h>
#include <stdio.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <functional>
#include <future>
#include <map>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/disks/drive_lines.h"
#include "platform/disks/mounts.h"
#include "platform/disks/room/shared_counts.h"
#include "platform/files/owner/last_good.h"
#include "platform/files/root.h"
#include "platform/kernel/make_thread.h"
#include "platform/shell/user_folders.h"

namespace platform {
namespace {

std::string table_path() { return root_folder() + "/drives"; }

std::atomic<uint32_t> attached_letters, limited_letters, silent_letters;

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

// Tells one state of a file from another.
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

struct TableMark {
    FileMark table, copy;
    bool operator==(const TableMark&) const = default;
};

TableMark mark_of_table() { return {mark_of(table_path()), mark_of(last_good_copy(kDriveFile))}; }

// Whether the last change is more than a second old. Then no editor is still writing the file, and
// it can be read at the first look. After a newer change by an editor, it is read only when a
// second look finds it unchanged.
bool has_long_stood_still(const FileMark& mark) {
    constexpr int64_t kSecond = 1'000'000'000;
    return mark.inode != 0 && time(nullptr) - mark.changed / kSecond > 1;
}

// Lets programs change the table one after another. They do not wait long for one that was stopped
// in the middle.
class Turn {
 public:
    Turn() : root_(open(root_folder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        constexpr int kPatience = 5000;  // ms
        for (int waited = 0; waited < kPatience; ++waited) {
            if (flock(root_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;
            usleep(1000);
        }
    }
    ~Turn() { close(root_); }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

 private:
    int root_;
};

bool edit_line(char16_t letter, const std::function<std::string(const std::string&)>& change) {
    const Turn turn;
    bool changed = false;
    const bool written = edit_owner_file(kDriveFile, [&](const std::string& text) {
        std::string edited = change_drive_line(text, letter, change);
        changed |= edited != text;
        return edited;
    });
    // Counts only real changes. A program that reads the table may itself add a word to a line. If
    // that counted when the word is there already, each reading would cause the next.
    if (written && changed) ++shared_counts().table_edits;
    return written;
}

// Where `word`, which begins with a blank, last stands in the line outside of quotes; npos when it
// does not.
size_t place_of(const std::string& word, const std::string& line) {
    size_t place = line.npos;
    bool is_quoted = false;
    for (size_t i = 0; i < line.size(); ++i) {
        is_quoted ^= line[i] == '"';
        if (!is_quoted && (line + ' ').compare(i, word.size() + 1, word + ' ') == 0) place = i;
    }
    return place;
}

// Adds the word only once, even when another program adds it at the same time.
bool add_word(char16_t letter, const std::string& word) {
    return edit_line(letter, [&](const std::string& line) {
        if (line.empty()) return line;
        // Quotes that nobody has closed are closed first: within them, the word would be a part of
        // the folder's name or of the label.
        if (std::ranges::count(line, '"') % 2) return line + '"' + word;
        return place_of(word, line) == line.npos ? line + word : line;
    });
}

bool take_away(char16_t letter, const std::string& word) {
    return edit_line(letter, [&](std::string line) {
        const size_t place = place_of(word, line);
        return place == line.npos ? line : line.erase(place, word.size());
    });
}

constexpr char kMounted[] = " mounted", kOff[] = " off";

// Whether a fixed drive lies on the disk at `mount_point`. Such a disk is no stick, even if the
// desktop has mounted it among the sticks.
bool holds_fixed_drive(const std::string& mount_point, const DriveTable& table) {
    return std::ranges::any_of(table, [&](const Drive& drive) {
        return drive.kind == DriveKind::kFixed &&
               (drive.folder + '/').starts_with(mount_point + '/');
    });
}

// Where the drive's disk is mounted; "" when there is none. One drive can stand for all USB sticks:
// its disk is the stick that was mounted last, and not a DVD that somebody has put in since.
std::string disk_of(const Drive& drive, const DriveTable& table,
                    const std::vector<std::string>& mount_points) {
    const bool holds_sticks = drive.folder == sticks_folder();
    std::string disk;
    for (const std::string& point : mount_points) {
        const bool is_stick = holds_sticks && point.starts_with(drive.folder + '/') &&
                              !holds_fixed_drive(point, table);
        if (point == drive.folder || is_stick) disk = point;
    }
    if (!disk.empty() || !drive.mounted) return disk;
    // The folder may be a link to where the disk is mounted. Only the link is read, because the
    // disk may hang. It may be relative, and ends with a slash when the shell has completed it.
    std::error_code no_link;
    const std::filesystem::path folder = drive.folder,
                                linked = std::filesystem::read_symlink(folder, no_link);
    const auto point = (folder.parent_path() / linked / "").lexically_normal().parent_path();
    return !no_link && std::ranges::count(mount_points, point.string()) ? drive.folder : "";
}

bool is_there(const Drive& drive, bool unknown) {
    const bool has_disk = !drive.place.empty();
    if (has_disk && !drive.mounted && drive.letter != 'C') add_word(drive.letter, kMounted);
    if (drive.off && drive.mounted && !has_disk && !unknown) take_away(drive.letter, kOff);
    return !drive.off && (!drive.mounted || has_disk || unknown);
}

// The table as this program last read it.
class KnownTable {
 public:
    std::shared_ptr<const DriveTable> get() {
        const std::lock_guard guard(lock_);
        if (!table_ || is_outdated()) read();
        return table_;
    }

 private:
    bool is_outdated() {
        const uint32_t edits = shared_counts().table_edits;
        const int64_t now = rough_time();
        const bool edited = edits != edits_ || silent_letters != silent_;
        if (!edited && now < next_look_) return false;
        edits_ = edits;
        next_look_ = now + kLookInterval;
        disks_changed_ |= mounts_changed();
        const TableMark mark = mark_of_table();
        // An editor may still be writing the file, so a change counts only once the file stands
        // still.
        const bool settled = edited || mark == last_seen_ || has_long_stood_still(mark.table);
        last_seen_ = mark;
        return settled && (edited || disks_changed_ || mark != read_at_);
    }

    void read() {
        // The mark is older than the text: a change in between is found at the next look.
        const TableMark mark = mark_of_table();
        silent_ = silent_letters;
        const std::optional<std::string> text = read_owner_file(kDriveFile);
        if (!text && table_) return;  // perhaps too many files are open: we try again later
        read_at_ = mark;
        disks_changed_ = false;
        mounts_changed();  // so that it tells only of later changes
        DriveTable table = parse_drives(text.value_or(""));
        const std::vector<std::string> points = mount_points();
        for (Drive& drive : table) drive.place = disk_of(drive, table, points);
        std::erase_if(table, [&](const Drive& each) {
            return silent_ & bit_of(each.letter) || !is_there(each, points.empty());
        });
        for (Drive& drive : table) {
            if (drive.place.empty()) drive.place = drive.folder;
            if (drive.folder.starts_with(root_folder() + '/')) make_folders(drive.folder);
        }
        publish_letters(table);
        table_ = std::make_shared<const DriveTable>(std::move(table));
    }

    std::mutex lock_;  // guards the rest
    std::shared_ptr<const DriveTable> table_;
    TableMark read_at_, last_seen_;
    bool disks_changed_ = false;
    uint32_t edits_ = 0, silent_ = 0;
    int64_t next_look_ = 0;
};

// The questions that drives have not answered yet. Each has a thread, which is left behind when the
// drive hangs. A caller who asks again waits for the same answer, so that no further thread hangs.
struct Questions {
    std::mutex lock;  // guards the rest, and silent_letters
    std::map<std::pair<char16_t, std::string>, std::shared_future<void>>
        open;  // by drive letter and folder
};

// Asks for the free space, which the system knows also of a disk that sleeps.
void ask_room_of(const std::string& folder) {
    struct statvfs room;
    statvfs(folder.c_str(), &room);
}

void ask_disk_of(const std::string& folder) {
    const int fd = open(folder.c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, 0600);
    if (fd >= 0 && write(fd, "try", 3) == 3) fdatasync(fd);
    close(fd);
    // Some file systems, such as NTFS, lack O_TMPFILE. There, open fails without asking the disk.
    if (fd < 0) ask_room_of(folder);
}

}  // namespace

std::shared_ptr<const DriveTable> drives() {
    static KnownTable& known = *new KnownTable;
    return known.get();
}

std::shared_ptr<const Drive> find_drive(char16_t letter) {
    const auto table = drives();
    for (const Drive& drive : *table) {
        if (drive.letter == drive_letter(letter)) return {table, &drive};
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
    return best ? best->letter : u'Z';
}

bool has_drive_line(char16_t letter) {
    bool found = false;
    read_owner_file(kDriveFile, [&](const std::vector<std::string>& words) {
        found |= drive_letter(words[0][0]) == letter;
    });
    return found;
}

static bool answers(char16_t letter, bool leaves, void (*ask)(const std::string& folder)) {
    const auto drive = find_drive(letter);
    if (!drive) return false;
    static Questions& questions = *new Questions;
    const std::pair question(drive->letter, drive->place + '/');
    std::unique_lock guard(questions.lock);
    if (!questions.open.contains(question)) {
        std::promise<void> promise;
        std::shared_future<void> answer = promise.get_future();
        std::thread asking;
        const bool asks = make_thread(asking, [=, promise = std::move(promise)]() mutable {
            ask(question.second);
            const std::lock_guard guard(questions.lock);
            silent_letters &= ~bit_of(question.first);
            questions.open.erase(question);
            promise.set_value();
        });
        if (!asks) return true;
        asking.detach();
        questions.open[question] = std::move(answer);
    }
    const std::shared_future<void> answer = questions.open[question];
    guard.unlock();
    constexpr std::chrono::seconds kPatience{3}, kNone{0};
    if (answer.wait_for(kPatience) == std::future_status::ready) return true;
    guard.lock();
    if (answer.wait_for(kNone) == std::future_status::ready) return true;
    if (leaves) silent_letters |= bit_of(drive->letter);
    return false;
}

bool drive_answers(char16_t letter, bool leaves) { return answers(letter, leaves, ask_disk_of); }

bool any_drive_hangs() {
    return silent_letters || std::ranges::any_of(*drives(), [](const Drive& drive) {
               // Waits up to 30 s, because an answer takes some 20 s while a film is copied to the
               // drive.
               int rounds = 10;
               while (rounds > 0 && !drive_answers(drive.letter, false)) rounds--;
               return rounds == 0;
           });
}

void leave_drives_that_hang() {
    const auto table = drives();
    for (const Drive& drive : *table) {
        if (drive.mounted && !is_for_recordings(drive)) answers(drive.letter, true, ask_room_of);
    }
}

void doubt_limit(char16_t letter, uint64_t recorded) {
    const auto drive = find_drive(letter);
    if (!drive || !drive->limit || recorded <= drive->limit) return;
    const Turn turn;
    const std::string known = read_owner_file(kDriveFile).value_or("");
    const std::string doubted = change_drive_line(known, drive->letter, without_doubtful_limit);
    if (doubted != known && keep_last_good(kDriveFile.name, doubted)) ++shared_counts().table_edits;
}

bool is_attached(char16_t letter) { return attached_letters & bit_of(letter); }

bool is_limited(char16_t letter) { return limited_letters & bit_of(letter); }

bool set_drive(const Drive& drive) {
    return edit_line(drive_letter(drive.letter),
                     [&](const std::string&) { return drive_line(drive); });
}

bool detach_drive(char16_t letter) {
    const auto drive = find_drive(letter);
    return drive && add_word(drive->letter, kOff) && !find_drive(letter);
}

}  // namespace platform
